/*
 * Checks the review documents against the local engine's schema, and that abilities switched off
 * drop out of the text for an older one.
 */
import { parse, print, validate } from 'graphql';
import { expect, it } from 'vitest';
import { schemaOf } from '../../engine/src/server/schema.ts';
import { claimReviewCaseDocument, REVIEW_DOCUMENTS, reviewCasesDocument } from './review-query.ts';

it.each(Object.entries(REVIEW_DOCUMENTS))('the local engine answers the document "%s"', (_operation, document) => {
  expect(validate(schemaOf('company'), parse(document))).toEqual([]);
});

it('asks an older instance only for what it defines', () => {
  const older = print(
    parse(reviewCasesDocument({ deferred: false, manualJoin: false, exclusions: false, openLinks: false })),
  );
  // Links must directly follow entityID, which rules out both deferred and recordIDs. A search for
  // the name recordIDs wouldn't do, as the case itself asks for it too.
  expect(older).toMatch(/candidates \{\s+entityID\s+links \{/);
  expect(older).not.toContain('exclusions');
  expect(print(parse(claimReviewCaseDocument(false)))).toMatch(/\{\s+entityID\s+lock\s+stale\s+\}/);
});
