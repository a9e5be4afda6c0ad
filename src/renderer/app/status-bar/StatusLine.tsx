import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { type StatusMeta, TONE_CLASS } from '../../components/status-meta.ts';
import { StatusBarEgg } from '../../features/easter-egg/StatusBarEgg.tsx';
import { StatusBarAgent } from './StatusBarAgent.tsx';
import { StatusBarAssembly } from './StatusBarAssembly.tsx';
import { UpdateReady } from './UpdateReady.tsx';

interface StatusLineProps {
  meta: StatusMeta;
  name: string;
  typeLabel: string;
  /** Null when there is nothing to say: all is well. */
  state: ReactNode;
  endpoint: string | null;
}

/** The line of what is connected: a profile or an external instance. */
export function StatusLine({ meta, name, typeLabel, state, endpoint }: StatusLineProps) {
  return (
    <footer className="vr-status-bar">
      <span className={`vr-status-name ${TONE_CLASS[meta.tone]}`}>
        <i className={meta.dotClass} />
        <span className="vr-cut" title={name}>
          {name}
        </span>
      </span>
      <span>{typeLabel}</span>
      {state && <span>{state}</span>}
      <StatusBarAssembly />
      <span className="vr-status-end">
        <UpdateReady />
      </span>
      {endpoint && (
        <span className="vr-status-endpoint vr-cut" title={endpoint}>
          {endpoint}
        </span>
      )}
      {meta.tone !== 'destructive' && <StatusBarAgent /> /* a failure is explained here */}
      <StatusBarEgg />
    </footer>
  );
}

/** The word for a state that isn't "ready"; a failed one opens its explanation. */
export function StatusWord({ meta, onExplain }: { meta: StatusMeta; onExplain: () => void }) {
  const { t } = useTranslation();
  const word = t(meta.labelKey);
  if (meta.tone !== 'destructive') return <span className={TONE_CLASS[meta.tone]}>{word}</span>;
  return (
    <button type="button" className={`vr-status-failed ${TONE_CLASS[meta.tone]}`} onClick={onExplain}>
      {word}
    </button>
  );
}
