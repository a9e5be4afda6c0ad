/*
 * Checks the English wording of the note kept with a decision and of the line under a result, both
 * made from one assessed case. The table overrides single properties of that case, so whatever a
 * row doesn't name comes from `assessed`.
 */
import i18next from 'i18next';
import { expect, it } from 'vitest';
import { formatNumber } from '../../../../../shared/format.ts';
import { startTranslations } from '../../../../lib/i18n.ts';
import { detailText, reasonText } from './result-texts.ts';
import type { Assessment, AutoResolveResult } from './run/report.ts';

// Has to finish before the tests run, since they compare complete translated sentences.
await startTranslations('en');

/**
 * Part C is scored but missing from `parts`, so the note can only give its letter. The null
 * confidence and the version in "r1:2" should both leave no trace in the text.
 */
const assessed: Assessment = {
  model: 'jev-1',
  parts: [
    { letter: 'A', records: 1200, example: 'r1' },
    { letter: 'B', records: 1, example: 'r2' },
  ],
  pairs: [
    { a: 'A', b: 'B', score: 0.914, confidence: 0.8, call: 'same' },
    { a: 'A', b: 'C', score: 0.04, confidence: null, call: 'different' },
  ],
  links: [
    { a: 'r1:2', b: 'r2', keep: true, basis: 'pair' },
    { a: 'r1', b: 'r3', keep: false, basis: 'pair' },
    { a: 'r1', b: 'r4', keep: true, basis: 'redundant' },
  ],
};

it('names in the note what the service was asked and what it said', () => {
  const note = reasonText(i18next.t, formatNumber, { strategy: 'assess', keepAt: 0.75, rejectAt: 0.25, ...assessed });
  expect(note).toBe(
    'Automatic resolution by AI assessment (jev-1, keep at 75%, reject at 25%): ' +
      'part A (1,200 records, incl. r1) and part B (1 record, r2) 91% the same (confidence 80%), kept together; ' +
      'part A (1,200 records, incl. r1) and C 4% the same, separated. ' +
      'Links: r1 and r2 kept; r1 and r3 rejected; r1 and r4 kept, held together by other links.',
  );
});

// The two errors differ in their links. In the first, verdicts exist, so the decision may have
// been recorded; in the second, `keep` is null throughout and only the message is shown.
it.each<[string, Partial<AutoResolveResult>, string]>([
  [
    'was left unsure',
    { outcome: 'left', detail: 'unsure' },
    'The AI was not clear enough about every pair of parts: A and B 91%; A and C 4%.',
  ],
  ['was too large', { outcome: 'left', detail: 'too-large' }, 'Too large for the AI service, even shortened.'],
  ['failed', { outcome: 'error', detail: 'Lost' }, 'Lost. The decision may already be recorded.'],
  [
    'could not be assessed',
    { outcome: 'error', detail: 'HTTP 500', links: [{ a: 'r1', b: 'r2', keep: null, basis: 'none' }] },
    'HTTP 500.',
  ],
  ['was assessed', { outcome: 'mixed' }, 'AI score: A and B 91%; A and C 4%'],
  [
    'stays whole anyway',
    { outcome: 'kept', links: [assessed.links[2]!] },
    'Nothing would come apart: kept without asking.',
  ],
  [
    'was decided by rule',
    { outcome: 'kept', links: [{ a: 'r1', b: 'r2', keep: true, basis: 'strategy' }], pairs: [] },
    '',
  ],
])('says of a case that it %s', (_case, result, expected) => {
  expect(detailText(i18next.t, formatNumber, { ...assessed, ...result } as AutoResolveResult)).toBe(expected);
});
