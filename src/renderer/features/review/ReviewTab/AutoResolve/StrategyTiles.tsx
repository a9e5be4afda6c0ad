/*
 * Offers the strategies as tiles with a text and a picture each. The choice is held by the caller,
 * and the assessor's state decides whether "assess" can be picked.
 */
import { useTranslation } from 'react-i18next';
import type { AssistantState } from '../../../../../shared/tools-state.ts';
import { ChoiceTiles } from '../../../../components/ChoiceTiles.tsx';
import type { AutoResolveStrategy } from './run/report.ts';
import { StrategyPreview } from './StrategyPreview.tsx';

/**
 * Beginnings of translation keys, to which users add .label, .description or, for "assess",
 * .unavailable.
 */
export const STRATEGY_TEXTS: Readonly<Record<AutoResolveStrategy, string>> = {
  'keep-all': 'review.auto.strategy.keepAll',
  'reject-all': 'review.auto.strategy.rejectAll',
  assess: 'review.auto.strategy.assess',
};

export function StrategyTiles({
  strategy,
  assessor,
  onChange,
}: {
  strategy: AutoResolveStrategy;
  assessor: AssistantState;
  onChange: (strategy: AutoResolveStrategy) => void;
}) {
  const { t } = useTranslation();
  // Only the key of a reason, worked out in any case; it is translated and shown just on the
  // "assess" tile while the assessor isn't available.
  const obstacle = assessor.notInBuild ? 'preferences.tools.notInBuild' : `${STRATEGY_TEXTS.assess}.unavailable`;
  return (
    <ChoiceTiles
      label={t('review.auto.strategyLabel')}
      value={strategy}
      onChange={onChange}
      options={(['keep-all', 'reject-all', 'assess'] as const).map((value) => ({
        value,
        label: t(`${STRATEGY_TEXTS[value]}.label`),
        description: t(`${STRATEGY_TEXTS[value]}.description`),
        preview: <StrategyPreview strategy={value} />,
        ...(value === 'assess' && !assessor.available && { disabled: true, hint: t(obstacle) }),
      }))}
    />
  );
}
