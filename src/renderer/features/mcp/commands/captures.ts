import type { CaptureImage } from '../../../../shared/page-commands.ts';
import {
  type CaptureTarget,
  describeVisibleTargets,
  findCompareTarget,
  findEntityTarget,
  findOverlapTarget,
} from '../../../lib/pictures/capture-registry.ts';
import { compareKey } from '../../workspace/workspace-state.ts';
import { captureContent, captureTargetToPng, captureWindow } from '../capture.ts';
import { type CommandParams, textOf } from '../command-context.ts';

/** Only what is on screen can be drawn. */
export const captureCommands = {
  'export.entityDiagram'(params: CommandParams) {
    const [entityId, mode] = [textOf(params.entityId), textOf(params.diagramMode)];
    return capture(
      findEntityTarget(entityId, mode),
      `No visible '${mode}' diagram for entity ${entityId}. Open that entity and select the diagram`,
    );
  },
  'export.compareDiagram'(params: CommandParams) {
    const [a, b] = [textOf(params.entityId), textOf(params.compareWithEntityId)];
    const mode = textOf(params.diagramMode);
    return capture(
      findCompareTarget(compareKey(a, b), mode),
      `No visible '${mode}' comparison of ${a} and ${b}. Open that comparison and select the view`,
    );
  },
  'export.overlapDiagram'(params: CommandParams) {
    const mode = textOf(params.diagramMode ?? 'venn');
    return capture(
      findOverlapTarget(mode),
      `No visible '${mode}' overlap diagram. Open the Datasets Overlap view and select ${mode}`,
    );
  },
  'export.mainRegion': ({ scope }: CommandParams) => (scope === 'window' ? captureWindow() : captureContent()),
};

async function capture(target: CaptureTarget | undefined, refusal: string): Promise<CaptureImage> {
  if (target) return captureTargetToPng(target.getEl());
  throw new Error(`${refusal} in the Amblet first. Currently visible: ${describeVisibleTargets()}.`);
}
