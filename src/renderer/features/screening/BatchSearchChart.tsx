/*
 * Draws the diagram card over the results of a batch search and switches between two views of
 * them. The caller owns the mode and all the figures; this code formats them and reports clicks on
 * a status or an entity back through callbacks. Which rows the figures cover also comes from
 * outside and decides the caption and the notes. The one piece of state kept here is the filter
 * text of the list of shared entities.
 */
import { Database, GitMerge, Route, Search } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { BatchSearchRowCounts, SharedEntity } from '../../../shared/batch-search.ts';
import type { BatchSearchRowStatus } from '../../../shared/ipc-contracts/screening.ts';
import { DiagramCard } from '../../components/diagram-card/DiagramCard.tsx';
import { FilterInput } from '../../components/FilterInput.tsx';
import { RecordHeader } from '../../components/record-header/RecordHeader.tsx';
import { RecordList } from '../../components/record-list/RecordList.tsx';
import { StatTiles } from '../../components/stat-tiles/StatTiles.tsx';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import { useCountText } from '../../providers/use-count-text.ts';
import './BatchSearchChart.css';
import { StatusDonut } from './StatusDonut.tsx';
import { screenedRows } from './status-slices.ts';

export type ChartMode = 'overview' | 'shared';

export interface BatchSearchChartProps {
  mode: ChartMode;
  onModeChange: (mode: ChartMode) => void;
  /**
   * Counts for the rows that `covers` names, so they may describe a part of the run.
   */
  counts: BatchSearchRowCounts;
  /** The run ended before its last row. */
  isPartial: boolean;
  /** Which rows the figures are about: with filters set, those that pass or still all of them. */
  covers: 'run' | 'filtered-rows' | 'run-despite-filters';
  onPickStatus: (status: BatchSearchRowStatus) => void;
  shared: readonly SharedEntity[];
  sharedRows: number;
  onPickEntity: (entityId: string) => void;
}

/**
 * Keys of the footer text for each value of `covers`. The footer is shown in the overview mode
 * only.
 */
const CAPTION = {
  run: 'captionOverview',
  'filtered-rows': 'captionFiltered',
  'run-despite-filters': 'captionWholeRun',
} as const;

/** A run at a glance: its rows by status, or the entities that several of them hit. */
export function BatchSearchChart(props: BatchSearchChartProps) {
  const { mode, onModeChange, covers } = props;
  const { t } = useTranslation();
  const text = (key: string) => t(`batchSearch.chart.${key}`);
  // The ids double as translation keys: 'shared' gives the label and 'sharedHint' the hint, so a
  // new mode needs both texts.
  const items = (['overview', 'shared'] as const).map((id) => ({ id, label: text(id), hint: text(`${id}Hint`) }));
  return (
    <DiagramCard
      title={text(mode)}
      description={text(`${mode}Hint`)}
      surface="batch-search"
      views={{ items, value: mode, onChange: (id) => onModeChange(id as ChartMode), headLabel: text('headLabel') }}
      export={{ filenamePrefix: 'screening', mode }}
      {...(mode === 'overview' && { footer: { description: text(CAPTION[covers]) } })}
    >
      {mode === 'overview' ? <Overview {...props} /> : <SharedEntities {...props} />}
    </DiagramCard>
  );
}

/**
 * Shows the donut of statuses beside four tiles. The tile for rows that weren't screened is
 * highlighted as soon as its count is above zero.
 */
