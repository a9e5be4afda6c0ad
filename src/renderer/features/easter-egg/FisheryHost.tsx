/*
 * Waits for a window event and then shows the game in a dialog, loading the game's code only when
 * it is first rendered. The game gets two callbacks: one closes the dialog, the other locks it
 * against being dismissed.
 */
import { lazy, Suspense, useEffect, useState } from 'react';
import { Dialog, DialogContent, DialogTitle } from '../../components/ui/Dialog.tsx';
import './FisheryHost.css';
import { FISHERY_EVENT } from './egg-events.ts';

const FisheryGame = lazy(async () => ({ default: (await import('./fishery/FisheryGame.tsx')).FisheryGame }));

/** Lays the game over the window until the player has had enough, or takes a way off the card of a catch. */
export function FisheryHost() {
  const [isOpen, setIsOpen] = useState(false);
  useEffect(() => {
    const open = () => setIsOpen(true);
    window.addEventListener(FISHERY_EVENT, open);
    return () => window.removeEventListener(FISHERY_EVENT, open);
  }, []);
  // Closing unmounts the dialog, so the next event starts with a new game and an unlocked dialog.
  return isOpen && <GameDialog onClose={() => setIsOpen(false)} />;
}

function GameDialog({ onClose }: { onClose: () => void }) {
  // While this is true the dialog's own requests to close are ignored; the game can still call
  // onClose itself.
  const [isLocked, setIsLocked] = useState(false);
  return (
    <Dialog open onOpenChange={() => !isLocked && onClose()}>
      <DialogContent className="vr-fishery-dialog" focusesBox isBusy>
        <DialogTitle className="vr-visually-hidden">Fishery</DialogTitle>
        <Suspense>
          <FisheryGame onClose={onClose} onLockChange={setIsLocked} />
        </Suspense>
      </DialogContent>
    </Dialog>
  );
}
