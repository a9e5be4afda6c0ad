/*
 * Renders the switch of the health overlay. It keeps no state: the context supplies the current
 * value, the setter and whether the switch appears at all.
 */
import { Unlink } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { OverlayToggle } from '../drawing/OverlayToggle.tsx';
import { useClusterHealth } from './context.ts';

/** Shows what an entity hangs together by, where that is offered. */
export function ClusterHealthToggle() {
  const { t } = useTranslation();
  const { enabled, setEnabled, available } = useClusterHealth();
  // Stays below the hooks, which React needs to run in the same order on every render.
  if (!available) return null;
  return (
    <OverlayToggle
      overlay="cluster-health"
      icon={Unlink}
      label={t('exploration.clusterHealth.toggle')}
      title={t(`exploration.clusterHealth.${enabled ? 'toggleOnTitle' : 'toggleOffTitle'}`)}
      isOn={enabled}
      onChange={setEnabled}
    />
  );
}