function Overview({ counts, isPartial, covers, onPickStatus }: BatchSearchChartProps) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const text = (key: string, values = {}) => t(`batchSearch.totals.${key}`, values);
  const { filtered, notRun, skipped, error, matched, uniqueEntities } = counts;
  // `filtered` is a count within the run's own figures, not to be mixed up with `covers`, which
  // tells of filters set on the results. With 100 rows of which 10 are filtered, the total is 90.
  const total = counts.rows - filtered;
  // Adds up three reasons for a row not being screened: 3 skipped, 2 failed and 20 not run make
  // 25. Filtered rows aren't among them, as they have already left the total.
  const notScreened = skipped + error + notRun;
  const isFiltered = covers === 'filtered-rows';
  // Set filters come first in the choice of the rows note, so rows left out are mentioned only
  // when the figures cover the whole run. The breakdown into three counts appears only when some
  // rows were not run; otherwise a general note does.
  const [rowsNote, notScreenedNote] = [
    isFiltered
      ? text('rowsFiltered')
      : filtered > 0
        ? text('rowsNoteLeftOut', { n: formatNumber(filtered) })
        : text('rowsNote'),
    notRun > 0
      ? text('notScreenedDetail', {
          notRun: formatNumber(notRun),
          skipped: formatNumber(skipped),
          failed: formatNumber(error),
        })
      : text('notScreenedNote'),
  ];
  // A run that ended early is measured against its screened rows, but only while the figures cover
  // the run. With filters applied, the note falls back to the total computed above.
  const note =
    isPartial && !isFiltered
      ? t('batchSearch.chart.ofScreened', { n: formatNumber(screenedRows(counts)) })
      : t('batchSearch.chart.ofRows', { n: formatNumber(total) });
  const tile = (label: string, value: number, description: string) => ({
    label: text(label),
    value: formatNumber(value),
    description,
  });
  return (
    <div className="vr-search-overview">
      <StatusDonut counts={counts} note={note} onPick={onPickStatus} />
      <StatTiles
        layout="vertical"
        tiles={[
          tile('rows', total, rowsNote),
          tile('matched', matched, text('matchedNote')),
          tile('entities', uniqueEntities, text('entitiesNote')),
          { ...tile('notScreened', notScreened, notScreenedNote), highlighted: notScreened > 0 },
        ]}
      />
    </div>
  );
}

const LIST_HEIGHT = 400;

function SharedEntities({ shared, sharedRows, onPickEntity }: BatchSearchChartProps) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const countText = useCountText();
  // Lives in this component, so switching to the overview unmounts it and the filter text is gone
  // on return.
  const [query, setQuery] = useState('');
  const text = (key: string) => t(`batchSearch.shared.${key}`);
  const term = query.trim().toLowerCase();
  // Label and id are searched as one lowercased string, so 'me 4' finds the label 'Acme' with the
  // id '42'. An empty or blank query becomes an empty term, which every string includes, and the
  // full list stays.
  const listed = shared.filter(({ label, entityId }) => `${label} ${entityId}`.toLowerCase().includes(term));
  const tile = (key: string, value: number) => ({
    label: text(`tiles.${key}`),
    value: formatNumber(value),
    description: text(`tiles.${key}Sub`),
  });
  // The tiles count the whole list and don't shrink as the user types. Without any shared entity
  // the filter input is left out and the text says 'none'; with a query that hits nothing the
  // input stays, so that it can be changed.
  return (
    <>
      <StatTiles tiles={[tile('entities', shared.length), tile('rows', sharedRows)]} />
      <div className="vr-shared-entities">
        {shared.length > 0 && (
          <FilterInput grow value={query} onChange={setQuery} placeholder={text('filterPlaceholder')} />
        )}
        {listed.length === 0 ? (
          <p>{text(shared.length === 0 ? 'none' : 'noMatch')}</p>
        ) : (
          <RecordList
            maxHeight={LIST_HEIGHT}
            items={listed.map(({ entityId, label, rows, recordCount, rules }) => ({
              key: entityId,
              caption: { mark: <GitMerge size={13} aria-hidden />, label: text('caption') },
              content: <RecordHeader title={label} id={entityId} />,
              facts: [
                { icon: <Search aria-hidden />, label: countText('batchSearch.shared.queryRows', rows) },
                { icon: <Database aria-hidden />, label: countText('batchSearch.shared.records', recordCount) },
                { icon: <Route aria-hidden />, label: countText('batchSearch.shared.rules', rules.length) },
              ],
              tooltip: text('filterRows'),
              onClick: () => onPickEntity(entityId),
            }))}
          />
        )}
      </div>
    </>
  );
}
