/*
 * Shows the running rabbit and watches the pointer over its layer until it has followed. The layer
 * stays mounted when the rabbit is gone, so its bounds can still be measured.
 */
import { useEffect, useRef } from 'react';
import { followPointer } from './follow.ts';
import { PixelRabbit } from './PixelRabbit.tsx';
import './RabbitTrail.css';

/** The rabbit crosses the status bar; whoever goes after it, also when it has just gone, has followed. */
export function RabbitTrail({ running, onFollowed }: { running: boolean; onFollowed: () => void }) {
  const layer = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Lives in the effect, so moving the pointer renders nothing. A new onFollowed would start the
    // effect again and lose it; callers should keep that callback stable.
    let anchor: number | null = null;
    const onPointerMove = (event: PointerEvent) => {
      const next = layer.current && followPointer(anchor, event, layer.current.getBoundingClientRect());
      anchor = next === 'followed' ? null : next;
      if (next === 'followed') onFollowed();
    };
    window.addEventListener('pointermove', onPointerMove);
    return () => window.removeEventListener('pointermove', onPointerMove);
  }, [onFollowed]);
  return (
    <div ref={layer} className="vr-rabbit-trail" data-rabbit-trail="" aria-hidden="true">
      {running && (
        <div className="vr-rabbit-run">
          <PixelRabbit height={18} hopping />
        </div>
      )}
    </div>
  );
}
