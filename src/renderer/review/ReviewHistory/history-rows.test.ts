/*
 * Runs `historyRows` over one decision with two links and one with none, and checks the keys,
 * verdicts and texts of the three rows.
 */
import { expect, it } from 'vitest';
import { historyRows } from './history-rows.ts';

it('gives each decided link a row, and one to a decision that changed nothing', () => {
  // The empty name makes the rows fall back to the id.
  const ida = { kind: 'HUMAN', id: 'account:ida@nordhaf.example', name: '' } as const;
  const verdicts = [
    { a: 'r1:2', b: 'r2', keep: true },
    { a: 'r3', b: 'r2:1', keep: false },
  ];
  const rows = historyRows([
    { id: 'd2', decidedAt: '2026-03-02T08:00:00Z', actor: ida, verdicts, reason: 'same signature' },
    { id: 'd1', decidedAt: '2026-03-01T08:00:00Z', actor: ida, verdicts: [] },
  ]);
  expect(rows.map(({ key, keep, actorName, reason }) => [key, keep, actorName, reason])).toEqual([
    ['d2|r1|r2', true, ida.id, 'same signature'],
    ['d2|r3|r2', false, ida.id, 'same signature'],
    ['d1|none', null, ida.id, ''],
  ]);
});
