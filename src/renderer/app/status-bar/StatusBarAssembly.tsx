/*
 * Follows the assembly state through `usePushedState`, with idle as the initial value, and turns
 * its phase into one item of the status bar. Idle draws nothing and a full disk draws a warning
 * without a spinner. The other phases draw a spinner and a text, which for 'assembling' includes
 * the time left if there is an estimate.
 */
import type { TFunction } from 'i18next';
import { useTranslation } from 'react-i18next';
import type { AssemblyIndicator } from '../../../shared/assembly-indicator.ts';
import { Spinner } from '../../components/ui/Spinner.tsx';
import { vandrelBridge } from '../../lib/bridge.ts';
import { usePushedState } from '../../lib/use-pushed-state.ts';

const assemblyStatus = {
  name: 'assembly status',
  read: () => vandrelBridge().assembly.get(),
  follow: (onChange: (state: AssemblyIndicator) => void) => vandrelBridge().assembly.onChanged(onChange),
};

const IDLE: AssemblyIndicator = { phase: 'idle' };

export function useAssemblyIndicator(): AssemblyIndicator {
  return usePushedState(assemblyStatus, IDLE);
}

/**
 * Leaves out the part that is zero: 45 gives 45 minutes, 120 gives 2 hours, and 135 gives 2 hours
 * and 15 minutes. Zero itself is shown as 0 minutes.
 */
export function formatAssemblyEta(t: TFunction, minutes: number): string {
  const hours = Math.floor(minutes / 60);
  const rest = minutes % 60;
  if (hours === 0) return t('status.assembly.etaMinutes', { n: minutes });
  return rest === 0
    ? t('status.assembly.etaHours', { hours })
    : t('status.assembly.etaHoursMinutes', { hours, minutes: rest });
}

/** How far the engine is with joining submitted records into entities; nothing while it rests. */
export function StatusBarAssembly() {
  const { t } = useTranslation();
  const indicator = useAssemblyIndicator();
  if (indicator.phase === 'idle') return null;
  if (indicator.phase === 'disk-full') {
    return (
      <span className="vr-status-assembly" title={t('status.assembly.diskFullTooltip')}>
        <span className="vr-cut vr-tone-destructive">{t('status.assembly.diskFull')}</span>
      </span>
    );
  }
  // Stands for what remains after idle and 'disk-full'; only 'assembling' replaces it.
  let text = t('status.assembly.finalizing');
  if (indicator.phase === 'assembling') {
    const { etaMinutes } = indicator;
    // Compared with null, so that an estimate of 0 is still shown.
    text =
      etaMinutes === null
        ? t('status.assembly.resolving')
        : t('status.assembly.resolvingEta', { eta: formatAssemblyEta(t, etaMinutes) });
  }
  return (
    <span className="vr-status-assembly" title={t('status.assembly.tooltip')}>
      <Spinner size={12} />
      <span className="vr-cut">{text}</span>
    </span>
  );
}
