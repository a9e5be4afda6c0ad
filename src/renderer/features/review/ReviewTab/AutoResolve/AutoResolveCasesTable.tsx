/*
 * Shows cases in a table before and after a run: the preview lists cases it has read, the results
 * those in a report. Both build their columns through caseColumns, which puts the entity in front,
 * and pass them to one private table that adds the search, the footer and the click that opens an
 * entity. What differs is handed in, above all how a row yields the record ids that go along with
 * that click.
 */
import type { TFunction } from 'i18next';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { RichTableColumn } from '../../../../components/rich-table/column.ts';
import type { RichTableProps } from '../../../../components/rich-table/props.ts';
import { RichTable } from '../../../../components/rich-table/RichTable.tsx';
import { useFormatters } from '../../../../providers/LocaleProvider.tsx';
import type { ReviewCaseFacts } from '../../../../review/case-facts.ts';
import { bareRecordId } from '../../../../review/impact.ts';
import { type ColumnContent, countContent, entityContent } from '../../../lookup/cells/entity-columns.tsx';
import { useOpenEarlierEntity } from '../../../workspace/use-open-earlier-entity.ts';
import { caseFactContents } from '../../case-fact-columns.tsx';
import type { AutoResolveReport, AutoResolveResult } from './run/report.ts';
import './AutoResolveCasesTable.css';
import { OUTCOME_COLOR, OutcomeLabel } from './OutcomeLabel.tsx';
import { PREVIEW_ROWS } from './preview-scan.ts';
import { detailText, resultsDescription } from './result-texts.ts';
import type { AutoResolvePreview } from './use-auto-resolve-preview.ts';

/**
 * The least a row has to carry for the shared entity column, the row key and the click. Results
 * are used as rows directly, so AutoResolveResult has to fit this too.
 */
interface CaseRow {
  caseId: string;
  entityId: string;
  label: string;
  facts: ReviewCaseFacts;
}

/** The first cases that a run would handle. */
export function PreviewTable({ preview }: { preview: AutoResolvePreview }) {
  // A readCases of null gives the plain empty text, while a number is named in the text for
  // finding none among the first cases.
  const { rows: cases, readCases, isReading } = preview;
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const rows = useMemo(
    () =>
      cases.map(({ reviewCase: { id, entityID, recordIDs }, entity, facts }) => {
        // The case's own entityID stands in when no entity came with it, so the row still has an
        // id to show and open.
        const entityId = entity?.id ?? entityID;
        // An empty label falls back to the entity id as well, because || also replaces an empty
        // string.
        return { caseId: id, entityId, facts, label: facts.label || entityId, recordIds: recordIDs };
      }),
    [cases],
  );
  const columns = useMemo(() => {
    // The facts are spread first, so the links column defined below wins over one with the same
    // id.
    const facts = caseFactContents<CaseRow>(t, (row) => row.facts);
    return caseColumns<CaseRow>(t, {
      ...facts,
      links: countContent((row) => row.facts.linkCount, 96),
    });
  }, [t]);
  // Reading counts as loading while there are no rows and as refreshing once there are some, never
  // as both.
  return (
    <div className="vr-run-preview">
      <AutoResolveCasesTable
        tableType="review-auto-preview"
        rows={rows}
        columns={columns}
        header={{
          title: t('review.auto.preview.title'),
          description: t('review.auto.preview.description', { rows: PREVIEW_ROWS }),
        }}
        loading={isReading && rows.length === 0}
        refreshing={isReading && rows.length > 0}
        emptyText={
          readCases === null
            ? t('review.auto.preview.empty')
            : t('review.auto.preview.noneOfFirst', { n: formatNumber(readCases) })
        }
        recordIdsOf={({ recordIds }) => recordIds}
      />
    </div>
  );
}

/** What became of the cases that a run handled. */
export function ResultsTable({ report }: { report: AutoResolveReport }) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const columns = useMemo(
    () =>
      caseColumns<AutoResolveResult>(t, {
        size: caseFactContents<AutoResolveResult>(t, ({ facts }) => facts).size,
        outcome: {
          kind: 'enum',
          width: 460,
          // The value is the translated outcome without the detail, which only the cell shows.
          getValue: ({ outcome }) => t(`review.auto.outcome.${outcome}`),
          cell: (result) => <OutcomeLabel outcome={result.outcome} detail={detailText(t, formatNumber, result)} />,
        },
      }),
    [t, formatNumber],
  );
  // The click takes its record ids from a result's links, so a result without links hands on an
  // empty list. Only a complete run says that there were no results; one in another state shows a
  // dash.
  return (
    <AutoResolveCasesTable
      tableType="review-auto-results"
      rows={report.results}
      columns={columns}
      rowRail={({ outcome }) => OUTCOME_COLOR[outcome]}
      header={{ title: t('review.auto.results.title'), description: resultsDescription(t, report) }}
      scroll="box"
      boxHeight="rest"
      emptyText={report.outcome === 'complete' ? t('review.auto.results.empty') : '—'}
      recordIdsOf={({ links }) => links.map(({ a }) => a)}
    />
  );
}

/**
 * The columns follow the order of the keys, with the entity first. Each id also makes the key of
 * its heading, so "outcome" reads review.auto.preview.colOutcome, for results as well as for the
 * preview; a new column needs a text there, and its id must not be empty.
 */
function caseColumns<Row extends CaseRow>(
  t: TFunction,
  contents: { [id: string]: ColumnContent<Row> },
): RichTableColumn<Row>[] {
  const entity = entityContent<Row>(({ entityId, label }) => ({ id: entityId, name: label }));
  return Object.entries({ entity, ...contents }).map(([id, content]) => ({
    ...content,
    id,
    label: t(`review.auto.preview.col${id[0]!.toUpperCase()}${id.slice(1)}`),
    sortable: false,
  }));
}

function AutoResolveCasesTable<Row extends CaseRow>({
  recordIdsOf,
  ...table
}: Omit<RichTableProps<Row>, 'rowKey' | 'search'> & { recordIdsOf: (row: Row) => readonly string[] }) {
  const { t } = useTranslation();
  const openEntity = useOpenEarlierEntity('review');
  const text = (key: string) => t(`review.auto.preview.${key}`);
  return (
    <RichTable
      {...table}
      rowKey={({ caseId }) => caseId}
      search={{ placeholder: text('filterPlaceholder'), title: text('filterHint') }}
      rowClick={{
        label: text('openRow'),
        // The ids pass through bareRecordId first, so callers hand over the record ids as their
        // rows have them.
        onClick: (row) => openEntity(row.entityId, recordIdsOf(row).map(bareRecordId)),
        // A row with stale facts stays in the table but can't be opened.
        enabled: ({ facts }) => !facts.stale,
      }}
      footer={{ summary: () => text('footerHint') }}
    />
  );
}
