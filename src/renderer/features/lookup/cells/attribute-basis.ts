import { searchStripFields } from '../../../../shared/related-entities.ts';
import type { FieldDef, SchemaConfig } from '../../../../shared/use-cases.ts';

/** A field on which two sides may be equal. */
export interface BasisEntry {
  id: string;
  label: string;
  /** What a chip has room for. */
  abbr: string;
}

export function buildBasis(
  fields: readonly FieldDef[],
  fieldLabel: (field: FieldDef) => string,
  abbrOverrides: Readonly<Record<string, string>> = {},
): BasisEntry[] {
  return fields.map((field) => {
    const label = fieldLabel(field);
    return { id: field.id, label, abbr: abbrOverrides[field.id] ?? abbreviate(label) };
  });
}

/** The fields that a search asks for. */
export function searchStripBasis(config: SchemaConfig, fieldLabel: (field: FieldDef) => string): BasisEntry[] {
  return buildBasis(searchStripFields(config), fieldLabel, { source: 'S', sourceID: 'SI' });
}

/** "Date of Birth" gives "DOB", "E-Mail" gives "EM". */
function abbreviate(label: string): string {
  const words = label.split(/\s+/).filter((word) => word !== '');
  const letters =
    words.length === 1 ? label.match(/[\p{L}\p{N}]/gu)?.slice(0, 2) : words.slice(0, 3).map(([first]) => first);
  return letters?.join('').toUpperCase() || '?';
}

/** The names of the equal fields, as exported files list them. */
export function sharedLabels(basis: readonly BasisEntry[], shared: ReadonlySet<string>): string {
  return basis
    .filter(({ id }) => shared.has(id))
    .map(({ label }) => label)
    .join(' | ');
}
