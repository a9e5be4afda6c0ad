/*
 * Lists the findings about a file before its search: the recognised format first, then a general
 * error, then the issues grouped by severity. Each issue has its parameters made readable before
 * its message is translated, so that texts show field labels and formatted numbers. All findings
 * share one row component, which takes its icon and colour from a table keyed by severity.
 */
import { CircleX, Info, type LucideIcon, Sparkles, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { type BatchSearchIssue, issueMessage } from '../../../shared/batch-search-preflight.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import './BatchSearchIssues.css';
import { useFieldLabels } from './use-field-labels.ts';

type Severity = BatchSearchIssue['severity'];

/**
 * Sets the order of the groups; within a group the issues keep the order in which they came. A
 * severity left out here would have its issues dropped without a type error, whereas `LOOK` must
 * have an entry for each.
 */
const SEVERITIES: readonly Severity[] = ['blocking', 'warning', 'info'];
const LOOK: Readonly<Record<Severity | 'success', { icon: LucideIcon; color: string }>> = {
  blocking: { icon: CircleX, color: 'var(--vr-red-text)' },
  warning: { icon: TriangleAlert, color: 'var(--vr-warning)' },
  info: { icon: Info, color: 'var(--vr-info)' },
  success: { icon: Sparkles, color: 'var(--vr-success)' },
};

export interface BatchSearchIssuesProps {
  issues: readonly BatchSearchIssue[];
  /**
   * Shown with the look of a blocking issue; null or left out means no error.
   */
  error?: string | null;
  /** The name of the format that the file was recognised as. */
  format?: string | undefined;
  config: SchemaConfig;
}

/** What there is to know before a file is searched, the worst first. */
export function BatchSearchIssues({ issues, error = null, format, config }: BatchSearchIssuesProps) {
  const { t } = useTranslation();
  const readable = useReadableParams(config);
  // `params` may be missing and then counts as empty. The same text serves as the content of the
  // finding and as its React key.
  const text = ({ params = {}, ...issue }: BatchSearchIssue) => {
    const { key, values } = issueMessage({ ...issue, params: readable(params) });
    return t(key, values);
  };
  return (
    <ul className="vr-findings">
      {format !== undefined && (
        <Finding severity="success">
          {t('batchSearch.formats.detectedTitle', { format })} {t('batchSearch.formats.detectedBody')}
        </Finding>
      )}
      {error !== null && <Finding severity="blocking">{error}</Finding>}
      {SEVERITIES.flatMap((severity) =>
        issues
          .filter((issue) => issue.severity === severity)
          .map((issue) => (
            <Finding key={text(issue)} severity={severity}>
              {text(issue)}
            </Finding>
          )),
      )}
    </ul>
  );
}

function Finding({ severity, children }: { severity: keyof typeof LOOK; children: ReactNode }) {
  // The severity also sets the role: a blocking finding is an alert, which assistive technology
  // can announce.
  const { icon: Icon, color } = LOOK[severity];
  return (
    <li data-severity={severity} role={severity === 'blocking' ? 'alert' : undefined}>
      <Icon size={14} aria-hidden style={{ color }} />
      <span>{children}</span>
    </li>
  );
}

type Params = NonNullable<BatchSearchIssue['params']>;

/** Fields by the names that the user knows them by, numbers as they are written. */
function useReadableParams(config: SchemaConfig): (params: Params) => Params {
  const { formatNumber } = useFormatters();
  const { ofField } = useFieldLabels(config, NO_MAPPING);
  // The type is tested before the name, so a number is formatted whatever its parameter is called.
  // Given `{ field: 'city', count: 1200 }`, `field` becomes the label of that field and `count`
  // the formatted number; a list under `missing` is turned into labels one by one.
  const readable = (name: string, value: Params[string]) => {
    if (typeof value === 'number') return formatNumber(value);
    if (!FIELD_PARAMS.includes(name)) return value;
    return typeof value === 'string' ? ofField(value) : value.map(ofField);
  };
  return (params) => Object.fromEntries(Object.entries(params).map(([name, value]) => [name, readable(name, value)]));
}

/**
 * Parameters whose values are field ids. An id passed under another name reaches the message as it
 * is.
 */
const FIELD_PARAMS = ['field', 'fields', 'missing'];
/**
 * Kept outside the hook so that each render passes the same object.
 */
const NO_MAPPING = {};
