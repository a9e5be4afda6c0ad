/*
 * Shows the view for the chosen mode of a comparison in a card that also offers the other modes.
 * The mode is looked up per compareKey and decides the texts, the view and what a capture is told
 * is on show.
 */
import { Suspense, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { COMPARE_MODES, type CompareMode } from '../../../../shared/diagram-modes.ts';
import { DiagramCard } from '../../../components/diagram-card/DiagramCard.tsx';
import { useCaptureTarget } from '../../../lib/pictures/use-capture-target.ts';
import { Placeholder } from '../../diagrams/drawing/Placeholder.tsx';
import type { CompareInput } from './compare-input.ts';
import { COMPARE_VIEWS } from './compare-views.ts';
import { useCompareMode } from './use-compare-mode.ts';

/** One card for all views of a comparison. */
export function CompareDiagrams(comparison: CompareInput) {
  const { compareKey, sides } = comparison;
  const { t } = useTranslation();
  const hasConsistency = sides.some(({ entity }) => entity.consistencyValues);
  // Consistency needs values from at least one side. An empty list is enough; with null on both
  // sides the mode stays in the list but is disabled and says why.
  const canShow = (id: CompareMode) => id !== 'consistency' || hasConsistency;
  const [mode, setMode] = useCompareMode(compareKey, canShow);
  // The height holds the place while the view loads; a view that names none reserves nothing.
  const { View, height = 0 } = COMPARE_VIEWS[mode];
  const card = useRef<HTMLElement>(null);
  // Stays the same object until the key or the mode changes, so a mere render gives the hook no
  // new target.
  const shown = useMemo(() => ({ kind: 'compare', compareKey, mode }) as const, [compareKey, mode]);
  useCaptureTarget(shown, card);

  const text = (id: CompareMode, key: string) => t(`exploration.compare.views.${id}.${key}`);
  return (
    <DiagramCard
      ref={card}
      surface="compare"
      title={text(mode, 'kicker')}
      description={text(mode, 'hint')}
      views={{
        items: COMPARE_MODES.map((id) => ({
          id,
          label: text(id, 'label'),
          hint: text(id, canShow(id) ? 'hint' : 'unavailable'),
          disabled: !canShow(id),
        })),
        value: mode,
        // The cast holds because the items above are made from COMPARE_MODES.
        onChange: (id) => setMode(id as CompareMode),
        headLabel: t('exploration.diagrams.headLabel'),
      }}
      export={{ filenamePrefix: 'compare', mode }}
    >
      <Suspense fallback={<Placeholder height={height} isLoading text={t('exploration.diagrams.loadingGraph')} />}>
        <View {...comparison} />
      </Suspense>
    </DiagramCard>
  );
}
