import type { RuleBook } from './matching/rule-book.ts';
import type { NormalizedContent, RecordContent } from './record.ts';

/**
 * A submitted record with its readable copy, which the thread that serves requests makes: the other one has enough to do
 * with the values and the links. Both are texts, since nothing else is handed over as fast.
 */
export interface PreparedRecord {
  id: string;
  content: string;
  normalized: string;
}

export function prepareRecord(
  rules: RuleBook,
  content: RecordContent,
): { prepared: PreparedRecord; normalized: NormalizedContent } {
  const normalized = rules.normalized(content);
  return {
    prepared: {
      id: content.id,
      content: JSON.stringify(content),
      normalized: JSON.stringify(normalized),
    },
    normalized,
  };
}
