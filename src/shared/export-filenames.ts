/** The UTC day: the same on every machine, whatever its time zone and locale. */
export function exportStamp(time = new Date()): string {
  return time.toISOString().slice(0, 10);
}

/** Disks count bytes: a name of 255 is too long for most, and letters of other scripts take up to four. */
const MAX_PART_BYTES = 100;

/** Names and ids may come from anywhere: one with a "/" would leave the folder that the user chose. */
function fileNamePart(text: string): string {
  const part = text.normalize().replace(/[^\p{L}\p{M}\p{N}._-]/gu, '_');
  return part.slice(0, new TextEncoder().encodeInto(part, new Uint8Array(MAX_PART_BYTES)).read);
}

function stamped(parts: string[], extension: string, time?: Date): string {
  return `${[...parts.map(fileNamePart), exportStamp(time)].join('-')}.${extension}`;
}

/** Of all that a profile holds. Backups of several may lie in one folder. */
export const datasetsExportName = (profileName: string, ext = 'csv', time?: Date) =>
  stamped(['datasets', profileName], ext, time);
export const batchRecordsExportName = (batchId: string, ext = 'csv', time?: Date) =>
  stamped(['upload', batchId], ext, time);
export const linkedRecordsExportName = (entityId: string, ext = 'csv', time?: Date) =>
  stamped(['linked-records', entityId], ext, time);
/** Without the day: which two are compared tells enough. */
export const compareRecordsExportName = (leftId: string, rightId: string, ext = 'csv') =>
  `${['compare', leftId, rightId].map(fileNamePart).join('-')}.${ext}`;
export const organizationEventsExportName = (ext = 'csv', time?: Date) => stamped(['organization-events'], ext, time);
export const searchResultsExportName = (ext = 'csv', time?: Date) => stamped(['search-results'], ext, time);
export const batchSearchExportName = (ext = 'csv', time?: Date) => stamped(['batch-search'], ext, time);
export const relatedEntitiesExportName = (ext = 'csv', time?: Date) => stamped(['related-entities'], ext, time);
export const matchedEntitiesExportName = (ext = 'csv', time?: Date) => stamped(['matched-entities'], ext, time);
export const overlapExportName = (ext = 'csv', time?: Date) => stamped(['dataset-overlap'], ext, time);
export const diagramExportName = (prefix: string, mode: string, time?: Date) => stamped([prefix, mode], 'png', time);
export const screenshotExportName = (scope: string, time?: Date) => stamped(['screenshot', scope], 'png', time);

/** The name of one part of a split export; the digits make a folder list the parts in the order of writing. */
export function exportPartName(name: string, part: number): string {
  const suffix = `-part-${String(part).padStart(3, '0')}`;
  const dot = name.lastIndexOf('.');
  return dot > 0 ? name.slice(0, dot) + suffix + name.slice(dot) : name + suffix;
}
