/*
 * A switch for the match explainer that keeps no state of its own: it reads and sets the one in
 * the context. Without a provider, the context's default keeps it off and clicks change nothing.
 */
import { Route } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { OverlayToggle } from '../drawing/OverlayToggle.tsx';
import { useMatchExplainerSelection } from './context.ts';

/** Makes clicks on records and links explain how they connect. */
export function MatchExplainerToggle() {
  const { t } = useTranslation();
  const { enabled, setEnabled } = useMatchExplainerSelection();
  return (
    <OverlayToggle
      overlay="match-explainer"
      icon={Route}
      label={t('exploration.matchExplainer.toggle')}
      title={t(`exploration.matchExplainer.${enabled ? 'toggleOnTitle' : 'toggleOffTitle'}`)}
      isOn={enabled}
      onChange={setEnabled}
    />
  );
}
