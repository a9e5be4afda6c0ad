/*
 * Checks how edits to flags are judged, turned into changes to save, and dropped. One table runs
 * each edit through both problem checks and through the change list, so that these can't drift
 * apart; a second test covers dropped edits and the flags that pin a deployment.
 */
import { expect, it } from 'vitest';
import type { FeatureFlag } from '../../../../shared/saas-instance-settings.ts';
import {
  editFlag,
  type FlagEdit,
  featureFlagChanges,
  flagProblem,
  hasFlagProblems,
  pinnedFlags,
} from './flag-edits.ts';

const texts = { label: '', description: '', editable: true };
/**
 * The default is always 4, so a stored 4 stands for a flag already at its default and a stored 7
 * for one that can be reset.
 */
const int = (value: number, min: number | null, max: number | null): FeatureFlag => ({
  ...texts,
  key: 'workers',
  type: 'int',
  value,
  defaultValue: 4,
  min,
  max,
});
const string = (pattern: string): FeatureFlag => ({
  ...texts,
  key: 'coreVersion',
  type: 'string',
  value: 'stable',
  defaultValue: '',
  pattern,
});

// The last column is the expected change without its key, null for an edit that is fine but
// changes nothing, or 'problem' for one that is refused. '007' over a stored 7 gives null because
// numbers are compared after parsing.
it.each<[string, FeatureFlag, FlagEdit, unknown]>([
  ['a number with blanks round it', int(4, 1, 10), { value: ' 7 ' }, { type: 'int', value: 7 }],
  ['another spelling of the stored number', int(7, 1, 10), { value: '007' }, null],
  ['minus nothing', int(0, null, null), { value: '-0' }, null],
  ['a fraction', int(4, 1, 10), { value: '7.5' }, 'problem'],
  ['an exponent', int(4, 1, 10), { value: '1e3' }, 'problem'],
  ['a plus sign', int(4, 1, 10), { value: '+3' }, 'problem'],
  ['no number at all', int(4, null, null), { value: '' }, 'problem'],
  ['a number below the least', int(4, 1, null), { value: '0' }, 'problem'],
  ['a number above the most', int(4, null, 5), { value: '6' }, 'problem'],
  ['the default again', int(7, 1, 10), 'reset', { reset: true }],
  ['the default where it is stored already', int(4, 1, 10), 'reset', null],
  ['a text as it was typed', string(''), { value: ' x ' }, { type: 'string', value: ' x ' }],
  ['a text that holds a match', string('[a-z]'), { value: 'X1a' }, { type: 'string', value: 'X1a' }],
  ['a text that is none', string('^[a-z]+$'), { value: 'Main' }, 'problem'],
  ['a text whose pattern is for another engine', string('(?i)main('), { value: 'X' }, { type: 'string', value: 'X' }],
])('takes %s', (_case, flag, edit, expected) => {
  const edits = new Map([[flag.key, edit]]);
  const isProblem = expected === 'problem';
  expect(flagProblem(flag, edit) !== null).toBe(isProblem);
  expect(hasFlagProblems([flag], edits)).toBe(isProblem);
  // A refused edit and a needless one both send nothing; the problem checks above tell the two
  // apart.
  const changes = expected === null || isProblem ? [] : [{ key: flag.key, ...(expected as object) }];
  expect(featureFlagChanges([flag], edits)).toEqual(changes);
  // A flag that isn't editable sends nothing and reports no problem, even for an edit refused
  // above, so it can't block a save.
  const locked = { ...flag, editable: false };
  expect([featureFlagChanges([locked], edits), hasFlagProblems([locked], edits)]).toEqual([[], false]);
});

it('forgets an edit that leads back to what is stored, and tells what pins the deployment', () => {
  const flag = string('');
  const edits = editFlag(new Map(), flag, { value: '7.4.1' });
  // 'coreVersion' now differs from its default '' and counts as a pin. 'workers' differs too, 9
  // against 4, but its key isn't one that pins.
  expect(pinnedFlags([flag, int(9, 1, 10)], edits)).toEqual([flag]);
  expect(pinnedFlags([flag], editFlag(edits, flag, 'reset'))).toEqual([]);
  // 'stable' is what the flag has stored, so the edit made earlier is removed instead of replaced.
  expect(editFlag(edits, flag, { value: 'stable' }).size).toBe(0);
});
