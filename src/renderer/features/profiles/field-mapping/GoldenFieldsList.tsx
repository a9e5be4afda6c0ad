/*
 * Lists the golden record's fields in order, with a separator among them that marks where the
 * entity label ends. Dragging a grip and pressing an arrow key on it both go through move, which
 * hands the new order to the parent. The order and the hidden fields belong to the parent, while
 * the list keeps just the announcement for screen readers and the place to focus next. Hidden
 * fields have no grip or number, but can still be clicked to show them again.
 */
import { Check, GripVertical } from 'lucide-react';
import { useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { GOLDEN_LABEL_SEPARATOR, normalizeGoldenOrder } from '../../../../shared/external-schema/golden.ts';
import { useVerticalDrag } from '../../../lib/use-vertical-drag.ts';
import './GoldenFieldsList.css';
import { moveKey, sameOrder, toSelection } from './golden-order.ts';
import { dragRow } from './row-drag.ts';

export type GoldenFieldsListProps = {
  /** Field ids, and the separator that ends the entity label. */
  order: readonly string[];
  hidden: ReadonlySet<string>;
  labelOf: (fieldId: string) => string;
  onOrderChange: (order: string[]) => void;
  onToggle: (fieldId: string) => void;
};

/** The order of the golden record's fields, changed by pointer or keys. */
export function GoldenFieldsList({ order, hidden, labelOf, onOrderChange, onToggle }: GoldenFieldsListProps) {
  const { t } = useTranslation();
  const list = useRef<HTMLUListElement>(null);
  const drag = useVerticalDrag();
  // Set by move and used up after the render that follows. It is a ref because setting it must not
  // cause a render itself.
  const focusGripAt = useRef<number>(undefined);
  const [announcement, setAnnouncement] = useState('');
  const separatorAt = order.indexOf(GOLDEN_LABEL_SEPARATOR);

  // The browser takes the focus from what is put elsewhere in the page.
  useLayoutEffect(() => {
    // The effect runs after each render, so without this check it would take the focus on renders
    // that have nothing to do with a move.
    if (focusGripAt.current === undefined) return;
    // The grip is the first button in its row, and a row that was moved has one, since hidden
    // fields can't be moved.
    list.current?.children[focusGripAt.current]?.querySelector('button')?.focus();
    focusGripAt.current = undefined;
  });

  const move = (from: number, to: number) => {
    // The order is normalized after the move, so the key may end up somewhere other than at the
    // index asked for. That is why its place is looked up again below.
    const next = normalizeGoldenOrder(moveKey(order, from, to), hidden);
    // A move that changes nothing leaves the parent, the focus and the announcement alone.
    if (sameOrder(next, order)) return;
    const key = order[from]!;
    const place = next.indexOf(key);
    focusGripAt.current = place;
    onOrderChange(next);
    setAnnouncement(
      key === GOLDEN_LABEL_SEPARATOR
        ? t('profiles.externalForm.goldenSeparatorMoved', { count: toSelection(next, hidden).labelCount })
        : t('profiles.externalForm.goldenMoved', { field: labelOf(key), position: place + 1, total: next.length }),
    );
  };

  // Serves fields and the separator alike, so the label's length is changed the same way as a
  // field's place.
  const grip = (index: number, label: string) => (
    <button
      type="button"
      className="vr-golden-grip"
      aria-label={label}
      onPointerDown={(event) => drag(event, () => dragRow(list.current!, index, (to) => move(index, to)))}
      onKeyDown={(event) => {
        if (event.key !== 'ArrowUp' && event.key !== 'ArrowDown') return;
        // Keeps the arrow key from scrolling the page as well.
        event.preventDefault();
        move(index, event.key === 'ArrowUp' ? index - 1 : index + 1);
      }}
    >
      <GripVertical aria-hidden />
    </button>
  );

  // The separator takes up an index but no number. In the order a, separator, b, field a at index
  // 0 shows 1, and b at index 2 shows 2. The separator's own index is the count of fields in the
  // label, here 1.
  return (
    <>
      <ul ref={list} className="vr-golden-fields">
        {order.map((key, index) =>
          key === GOLDEN_LABEL_SEPARATOR ? (
            <li key={key} className="vr-golden-separator">
              {grip(index, t('profiles.externalForm.goldenMoveSeparator'))}
              <span>
                {index === 0
                  ? t('profiles.externalForm.goldenSeparatorEmpty')
                  : t('profiles.externalForm.goldenSeparator', { count: index })}
              </span>
            </li>
          ) : (
            <li key={key}>
              {!hidden.has(key) && grip(index, t('profiles.externalForm.goldenMoveField', { field: labelOf(key) }))}
              <button
                type="button"
                className="vr-golden-field"
                aria-pressed={!hidden.has(key)}
                onClick={() => onToggle(key)}
              >
                <span className="vr-golden-tick">{!hidden.has(key) && <Check aria-hidden />}</span>
                <span className="vr-cut">{labelOf(key)}</span>
                <small className="vr-cut">{key}</small>
              </button>
              {!hidden.has(key) && <em>{index < separatorAt ? index + 1 : index}</em>}
            </li>
          ),
        )}
      </ul>
      <div className="vr-visually-hidden" role="status" aria-live="polite">
        {announcement}
      </div>
    </>
  );
}
