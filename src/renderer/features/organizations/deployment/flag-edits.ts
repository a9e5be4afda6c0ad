import type { FeatureFlagChange } from '../../../../shared/ipc-contracts/cloud-account.ts';
import type { FeatureFlag } from '../../../../shared/saas-instance-settings.ts';

/** What a flag's control holds: numbers are typed as text. */
export type ControlValue = boolean | string;

export type FlagEdit = 'reset' | { value: ControlValue };

/** By the keys of the flags. */
export type FlagEdits = ReadonlyMap<string, FlagEdit>;

export type FlagProblem =
  { kind: 'whole'; min: number | null; max: number | null } | { kind: 'pattern'; pattern: string };

/** Those that hold a deployment back from what the others get. */
const DEPLOYMENT_PIN_KEYS = ['coreVersion', 'deploymentBranch'];

const controlValue = (value: FeatureFlag['value']): ControlValue => (typeof value === 'number' ? String(value) : value);

export function shownValue({ value, defaultValue }: FeatureFlag, edit: FlagEdit | undefined): ControlValue {
  if (edit === 'reset') return controlValue(defaultValue);
  return edit ? edit.value : controlValue(value);
}

export function differsFromDefault({ defaultValue }: FeatureFlag, shown: ControlValue): boolean {
  return shown !== controlValue(defaultValue);
}

/** Nothing for a text that is no whole number. */
function editedValue(flag: FeatureFlag, edit: FlagEdit): FeatureFlag['value'] | undefined {
  if (edit === 'reset') return flag.defaultValue;
  if (flag.type !== 'int') return edit.value;
  const text = String(edit.value).trim();
  return /^-?\d+$/.test(text) ? Number(text) : undefined;
}

function matches(pattern: string, text: string): boolean {
  try {
    return new RegExp(pattern).test(text);
  } catch {
    return true; // written for another engine: the service checks the value anyway
  }
}

export function flagProblem(flag: FeatureFlag, edit: FlagEdit | undefined): FlagProblem | null {
  if (!edit || edit === 'reset') return null;
  if (flag.type === 'string') {
    const { pattern } = flag;
    return matches(pattern, String(edit.value)) ? null : { kind: 'pattern', pattern };
  }
  if (flag.type !== 'int') return null;
  const { min, max } = flag;
  const value = editedValue(flag, edit);
  const isAllowed = typeof value === 'number' && value >= (min ?? value) && value <= (max ?? value);
  return isAllowed ? null : { kind: 'whole', min, max };
}

export function hasFlagProblems(flags: readonly FeatureFlag[], edits: FlagEdits): boolean {
  return flags.some((flag) => flag.editable && flagProblem(flag, edits.get(flag.key)) !== null);
}

/** What a save sends: nothing for what is stored like that already, or can't be. */
export function featureFlagChanges(flags: readonly FeatureFlag[], edits: FlagEdits): FeatureFlagChange[] {
  return flags.flatMap((flag): FeatureFlagChange[] => {
    const { key, type, editable } = flag;
    const edit = edits.get(key);
    if (!edit || !editable || flagProblem(flag, edit)) return [];
    const value = editedValue(flag, edit);
    if (value === undefined || value === flag.value) return [];
    return [edit === 'reset' ? { key, reset: true } : { key, type, value }];
  });
}

/** `edit` is dropped where it leaves the flag as it is stored. */
export function editFlag(edits: FlagEdits, flag: FeatureFlag, edit: FlagEdit): FlagEdits {
  const next = new Map(edits);
  if (shownValue(flag, edit) === controlValue(flag.value)) next.delete(flag.key);
  else next.set(flag.key, edit);
  return next;
}

export function pinnedFlags(flags: readonly FeatureFlag[], edits: FlagEdits): FeatureFlag[] {
  return flags.filter(
    (flag) => DEPLOYMENT_PIN_KEYS.includes(flag.key) && differsFromDefault(flag, shownValue(flag, edits.get(flag.key))),
  );
}
