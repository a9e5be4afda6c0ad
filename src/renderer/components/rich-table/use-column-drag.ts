/*
 * Turns pointer drags and key presses on head cells into moves of a column among the visible ones.
 * Each key gets one lasting set of handlers, which reach the newest closures through a ref, so a
 * drag that began some renders ago still ends with current data. A move goes to `onMove`, is then
 * announced, and after the next render the focus returns to the moved head cell. The map of cells,
 * filled by their refs, serves both the drag and this focus.
 */
import { type KeyboardEvent, type PointerEvent, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { canStartDrag, followColumnDrag } from './column-drag.ts';
import type { ColumnDrag, HeadCellDrag } from './column-layout.ts';

export interface ColumnDragOptions {
  /** The visible columns in their order. */
  keys: readonly string[];
  onMove: (key: string, toIndex: number) => void;
  labelOf: (key: string) => string;
  disabled?: boolean;
}

/** Moves columns by dragging their head cells, or by Ctrl (Cmd) and the arrow keys from within one. */
export function useColumnDrag({ keys, onMove, labelOf, disabled = false }: ColumnDragOptions): ColumnDrag {
  const { t } = useTranslation();
  const [announcement, setAnnouncement] = useState('');
  const [cells] = useState(() => new Map<string, HTMLElement>());
  // Set only while a drag runs, so it both blocks a second drag and lets unmounting end the first.
  const stopDrag = useRef<() => void>(undefined);
  const movedKey = useRef<string>(undefined);

  const move = (key: string, toIndex: number) => {
    const from = keys.indexOf(key);
    // Refuses places outside the list: with three columns, right from the last gives 3 and left
    // from the first gives -1, and neither index holds a key.
    if (from === -1 || from === toIndex || keys[toIndex] === undefined) return;
    movedKey.current = key;
    onMove(key, toIndex);
    const position = toIndex + 1;
    setAnnouncement(t('columnProfile.reorder.moved', { label: labelOf(key), position, total: keys.length }));
  };
  const press = (key: string, event: PointerEvent<HTMLElement>) => {
    const from = keys.indexOf(key);
    if (disabled || stopDrag.current || from === -1 || keys.length < 2 || !canStartDrag(event)) return;
    const headCells = keys.map((each) => cells.get(each));
    stopDrag.current = followColumnDrag(event, headCells, from, (droppedAt) => {
      // Cleared whether or not a column was dropped, or the next press would be refused.
      stopDrag.current = undefined;
      if (droppedAt !== undefined) latest.current.move(key, droppedAt);
    });
  };
  const pressKey = (key: string, event: KeyboardEvent<HTMLElement>) => {
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    if (disabled || step === undefined || !(event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    event.stopPropagation();
    move(key, keys.indexOf(key) + step);
  };

  // The head cells keep their handlers, which ask for what holds when they are called.
  const latest = useRef({ move, press, pressKey });
  useLayoutEffect(() => {
    latest.current = { move, press, pressKey };
  });
  useEffect(() => () => stopDrag.current?.(), []);
  // Runs after each render but acts only after a move. The key is cleared at once, so that later
  // renders don't pull the focus back.
  useEffect(() => {
    const cell = movedKey.current === undefined ? undefined : cells.get(movedKey.current);
    movedKey.current = undefined;
    (cell?.querySelector<HTMLElement>('button:enabled, select:enabled, [tabindex="0"]') ?? cell)?.focus();
  });

  // Made once per key: a new `ref` function would have React detach and attach the cell again with
  // each render.
  const [propsOf] = useState(() => {
    const made = new Map<string, HeadCellDrag>();
    return (key: string): HeadCellDrag => {
      const props = made.get(key) ?? {
        ref: (cell: HTMLElement | null) => {
          if (cell) cells.set(key, cell);
          else cells.delete(key);
        },
        onPointerDown: (event: PointerEvent<HTMLElement>) => latest.current.press(key, event),
        onKeyDown: (event: KeyboardEvent<HTMLElement>) => latest.current.pressKey(key, event),
        'data-col-key': key,
      };
      made.set(key, props);
      return props;
    };
  });
  return useMemo(
    () => ({
      thProps: (key, { focusable = false } = {}) => (focusable ? { ...propsOf(key), tabIndex: 0 } : propsOf(key)),
      announcement,
    }),
    [propsOf, announcement],
  );
}
