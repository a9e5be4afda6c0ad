/*
 * Answers the export commands with PNG pictures. The diagram commands look up a target among those
 * that are on screen and hand it to one shared step, which draws its element or refuses with a
 * hint on what to open. The region command needs no lookup: it draws the window or the content.
 */
import type { CaptureImage, ParamsOf } from '../../../../shared/page-commands.ts';
import {
  type CaptureTarget,
  describeVisibleTargets,
  findCompareTarget,
  findEntityTarget,
  findOverlapTarget,
} from '../../../lib/pictures/capture-registry.ts';
import { compareKey } from '../../workspace/workspace-state.ts';
import { captureContent, captureTargetToPng, captureWindow } from '../capture.ts';

/** Only what is on screen can be drawn. */
export const captureCommands = {
  'export.entityDiagram'({ entityId, diagramMode: mode }: ParamsOf<'export.entityDiagram'>) {
    return capture(
      findEntityTarget(entityId, mode),
      `No visible '${mode}' diagram for entity ${entityId}. Open that entity and select the diagram`,
    );
  },
  'export.compareDiagram'(params: ParamsOf<'export.compareDiagram'>) {
    // Page 'compare' in navigate.ts requests its mode under the same compareKey.
    const { entityId: a, compareWithEntityId: b, diagramMode: mode } = params;
    return capture(
      findCompareTarget(compareKey(a, b), mode),
      `No visible '${mode}' comparison of ${a} and ${b}. Open that comparison and select the view`,
    );
  },
  'export.overlapDiagram'({ diagramMode: mode = 'venn' }: ParamsOf<'export.overlapDiagram'>) {
    return capture(
      findOverlapTarget(mode),
      `No visible '${mode}' overlap diagram. Open the Datasets Overlap view and select ${mode}`,
    );
  },
  'export.mainRegion': ({ scope }: ParamsOf<'export.mainRegion'>) =>
    scope === 'window' ? captureWindow() : captureContent(),
};

/**
 * The refusal is the start of a sentence that the message completes, so callers pass it without a
 * full stop.
 */
async function capture(target: CaptureTarget | undefined, refusal: string): Promise<CaptureImage> {
  // The element is fetched only now; if it is null, captureTargetToPng throws.
  if (target) return captureTargetToPng(target.getEl());
  throw new Error(
    `${refusal} in the Amblet first. Currently visible: ${describeVisibleTargets()}. What was just opened may still be loading: call this again then.`,
  );
}
