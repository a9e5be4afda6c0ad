/*
 * Lists the entities that one row hit, in a table with its own filter. Which entity is picked is
 * the parent's state: a click reports the id through onPick, and it comes back as pickedId, which
 * marks the row and scrolls it into view. The columns are mostly made by the cell helpers of the
 * lookup feature, each given a small function that reads its value from a hit.
 */
import { Eye } from 'lucide-react';
import { useLayoutEffect, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { BatchSearchHit } from '../../../../shared/batch-search.ts';
import { defaultAxisIds, fingerprintModelFromCounts } from '../../../../shared/fingerprint.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import type { RichTableColumn } from '../../../components/rich-table/column.ts';
import { RichTable } from '../../../components/rich-table/RichTable.tsx';
import { useRuleDescriptions } from '../../../connection/use-rule-descriptions.ts';
import { useUsecaseText } from '../../../lib/usecase-text.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useCountText } from '../../../providers/use-count-text.ts';
import { searchStripBasis } from '../../lookup/cells/attribute-basis.ts';
import {
  countContent,
  ENTITY_ROW_HEIGHT,
  entityContent,
  equalAttributesContent,
  fingerprintContent,
  scoreContent,
} from '../../lookup/cells/entity-columns.tsx';
import { scoreTone } from '../../lookup/cells/score-tone.ts';
import { RulesCount } from '../RulesCount.tsx';
import { ruleText } from '../result-columns.tsx';

export interface ScreeningRowEntitiesProps {
  hits: readonly BatchSearchHit[];
  config: SchemaConfig;
  /**
   * From rule id to short code. A rule without a code is still listed, by its description or id.
   */
  ruleCodes: ReadonlyMap<string, string>;
  /**
   * Undefined while no comparison is open; no row is marked then.
   */
  pickedId: string | undefined;
  /**
   * Called for a click on the picked entity too, which the dialog takes as letting it go.
   */
  onPick: (entityId: string) => void;
  /**
   * Gets the whole hit and not just the id, since the dialog also passes on the records that
   * matched.
   */
  onOpen: (hit: BatchSearchHit) => void;
}

/** The entities that a row hit. */
export function ScreeningRowEntities({ hits, config, ruleCodes, pickedId, onPick, onOpen }: ScreeningRowEntitiesProps) {
  const { t } = useTranslation();
  const frame = useRef<HTMLDivElement>(null);
  // Runs after React has updated the DOM and before the browser paints, so the new mark can be
  // found without a visible jump. The selector depends on the table writing the value of rowMark
  // to data-mark, so the two must change together. "nearest" leaves a row alone that is already in
  // view, and if no row bears the mark nothing moves. With pickedId as the only dependency, other
  // renders don't undo the user's own scrolling.
  useLayoutEffect(() => {
    // The comparison opens over the lower rows, of which the picked one may be one.
    if (pickedId) frame.current?.querySelector('[data-mark="anchor"]')?.scrollIntoView({ block: 'nearest' });
  }, [pickedId]);
  return (
    <div ref={frame}>
      <RichTable
        tableType="screening-row-entities"
        rows={hits}
        rowKey={({ entityId }) => entityId}
        rowHeight={ENTITY_ROW_HEIGHT}
        columns={useHitColumns(config, ruleCodes)}
        header={{ title: t('batchSearch.table.entitiesHit') }}
        search={{ placeholder: t('batchSearch.rowDialog.filterEntities'), title: t('batchSearch.table.filterTitle') }}
        defaultSort={{ column: 'shared', dir: 'desc' }}
        rowClick={{ label: t('batchSearch.compare.show'), onClick: ({ entityId }) => onPick(entityId) }}
        rowMark={({ entityId }) => (entityId === pickedId ? 'anchor' : undefined)}
        actions={{
          items: [
            {
              id: 'open',
              label: t('lookup.results.exploreEntity'),
              icon: Eye,
              onClick: onOpen,
            },
          ],
        }}
        emptyText={t('batchSearch.rowDialog.noEntities')}
        footer={false}
      />
    </div>
  );
}

/**
 * Works for one schema at a time: field labels, rule descriptions and fingerprint axes all follow
 * from the config.
 */
function useHitColumns(config: SchemaConfig, codes: ReadonlyMap<string, string>): RichTableColumn<BatchSearchHit>[] {
  const { t } = useTranslation();
  const countText = useCountText();
  const { formatNumber } = useFormatters();
  const { fieldLabel } = useUsecaseText(config.id);
  const descriptions = useRuleDescriptions(config.id);
  // Keeps the same array between renders until an input changes. The text and number functions are
  // dependencies too, so that headings and cells follow a change of language.
  return useMemo(() => {
    // Worked out once for the table, so the fingerprints of all rows share the same axes and can
    // be compared.
    const axisIds = defaultAxisIds(config);
    return [
      {
        id: 'entity',
        label: t('lookup.results.colEntity'),
        ...entityContent(({ entityId, label, hitScore }) => ({
          id: entityId,
          name: label,
          tone: hitScore === undefined ? undefined : scoreTone(hitScore),
        })),
      },
      {
        id: 'matchingRecords',
        label: t('batchSearch.table.matchingRecords'),
        ...countContent(matchingRecords, 150),
        // Has to follow the spread to win over a cell that countContent may bring. An unknown
        // count is drawn as a dash, which keeps it apart from a real 0, the count of an empty
        // hitsByRecord.
        cell: (hit) => {
          const count = matchingRecords(hit);
          if (count === undefined) return '—';
          return <span title={countText('batchSearch.table.matchingRecordsTitle', count)}>{formatNumber(count)}</span>;
        },
      },
      { id: 'size', label: t('lookup.results.colEntitySize'), ...countContent(({ recordCount }) => recordCount) },
      { id: 'score', label: t('lookup.results.colScore'), ...scoreContent(({ hitScore }) => hitScore) },
      {
        id: 'shared',
        label: t('lookup.results.colShared'),
        ...equalAttributesContent(
          searchStripBasis(config, fieldLabel),
          ({ matchedFields }) => new Set(matchedFields),
          'lookup.results.sharedSummary',
        ),
      },
      {
        id: 'fingerprint',
        label: t('lookup.results.colFingerprint'),
        ...fingerprintContent(
          ({ fingerprint, coherence = 'strong' }) =>
            fingerprint && { model: fingerprintModelFromCounts(config, axisIds, fingerprint), tier: coherence },
          config.id,
        ),
      },
      {
        id: 'rules',
        label: t('batchSearch.table.columns.rules'),
        kind: 'enum',
        match: 'token',
        width: 120,
        // Users know a rule by its code, and type that.
        getValue: ({ rulesFired = [] }) =>
          [...rulesFired, ...rulesFired.map((rule) => codes.get(rule) ?? '')].join(' ').trim(),
        // The text of a cell holds ids and codes alike: rule a with code R2 gives "a R2". Here "a"
        // is worded as "R2 Same name", while "R2" is no rule id, finds neither code nor
        // description, and comes back as it is.
        valueLabel: (rule) => ruleText(rule, { codes, descriptions }),
        // A hit without rulesFired counts as one with no rules and shows a dash.
        cell: ({ rulesFired = [] }) =>
          rulesFired.length > 0 ? <RulesCount rules={rulesFired} codes={codes} descriptions={descriptions} /> : '—',
      },
    ];
  }, [config, codes, descriptions, fieldLabel, countText, formatNumber, t]);
}

/** Nothing where the engine doesn't tell them. */
const matchingRecords = ({ hitsByRecord }: BatchSearchHit): number | undefined =>
  hitsByRecord && Object.keys(hitsByRecord).length;
