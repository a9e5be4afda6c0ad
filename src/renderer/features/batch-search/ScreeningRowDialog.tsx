/*
 * Shows one screened row in a modal card: its title and status in the header, and below it the
 * entities that it hit or an empty state. The caller owns the selection: the row decides whether
 * the card is open, and the pager and close callbacks ask the caller to change it. The last row is
 * remembered so that the card keeps its content while it closes.
 */
import { GitMerge } from 'lucide-react';
import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { BatchSearchRow } from '../../../shared/batch-search.ts';
import type { ColumnMapping } from '../../../shared/ipc-contracts/common.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { ModalCard } from '../../components/modal-card/ModalCard.tsx';
import { RecordHeader } from '../../components/record-header/RecordHeader.tsx';
import { RecordList } from '../../components/record-list/RecordList.tsx';
import { ViewState } from '../../components/ui/ViewState.tsx';
import { useCountText } from '../../lib/use-count-text.ts';
import { rowTitle } from './row-title.ts';
import { STATUS_LOOK, statusLabel } from './vocabulary.ts';

export interface ScreeningRowDialogProps {
  /** The dialog is open while there is one. */
  row: BatchSearchRow | undefined;
  /**
   * Used together with the column mapping to make the title from the row's input.
   */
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
  /**
   * The dialog doesn't move by itself: the caller has to pass the neighbouring row and its new
   * place.
   */
  onPrevious: () => void;
  onNext: () => void;
  /**
   * The caller must clear the row here, since the dialog stays open as long as it gets one.
   */
  onClose: () => void;
}

/** One row of a run with the entities that it hit. */
export function ScreeningRowDialog(props: ScreeningRowDialogProps) {
  const { config, columnMapping, current, total, onPrevious, onNext, onClose } = props;
  const { t } = useTranslation();
  const countText = useCountText();
  // A ref is enough, as it is written and read within the same render and needs no further one.
  const last = useRef(props.row);
  if (props.row) last.current = props.row;
  const row = last.current; // still there while the dialog fades out
  // True until a first row has been passed, when there is nothing to fade out.
  if (!row) return null;
  const { status, hits } = row;
  // Joins the status in the badge if there are hits; a row without any shows its status alone.
  const entities = countText('batchSearch.rowDialog.entities', hits.length);
  return (
    <ModalCard
      open={props.row !== undefined}
      onClose={onClose}
      header={{
        overline: t('batchSearch.rowDialog.overline', { row: row.row }),
        title: rowTitle(row.input, columnMapping, config),
        badge: {
          label: [statusLabel(status, t), ...(hits.length > 0 ? [entities] : [])].join(' · '),
          variant: STATUS_LOOK[status].badge,
        },
        pager: {
          current,
          total,
          onPrevious,
          onNext,
          previousLabel: t('batchSearch.rowDialog.previous'),
          nextLabel: t('batchSearch.rowDialog.next'),
        },
      }}
    >
      {hits.length === 0 ? (
        <ViewState kind="empty">{t('batchSearch.rowDialog.noEntities')}</ViewState>
      ) : (
        <div style={{ padding: 12 }}>
          <RecordList
            items={hits.map(({ entityId, label }) => ({
              key: entityId,
              caption: { mark: <GitMerge size={13} aria-hidden />, label: t('batchSearch.table.entityField') },
              content: <RecordHeader title={label} id={entityId} />,
            }))}
          />
        </div>
      )}
    </ModalCard>
  );
}
