/*
 * Words the outcome of an automatic run for people: how the run ended, what stands under each
 * result, and the note stored with a decision. Each function is handed the translator and, where
 * numbers occur, the formatter, and picks a translation key from the data. Scores and thresholds
 * are shares from 0 to 1 and pass through `percent` before they are put into a text.
 */
import type { TFunction } from 'i18next';
import type { formatNumber } from '../../../../../shared/format.ts';
import { bareRecordId } from '../../../../review/impact.ts';
import type { AutoResolveReport, AutoResolveResult, DecisionReasonInput, ReportedPair } from './run/report.ts';

type FormatNumber = typeof formatNumber;

const percent = (format: FormatNumber, share: number) => format(share, { style: 'percent' });

/** How the run ended. */
export function resultsDescription(t: TFunction, { outcome, stopReason }: AutoResolveReport): string {
  if (outcome === 'complete') return t('review.auto.results.description');
  if (outcome === 'canceled') return t('review.auto.stop.canceled');
  // The reason becomes part of the translation key, so a new one needs a text under the same name.
  // A run that stopped without a reason gets the text for errors.
  return t(`review.auto.stop.${stopReason === 'rate-limited' ? 'rateLimited' : (stopReason ?? 'errors')}`);
}

/**
 * From the reasons as the code spells them to the last part of their translation keys.
 */
const WHY_LEFT: Readonly<Record<string, string>> = {
  'records-missing': 'recordsMissing',
  'too-large': 'tooLarge',
  'too-many-parts': 'tooManyParts',
  'unexplained-part': 'unexplainedPart',
  inconsistent: 'inconsistent',
  excluded: 'excluded',
};

/** What stands under a result's outcome; empty where that says it all. */
export function detailText(t: TFunction, format: FormatNumber, result: AutoResolveResult): string {
  const { outcome, detail = '', links, pairs = [] } = result;
  const text = (key: string, values = {}) => t(`review.auto.detail.${key}`, values);
  // Empty if the result has no pairs, which the default case below relies on.
  const scores = pairs.map(({ a, b, score }) => text('pairScore', { a, b, score: percent(format, score) })).join('; ');
  switch (outcome) {
    case 'left':
      // A detail that isn't in the table, an empty one included, is reported as unsure, together
      // with the scores.
      return text(WHY_LEFT[detail] ?? 'unsure', { scores });
    case 'changed':
      return text('changed');
    case 'error':
      // Without a verdict nothing was sent to the engine.
      if (links.every(({ keep }) => keep === null)) return asSentence(detail);
      return text('error', { message: asSentence(detail) });
    default:
      // The check of the length is needed because `every` is true for an empty list, which would
      // claim that nothing comes apart.
      if (links.length > 0 && links.every(({ basis }) => basis === 'redundant')) return text('nothingComesApart');
      return scores && text('scores', { scores });
  }
}

/** Another one follows it. */
const asSentence = (text: string) => text.replace(/[^.!?]$/, '$&.');

/** The note that the engine keeps with a decision. */
export function reasonText(t: TFunction, format: FormatNumber, input: DecisionReasonInput): string {
  const { strategy, nothingComesApart, links, parts = [], pairs = [] } = input;
  const text = (key: string, values = {}) => t(`review.auto.reason.${key}`, values);
  // These three notes need no scores, so they return before parts, pairs and thresholds are looked
  // at.
  if (strategy === 'keep-all') return text('keepAll');
  if (strategy === 'reject-all') return text('rejectAll');
  if (nothingComesApart) return text('nothingComesApart');

  const partName = (letter: string) => {
    const part = parts.find((known) => known.letter === letter);
    // A part that isn't described is named by its letter alone.
    if (!part) return letter;
    const { records, example } = part;
    // The number itself chooses between singular and plural, while `replace` puts the formatted
    // one into the text: 1200 takes the plural and reads "1,200".
    return text('part', { count: records, replace: { letter, example, count: format(records) } });
  };
  // A score without a confidence has its own text. The 0 passed in that case only satisfies the
  // formatter.
  const pairText = ({ a, b, score, confidence, call }: ReportedPair) =>
    text(confidence === null ? 'pairNoConfidence' : 'pair', {
      a: partName(a),
      b: partName(b),
      score: percent(format, score),
      confidence: percent(format, confidence ?? 0),
      verdict: text(call === 'same' ? 'together' : 'apart'),
    });
  return text('assess', {
    model: input.model ?? '',
    keepAt: percent(format, input.keepAt ?? 0),
    rejectAt: percent(format, input.rejectAt ?? 0),
    pairs: pairs.map(pairText).join('; '),
    links: links
      .map(({ a, b, keep, basis }) =>
        text(basis === 'redundant' ? 'redundant' : 'link', {
          a: bareRecordId(a),
          b: bareRecordId(b),
          verdict: text(keep ? 'kept' : 'rejected'),
        }),
      )
      .join('; '),
  });
}
