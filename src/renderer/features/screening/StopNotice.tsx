/*
 * Tells how many of a run's rows were screened when it ended early, and why. A complete run
 * renders nothing; any other outcome is itself the last part of the translation key.
 */
import { TriangleAlert } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { BatchSearchFailure, BatchSearchMetadata } from '../../../shared/batch-search.ts';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import './StopNotice.css';
import { screenedRows } from './status-slices.ts';

/**
 * The satisfies clause makes the compiler ask for a text for each known failure code, while the
 * wider declared type lets the lookup below miss and fall back to "other".
 */
const FAILURE_TEXT: Readonly<Record<string, string>> = {
  'connection-changed': 'connectionChanged',
  'rule-set': 'ruleSet',
  'too-many-errors': 'tooManyErrors',
} satisfies Record<BatchSearchFailure['code'], string>;

/** Why a run ended before its last row. */
export function StopNotice({ metadata: { outcome, error, counts } }: { metadata: BatchSearchMetadata }) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  if (outcome === 'complete') return null;
  const reason =
    error && t(`batchSearch.results.failure.${FAILURE_TEXT[error.code] ?? 'other'}`, { detail: error.detail });
  return (
    <p role="status" className="vr-stop-notice">
      <TriangleAlert size={16} aria-hidden />
      {t(`batchSearch.results.${outcome}`, {
        done: formatNumber(screenedRows(counts)),
        total: formatNumber(counts.rows),
        reason: reason ?? '',
      })}
    </p>
  );
}
