/*
 * Gives an MCP client pictures of what the program's window shows. Each tool sends a command to
 * the renderer, waits for the image, and passes it to `deliverCapture` with the path asked for and
 * a proposed file name. Nothing is drawn on this side, so the result depends on the page that is
 * open at that moment.
 */
import { z } from 'zod';
import {
  COMPARE_MODES,
  ENTITY_DIAGRAM_MODES,
  hasDiagramPicture,
  OVERLAP_MODES,
} from '../../../shared/diagram-modes.ts';
import { diagramExportName, screenshotExportName } from '../../../shared/export-filenames.ts';
import { filledText } from '../../../shared/ipc-contracts/common.ts';
import { sendRendererCommand } from '../command-bus.ts';
import { defineTool } from '../framework.ts';
import { deliverCapture } from '../results.ts';
import { savePathArgument } from '../save-path.ts';

// Only what is on screen can be drawn: an agent opens it first.

const exportEntityDiagram = defineTool({
  name: 'vandrel_amblet_export_entity_diagram',
  title: 'Export entity diagram',
  description: `Gives a diagram of an entity as a PNG. The window must show it: open it with vandrel_amblet_navigate, page entity.`,
  input: z.object({
    entityId: filledText,
    diagramMode: z.enum(ENTITY_DIAGRAM_MODES.filter(hasDiagramPicture)),
    savePath: savePathArgument,
  }),
  // `savePath` is taken out because it concerns the delivery alone. What remains is sent to the
  // renderer as it is, so an argument added to the schema would reach the command too.
  async run({ savePath, ...diagram }) {
    const image = await sendRendererCommand('export.entityDiagram', diagram);
    // The proposed name is made from the kind of view and its mode; the entity's id isn't passed
    // to it.
    return deliverCapture(image, { savePath, fileName: diagramExportName('exploration', diagram.diagramMode) });
  },
});

/**
 * The two ids aren't interchangeable: `entityId` has to be the side A that the window shows, and
 * the other one is side B.
 */
const exportCompareDiagram = defineTool({
  name: 'vandrel_amblet_export_compare_diagram',
  title: 'Export entity-comparison diagram',
  description: `Gives a view of two compared entities as a PNG. The window must show it, with the same entity as side A: open it with vandrel_amblet_navigate, page compare.`,
  input: z.object({
    entityId: filledText.describe('Side A.'),
    compareWithEntityId: filledText.describe('Side B.'),
    diagramMode: z.enum(COMPARE_MODES),
    savePath: savePathArgument,
  }),
  // Both entity ids and the mode stay together in `diagram` and form the command's payload.
  async run({ savePath, ...diagram }) {
    const image = await sendRendererCommand('export.compareDiagram', diagram);
    return deliverCapture(image, { savePath, fileName: diagramExportName('compare', diagram.diagramMode) });
  },
});

/**
 * Unlike the diagram tools, this one asks for no particular page and takes whatever is open.
 * Without a scope it captures the content.
 */
const screenshot = defineTool({
  name: 'vandrel_amblet_screenshot',
  title: 'Screenshot the Amblet window',
  description:
    'Gives what the user sees as a PNG: `content` is the page or tab in its whole height, `window` the window as it is. ' +
    'What was just opened may still be loading: call this again then.',
  input: z.object({
    scope: z.enum(['content', 'window']).default('content'),
    savePath: savePathArgument,
  }),
  async run({ scope, savePath }) {
    // One command serves both scopes, so the renderer tells them apart by `scope` and not by the
    // command's name.
    const image = await sendRendererCommand('export.mainRegion', { scope });
    return deliverCapture(image, { savePath, fileName: screenshotExportName(scope) });
  },
});

/**
 * Takes no profile or entity: the chart is the one on the open page, and the mode is the only
 * choice.
 */
const exportOverlapDiagram = defineTool({
  name: 'vandrel_amblet_export_overlap_diagram',
  title: 'Export dataset-overlap diagram',
  description: `Gives the chart of how the data sources overlap as a PNG. The window must show it: open it with vandrel_amblet_navigate, page datasets.`,
  input: z.object({ diagramMode: z.enum(OVERLAP_MODES), savePath: savePathArgument }),
  async run({ diagramMode, savePath }) {
    // Just the mode is sent, as the path is of no use to the renderer.
    const image = await sendRendererCommand('export.overlapDiagram', { diagramMode });
    return deliverCapture(image, { savePath, fileName: diagramExportName('overlap', diagramMode) });
  },
});

export const diagramTools = [exportEntityDiagram, exportCompareDiagram, screenshot, exportOverlapDiagram];
