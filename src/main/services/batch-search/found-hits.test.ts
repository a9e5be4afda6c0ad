/*
 * Checks `hitReader` against the shared functions it is built on, with one entity of three records
 * and one that has none. The expected label, fingerprint and tier are computed from the whole
 * `config`, so the reader's narrowed copies have to give the same.
 */
import { expect, it } from 'vitest';
import { entityCoherence } from '../../../shared/fingerprint.ts';
import { computeGoldenRecord } from '../../../shared/golden-record.ts';
import { summarize } from '../../../shared/record-fields.ts';
import { getUseCaseConfig } from '../../../shared/use-cases.ts';
import { hitReader } from './found-hits.ts';

it('describes an entity as every other screen does', () => {
  const config = getUseCaseConfig('company');
  const companyName = 'Berg GmbH';
  const records = [
    { id: 'a', source: 'web', companyName, address: { country: 'AT' } },
    { id: 'b', source: 'crm', companyName, address: { country: 'AT' } },
    { id: 'c', source: 'crm', companyName, address: { country: 'DE', city: 'Ulm', street: 'Gasse' } },
  ];
  const { model, tier } = entityCoherence({ records }, config);
  // `NAME` stands under two records but may appear once in `rulesFired`, and the sorting puts
  // `CITY` first.
  const hits = { b: ['NAME', 'CITY'], a: ['NAME'] };
  expect(
    hitReader(config)([{ id: 'E', records, score: 2, hitScore: null, hits }], { companyName: 'berg gmbh ' }),
  ).toEqual([
    {
      rank: 1,
      entityId: 'E',
      label: summarize(computeGoldenRecord(records, config), config),
      recordCount: 3,
      sources: ['crm', 'web'],
      score: 2,
      hitsByRecord: hits,
      rulesFired: ['CITY', 'NAME'],
      matchedFields: ['companyName'],
      fingerprint: Object.fromEntries(model.axes.map(({ field, distinctTrue }) => [field.id, distinctTrue])),
      coherence: tier,
    },
  ]);
  // Without records the label falls back to the ID, and the score, rules, matched fields and
  // fingerprint are absent rather than empty.
  expect(hitReader(config)([{ id: 'E', records: [] }], {})).toEqual([
    { rank: 1, entityId: 'E', label: 'E', recordCount: 0, sources: [] },
  ]);
});
