/*
 * Defines the size, impact and coherence columns for tables of review cases, whatever their row
 * type, by way of a `factsOf` callback that turns a row into its facts. Size and coherence pass
 * through one check that holds back unsettled facts, while impact takes the facts directly, since
 * its texts cover the stale and the unknown case themselves.
 */
import type { TFunction } from 'i18next';
import type { CoherenceTier } from '../../../shared/fingerprint.ts';
import { type ColumnContent, coherenceContent, countContent } from '../lookup/cells/entity-columns.tsx';
import { ImpactCell, type ImpactFacts, impactHead } from './impact-cell.tsx';

interface CaseFacts extends ImpactFacts {
  /** Not read yet. */
  readonly pending?: boolean;
  readonly size: number;
  readonly tier: CoherenceTier;
}

/** The columns in which tables of review cases tell what each is about. */
export function caseFactContents<Row>(
  t: TFunction,
  factsOf: (row: Row) => CaseFacts,
): { [Column in 'size' | 'impact' | 'coherence']: ColumnContent<Row> } {
  const knownOf = (row: Row) => {
    const facts = factsOf(row);
    return facts.pending || facts.stale ? undefined : facts;
  };
  return {
    size: countContent((row) => knownOf(row)?.size, 116),
    impact: {
      kind: 'string',
      width: 224,
      getValue: (row) => impactHead(t, factsOf(row)),
      cell: (row) => <ImpactCell facts={factsOf(row)} />,
    },
    coherence: {
      ...coherenceContent((row) => knownOf(row)?.tier),
      kind: 'enum',
      // Replaces any `getValue` from the spread above because it comes later.
      getValue(row) {
        const tier = knownOf(row)?.tier;
        return tier ? t(`exploration.charts.matchedTable.tier.${tier}`) : '';
      },
    },
  };
}
