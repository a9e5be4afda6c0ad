/*
 * Runs the game on a canvas and lays real buttons over those that the scene draws. Each frame
 * advances the mutable game object by the ticks that have passed, feeds it the player's input and
 * redraws the scene. React state holds only what the markup needs, such as the phase, which is
 * copied when the game enters a new one. A catch spends the egg, locks the surrounding dialog and
 * replaces the close button with the buttons of the card.
 */
import { useNavigate } from '@tanstack/react-router';
import { type ComponentProps, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useAuth } from '../../../account/AuthProvider.tsx';
import { useLatestCallback } from '../../../lib/use-latest-callback.ts';
import { useWorkspaceOperations } from '../../workspace/ExplorationWorkspaceProvider.tsx';
import { canPlayAgain, spendEgg } from '../egg-state.ts';
import { type Catch, INVENTED, pickCatch } from './catch.ts';
import './FisheryGame.css';
import { createGame, stepGame, tickCounter } from './game.ts';
import { type Box, CLOSE_BUTTON, HEIGHT, WIDTH } from './layout.ts';
import { type ButtonName, catchButtons, drawScene } from './scene.ts';
import { useCatchSource } from './use-catch-source.ts';
import { useFrames } from './use-frames.ts';
import { usePlayerInput } from './use-player-input.ts';

const MAX_SCALE = 4;
/** Left free on each side of the game. */
const MARGIN_PX = 24;

/** How much larger than drawn the scene is shown: whole pixels only. */
export function fitScale(): number {
  // The tighter of the two directions decides. Room for 2.7 times the scene gives 2, room for 0.6
  // still gives 1, and anything from 4 upwards gives 4.
  const room = Math.min((innerWidth - 2 * MARGIN_PX) / WIDTH, (innerHeight - 2 * MARGIN_PX) / HEIGHT);
  return Math.min(MAX_SCALE, Math.max(1, Math.floor(room)));
}

interface FisheryGameProps {
  onClose: () => void;
  /** True while a catch is on its card: the ways out are on it too. */
  onLockChange: (isLocked: boolean) => void;
}

/** Cast, wait for a bite, strike, and reel in one of the connected data's entities. */
export function FisheryGame({ onClose, onLockChange }: FisheryGameProps) {
  const { t } = useTranslation();
  const [scale] = useState(fitScale);
  // stepGame changes this object in place, which React doesn't notice; the setter serves only to
  // put a new game in its place.
  const [game, setGame] = useState(createGame);
  const [phase, setPhase] = useState(game.phase);
  const [lit, setLit] = useState<ButtonName | null>(null);
  const again = canPlayAgain(useAuth().account);
  const openEntity = useOpenCatch();
  const { input, press } = usePlayerInput(game);
  const pick = usePick();

  const canvas = useRef<HTMLCanvasElement>(null);
  const [ticksPassed] = useState(tickCounter);
  useFrames(
    canvas,
    useLatestCallback((ctx, background, nowMs) => {
      // A frame may cover several ticks or none, so the game's speed doesn't depend on the frame
      // rate.
      for (let ticks = ticksPassed(nowMs); ticks > 0; ticks--) {
        const entered = stepGame(game, input, { rng: Math.random, pick });
        // A press counts for one tick only. In a frame without a tick it is kept for the next.
        input.pressed = false;
        if (entered) setPhase(entered);
        if (entered === 'caught') {
          spendEgg();
          onLockChange(true);
        }
      }
      drawScene(ctx, background, game, nowMs, lit, again);
    }),
  );

  const caught = phase === 'caught' ? game.catch : null;
  const area = useRef<HTMLDivElement>(null);
  // The game takes the focus on mount and again after a card is gone; while a card is shown, its
  // first button takes it instead.
  useEffect(() => {
    if (!caught) area.current?.focus();
  }, [caught]);

  const playAgain = () => {
    const next = createGame();
    setGame(next);
    setPhase(next.phase);
    // The card's buttons vanish without reporting that the pointer or the focus has left, so the
    // light is put out here.
    setLit(null);
    onLockChange(false);
  };
  const actions = {
    open: () => {
      // A catch without an id has no entity to open, and the button then only closes the game.
      if (caught?.id) openEntity(caught.id);
      onClose();
    },
    back: again ? playAgain : onClose,
  };
  const shared = { scale, onLight: setLit };

  return (
    // Tab leads from the close button back to the game
    <div ref={area} className="vr-fishery" data-fishery-phase={phase} tabIndex={caught ? -1 : 0}>
      <canvas
        ref={canvas}
        width={WIDTH}
        height={HEIGHT}
        style={{ width: WIDTH * scale, height: HEIGHT * scale }}
        onPointerDown={(event) => {
          // Only the main button of the primary pointer plays, and nothing on the canvas does once
          // a catch is on its card.
          if (event.button === 0 && event.isPrimary && !caught) press();
        }}
      />
      {caught ? (
        catchButtons(caught, again).map(({ name, box, label }, i) => (
          <SceneButton
            key={name}
            {...shared}
            name={name}
            box={box}
            aria-label={label}
            takesFocus={i === 0}
            onClick={actions[name]}
          />
        ))
      ) : (
        <SceneButton {...shared} name="close" box={CLOSE_BUTTON} aria-label={t('ui.dialog.close')} onClick={onClose} />
      )}
    </div>
  );
}

interface SceneButtonProps extends ComponentProps<'button'> {
  name: ButtonName;
  box: Box;
  scale: number;
  takesFocus?: boolean;
  onLight: (name: ButtonName | null) => void;
}

/** Lies over a button that the scene draws, which lights up with it. */
function SceneButton({ name, box, scale, takesFocus = false, onLight, ...button }: SceneButtonProps) {
  const ref = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (takesFocus) ref.current?.focus();
  }, [takesFocus]);
  // Pointer and keyboard focus light the button alike; the name goes up to the game, which passes
  // it to drawScene.
  const light = () => onLight(name);
  const putOut = () => onLight(null);
  return (
    <button
      ref={ref}
      type="button"
      style={{
        left: box.x * scale,
        top: box.y * scale,
        width: box.width * scale,
        height: box.height * scale,
      }}
      onPointerEnter={light}
      onPointerLeave={putOut}
      onFocus={light}
      onBlur={putOut}
      {...button}
    />
  );
}

/** What bites: its name is looked up while the player reels it in. */
function usePick(): () => Catch {
  const { pool, label } = useCatchSource();
  return () => {
    // Invented catches stand in as long as there is no pool.
    const picked = pickCatch(pool ?? INVENTED, Math.random);
    const { id } = picked;
    if (id !== null) {
      label(id)
        .catch(() => null)
        .then((found) => {
          // Changes the object that was already returned, so its holder finds the name there
          // later. If the lookup fails or finds nothing, the id serves as the name.
          picked.label = found ?? id;
        });
    }
    return picked;
  };
}

function useOpenCatch(): (entityId: string) => void {
  const navigate = useNavigate();
  const { openEntity } = useWorkspaceOperations();
  return (entityId) => {
    openEntity(entityId);
    void navigate({ to: '/exploration', search: { id: entityId, recordId: undefined } });
  };
}
