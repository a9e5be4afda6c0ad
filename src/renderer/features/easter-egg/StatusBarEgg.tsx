/*
 * Plays a timed script in the status bar once the logo's window event arrives: first typed text,
 * then the rabbit's trail. Each view of the run has its own timer, and following the rabbit ends
 * the run and announces it with another window event.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { useAuth } from '../../account/AuthProvider.tsx';
import { StatusBarOverlay } from '../../components/StatusBarOverlay.tsx';
import { useLatestCallback } from '../../lib/use-latest-callback.ts';
import { EASTER_EGG_EVENT, FISHERY_EVENT } from './egg-events.ts';
import { type EggView, eggName, eggRun } from './egg-script.ts';
import { isEggSpent } from './egg-state.ts';
import { RabbitTrail } from './RabbitTrail.tsx';

/** After a press on the logo, somebody types into the status bar, and a rabbit shows the way. */
export function StatusBarEgg() {
  const { account } = useAuth();
  const [view, setView] = useState<EggView>(null);
  /** Those of the run under way. */
  const timers = useRef<ReturnType<typeof setTimeout>[]>([]);

  const end = useCallback(() => {
    // splice empties the list as it hands the timers over, which also allows a new run to start.
    for (const timer of timers.current.splice(0)) clearTimeout(timer);
    setView(null);
  }, []);
  const start = useLatestCallback(() => {
    // Fired timers stay in the list until end() empties it, so a non-empty list means that a run
    // is under way and a further press is ignored.
    if (timers.current.length > 0 || isEggSpent()) return;
    timers.current = eggRun(eggName(account)).map(({ atMs, view: next }) =>
      setTimeout(() => (next ? setView(next) : end()), atMs),
    );
  });
  useEffect(() => {
    window.addEventListener(EASTER_EGG_EVENT, start);
    return () => {
      window.removeEventListener(EASTER_EGG_EVENT, start);
      end();
    };
  }, [start, end]);

  const follow = useCallback(() => {
    end();
    window.dispatchEvent(new CustomEvent(FISHERY_EVENT));
  }, [end]);

  if (!view) return null;
  if ('typed' in view) return <StatusBarOverlay>{view.typed}</StatusBarOverlay>;
  return <RabbitTrail running={view.trail === 'running'} onFollowed={follow} />;
}
