import type { NormalizedContent, RecordContent } from '../record.ts';
import type { RuleBook } from './rule-book.ts';

/**
 * A record with all that can be computed before the store is touched. That takes longer than storing it, so the thread
 * that serves requests does it, and hands over texts: nothing else is copied as fast.
 */
export interface PreparedRecord {
  id: string;
  content: string;
  normalized: string;
  /** `Values` */
  values: string;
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
      values: JSON.stringify(rules.values(content)),
    },
    normalized,
  };
}
