import type { ReactNode } from 'react';
import { Spinner } from './Spinner.tsx';
import './ViewState.css';

export type ViewStateProps = {
  kind: 'loading' | 'empty' | 'error';
  /** One sentence, or the word beside the spinner. */
  children: ReactNode;
  /** What an error's log would say, in its own words. */
  detail?: string;
  /** The way out: at most one button. */
  action?: ReactNode;
};

/** Stands in the middle of the room that content will take, or would have taken. */
export function ViewState({ kind, children, detail, action }: ViewStateProps) {
  return (
    <div className="vr-view-state" data-kind={kind} role={kind === 'error' ? 'alert' : 'status'}>
      <p>
        {kind === 'loading' && <Spinner />}
        {children}
      </p>
      {detail && <p className="vr-mono">{detail}</p>}
      {action}
    </div>
  );
}
