import { type RefObject, Suspense, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { COMPARE_MODES, type CompareMode } from '../../../../shared/diagram-modes.ts';
import { DiagramCard } from '../../../components/diagram-card/DiagramCard.tsx';
import { registerCaptureTarget } from '../../../lib/capture-registry.ts';
import { useRequests } from '../../../lib/steering/table-steering.ts';
import { Placeholder } from '../diagrams/Placeholder.tsx';
import { COMPARE_VIEWS, type CompareInput } from './compare-views.ts';
import { compareModes } from './mode-controller.ts';

const FIRST_MODE = 'golden';

/** One card for all views of a comparison. */
export function CompareDiagrams(comparison: CompareInput) {
  const { compareKey, sides } = comparison;
  const { t } = useTranslation();
  const [wanted, setWanted] = useState<CompareMode>(() => compareModes.consumePending(compareKey)?.value ?? FIRST_MODE);
  const hasConsistency = sides.some(({ entity }) => entity.consistencyValues);
  const canShow = (id: CompareMode) => id !== 'consistency' || hasConsistency;
  const mode = COMPARE_VIEWS[wanted] && canShow(wanted) ? wanted : FIRST_MODE;
  const { View, height = 0 } = COMPARE_VIEWS[mode]!;
  const card = useRef<HTMLElement>(null);
  useSteering(compareKey, mode, setWanted, card);

  const modes = COMPARE_MODES.filter((id) => COMPARE_VIEWS[id]);
  const text = (id: CompareMode, key: string) => t(`exploration.compare.views.${id}.${key}`);
  return (
    <DiagramCard
      ref={card}
      surface="compare"
      title={text(mode, 'kicker')}
      description={text(mode, 'hint')}
      {...(modes.length > 1 && {
        views: {
          items: modes.map((id) => ({
            id,
            label: text(id, 'label'),
            hint: text(id, canShow(id) ? 'hint' : 'unavailable'),
            disabled: !canShow(id),
          })),
          value: mode,
          onChange: (id) => setWanted(id as CompareMode),
          headLabel: t('exploration.diagrams.headLabel'),
        },
      })}
      export={{ filenamePrefix: 'compare', mode }}
    >
      <Suspense fallback={<Placeholder height={height} isLoading text={t('exploration.diagrams.loadingGraph')} />}>
        <View {...comparison} />
      </Suspense>
    </DiagramCard>
  );
}

/** Lets agents choose the view, know it, and take a picture of the card. */
function useSteering(
  compareKey: string,
  mode: CompareMode,
  setMode: (mode: CompareMode) => void,
  card: RefObject<HTMLElement | null>,
): void {
  useRequests(compareModes, compareKey, setMode);
  useEffect(() => {
    compareModes.setActive(compareKey, mode);
    const unregister = registerCaptureTarget({ kind: 'compare', compareKey, mode, getEl: () => card.current });
    return () => {
      compareModes.clearActive(compareKey, mode);
      unregister();
    };
  }, [compareKey, mode, card]);
}
