import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { BatchSearchRow } from '../../../../shared/batch-search.ts';
import type { ColumnMapping } from '../../../../shared/ipc-contracts/common.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { ModalCard } from '../../../components/modal-card/ModalCard.tsx';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useOpenEarlierEntity } from '../../workspace/use-open-earlier-entity.ts';
import { rowTitle } from '../row-title.ts';
import { reasonText, STATUS_LOOK, statusLabel } from '../vocabulary.ts';
import { matchedRecordIds } from './row-comparison.ts';
import { ScreeningRowComparison } from './ScreeningRowComparison.tsx';
import { ScreeningRowCriteria } from './ScreeningRowCriteria.tsx';
import { ScreeningRowEntities } from './ScreeningRowEntities.tsx';

export interface ScreeningRowDialogProps {
  /** The dialog is open while there is one. */
  row: BatchSearchRow | undefined;
  config: SchemaConfig;
  columnMapping: ColumnMapping;
  /** In the file's order. */
  fileColumns: readonly string[];
  /** Short names of the run's rules, such as "R1". */
  ruleCodes: ReadonlyMap<string, string>;
  /** The fields that each rule compares. */
  ruleFields: Readonly<Record<string, readonly string[]>>;
  /** The row's place among those that pass the filter, from 1. */
  current: number;
  total: number;
  onPrevious: () => void;
  onNext: () => void;
  onClose: () => void;
}

/** One row of a run: what it was searched by, the entities that it hit, and why it hit the one that is picked. */
export function ScreeningRowDialog(props: ScreeningRowDialogProps) {
  const { config, columnMapping, fileColumns, ruleCodes, ruleFields, onClose } = props;
  const { t } = useTranslation();
  const statusText = useStatusText();
  const openEntity = useOpenEarlierEntity('batch_search');
  // The card still draws the last row while it closes. The picked entity goes with its row.
  const [shown, setShown] = useState<{ row: BatchSearchRow | undefined; pickedId?: string }>({ row: props.row });
  if (props.row && props.row !== shown.row) {
    setShown({ ...(props.row.row === shown.row?.row && shown), row: props.row });
  }
  const { row, pickedId } = shown;
  if (!row) return null;

  const picked = row.hits.find(({ entityId }) => entityId === pickedId);
  return (
    <ModalCard
      open={props.row !== undefined}
      onClose={onClose}
      header={{
        overline: t('batchSearch.rowDialog.overline', { row: row.row }),
        title: rowTitle(row.input, columnMapping, config),
        badge: { label: statusText(row), variant: STATUS_LOOK[row.status].badge, title: reasonText(row, t) },
        pager: {
          current: props.current,
          total: props.total,
          onPrevious: props.onPrevious,
          onNext: props.onNext,
          previousLabel: t('batchSearch.rowDialog.previous'),
          nextLabel: t('batchSearch.rowDialog.next'),
        },
      }}
      subheader={
        <ScreeningRowCriteria
          input={row.input}
          fileColumns={fileColumns}
          columnMapping={columnMapping}
          config={config}
        />
      }
      panel={
        picked && (
          <ScreeningRowComparison
            key={picked.entityId}
            row={row}
            hit={picked}
            config={config}
            columnMapping={columnMapping}
            ruleCodes={ruleCodes}
            ruleFields={ruleFields}
          />
        )
      }
      {...(!picked && { footer: { hint: t('batchSearch.rowDialog.footerHint') } })}
    >
      <ScreeningRowEntities
        key={row.row} // what is typed into its filter is about the entities of one row
        hits={row.hits}
        config={config}
        ruleCodes={ruleCodes}
        pickedId={picked?.entityId}
        onPick={(entityId) => setShown(entityId === pickedId ? { row } : { row, pickedId: entityId })}
        onOpen={(hit) => {
          onClose();
          openEntity(hit.entityId, matchedRecordIds(hit));
        }}
      />
    </ModalCard>
  );
}

/** "Matched · 3 entities", with a "+" when there are more than were kept. */
function useStatusText(): (row: BatchSearchRow) => string {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  return ({ status, hits, moreHits }) => {
    const label = statusLabel(status, t);
    if (hits.length === 0) return label;
    const n = formatNumber(hits.length) + (moreHits ? '+' : '');
    return `${label} · ${t('batchSearch.rowDialog.entities', { count: hits.length, n })}`;
  };
}
