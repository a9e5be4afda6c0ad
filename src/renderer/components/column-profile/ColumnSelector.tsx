/*
 * Draws a button and the menu it opens, in which a table's columns are shown, hidden, added and
 * removed. No column state is kept here: clicks go to the callbacks in the props, and the parent's
 * new props redraw the rows. Where the parent passes an `adder`, a last row opens a second panel
 * with the fields that are left. Both panels mount their contents only while open, and each has a
 * function that places it by measuring its trigger and the window.
 */
import { ChevronRight, Columns3, Plus, X } from 'lucide-react';
import { type ReactNode, useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { fullHeightOf, placePanel, useKeptPlace } from '../../lib/use-placement.ts';
import { triggerOf, usePopover } from '../../lib/use-popover.ts';
import { focusMenu, moveThroughMenu } from '../menu/menu-keys.ts';
import '../menu/popup.css';
import { Badge } from '../ui/Badge.tsx';
import { Button } from '../ui/Button.tsx';
import '../ui/Checkbox.css';
import { AddFieldFlyout, type ColumnChoice, FLYOUT_WIDTH } from './AddFieldFlyout.tsx';
import './ColumnSelector.css';

/** The fields that the user may add to the table as columns. */
export interface ColumnAdder {
  /** Those that aren't columns yet. */
  fields: readonly ColumnChoice[];
  /**
   * Called once the flyout has been told to close.
   */
  onAdd: (key: string) => void;
  /** Whether a column was added, and may go again. */
  isRemovable: (key: string) => boolean;
  onRemove: (key: string) => void;
}

export interface ColumnSelectorProps {
  /** In their order. */
  columns: readonly ColumnChoice[];
  /**
   * Asked several times per render for the same column, so it should be cheap and free of side
   * effects.
   */
  isHidden: (key: string) => boolean;
  onToggle: (key: string) => void;
  onShowAll: () => void;
  onHideAll: () => void;
  /**
   * Feeds the badge and disables "show all" at 0. It isn't compared with `isHidden` here, so the
   * parent has to keep the two in step.
   */
  hiddenCount: number;
  /**
   * Without it the menu has no reset action.
   */
  onResetOrder?: (() => void) | undefined;
  orderCustomized?: boolean | undefined;
  /** Draws another button: `toggle` are the properties that make it open and close the menu. */
  trigger?: ((menu: { open: boolean; toggle: PopoverTrigger; hiddenCount: number }) => ReactNode) | undefined;
  adder?: ColumnAdder | undefined;
}

type PopoverTrigger = ReturnType<typeof usePopover>['trigger'];

const GAP = 8;
const WINDOW_MARGIN = 16;

/** The menu that shows, hides and adds columns. */
export function ColumnSelector(props: ColumnSelectorProps) {
  const { hiddenCount, trigger } = props;
  const { t } = useTranslation();
  const menu = usePopover(focusMenu);
  useKeptPlace(menu.panelRef, menu.isOpen, placeUnderTrigger);
  return (
    <>
      {trigger?.({ open: menu.isOpen, toggle: menu.trigger, hiddenCount }) ?? (
        <Button {...menu.trigger} size="sm" variant="outline" title={t('columnProfile.selector.tooltip')}>
          <Columns3 aria-hidden />
          {t('columnProfile.selector.button')}
          {hiddenCount > 0 && (
            <Badge variant="secondary">{t('columnProfile.selector.hiddenBadge', { count: hiddenCount })}</Badge>
          )}
        </Button>
      )}
      <div {...menu.panel} className="vr-popup vr-columns">
        {menu.isOpen && <ColumnMenu {...props} labelledBy={menu.trigger.id} />}
      </div>
    </>
  );
}

/** Below the button, and over it only where the window ends there. */
function placeUnderTrigger(panel: HTMLElement): void {
  const anchor = triggerOf(panel)?.getBoundingClientRect();
  if (!anchor) return;
  const { innerWidth, innerHeight } = window;
  // The lowest top edge that still leaves room for the panel, or for `LEAST_HEIGHT` of a taller
  // one. In a window 800 px high, a panel of 500 px gets 800 - 16 - 240 = 544. Under a button that
  // ends at 700, the top is then 544 rather than 708, and the height is limited to 240.
  const lowest = innerHeight - WINDOW_MARGIN - Math.min(fullHeightOf(panel), LEAST_HEIGHT);
  const top = Math.min(anchor.bottom + GAP, lowest);
  // Measured from the window's right edge, so the panel lines up with the button's right side. The
  // second value keeps its left side in the window: with a width of 1000, a button ending at 200
  // and a panel of 300, `right` is 684 instead of 800, and the panel begins at 16.
  const right = Math.min(innerWidth - anchor.right, innerWidth - WINDOW_MARGIN - panel.offsetWidth);
  placePanel(panel, { top, right, maxHeight: innerHeight - top - WINDOW_MARGIN });
}

function ColumnMenu(props: ColumnSelectorProps & { labelledBy: string }) {
  const { columns, isHidden, onToggle, hiddenCount, onResetOrder, adder, labelledBy } = props;
  const { t } = useTranslation();
  // `text` serves as React key and as the end of the translation key. "Hide all" is disabled when
  // each column is hidden already, which also holds for an empty list.
  const actions = [
    { text: 'showAll', onClick: props.onShowAll, disabled: hiddenCount === 0 },
    { text: 'hideAll', onClick: props.onHideAll, disabled: columns.every(({ key }) => isHidden(key)) },
    ...(onResetOrder ? [{ text: 'resetOrder', onClick: onResetOrder, disabled: !props.orderCustomized }] : []),
  ];
  return (
    <>
      <header>
        <p className="vr-overline">{t('columnProfile.selector.sectionTitle')}</p>
        {actions.map(({ text, ...action }) => (
          <button key={text} type="button" {...action}>
            {t(`columnProfile.selector.${text}`)}
          </button>
        ))}
      </header>
      <div role="menu" aria-labelledby={labelledBy} tabIndex={-1} className="vr-menu" onKeyDown={moveThroughMenu}>
        {columns.map(({ key, label }) => (
          <div key={key} role="none" className="vr-columns-row">
            <button
              type="button"
              role="menuitemcheckbox"
              aria-checked={!isHidden(key)}
              className="vr-menu-row"
              title={t(`columnProfile.selector.${isHidden(key) ? 'show' : 'hide'}`, { label })}
              onClick={() => onToggle(key)}
            >
              <span className="vr-checkbox" aria-hidden />
              <span className="vr-cut">{label}</span>
            </button>
            {adder?.isRemovable(key) && (
              <button
                type="button"
                role="menuitem"
                aria-label={t('columnProfile.selector.remove', { label })}
                title={t('columnProfile.selector.remove', { label })}
                onClick={() => adder.onRemove(key)}
              >
                <X aria-hidden />
              </button>
            )}
          </div>
        ))}
        {adder && <AddFieldRow adder={adder} />}
      </div>
    </>
  );
}

/**
 * The last row of the menu, together with the flyout that it opens. With no field left the row
 * stays in place, but disabled.
 */
function AddFieldRow({ adder: { fields, onAdd } }: { adder: ColumnAdder }) {
  const { t } = useTranslation();
  // Takes the first match in the panel: the filter box where there is one, otherwise the first
  // field.
  const flyout = usePopover((panel) => panel.querySelector<HTMLElement>('input, button')?.focus());
  const isLeft = fields.length > 0;
  useKeptPlace(flyout.panelRef, flyout.isOpen, placeBesideRow);
  const { close: closeFlyout } = flyout;
  // Closes the flyout when its last field goes while it is open. The effect depends on the
  // function alone, not on the whole `flyout` object, which may be a new one on each render.
  useEffect(() => {
    if (!isLeft) closeFlyout();
  }, [isLeft, closeFlyout]);
  // The browser gives the focus back only when the last of all panels closes.
  const focusRow = () => triggerOf(flyout.panelRef.current!)?.focus();
  const close = () => {
    // Moves the focus first, as closing the panel hides the element that has it.
    focusRow();
    closeFlyout();
  };
  return (
    <>
      <button
        {...flyout.trigger}
        type="button"
        role="menuitem"
        className="vr-menu-row vr-columns-add"
        disabled={!isLeft}
        title={isLeft ? undefined : t('columnProfile.selector.noFieldsLeft')}
        onKeyDown={(event) => {
          if (event.key !== 'ArrowRight') return;
          event.preventDefault();
          // `source` names the row as what opened the flyout, as a click on it would.
          flyout.panelRef.current?.showPopover({ source: event.currentTarget });
        }}
      >
        <Plus aria-hidden />
        <span className="vr-cut">{t('columnProfile.selector.addField')}</span>
        <ChevronRight aria-hidden className="vr-menu-row-trailing" />
      </button>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the browser closes it on Escape; this only moves the focus */}
      <div
        {...flyout.panel}
        className="vr-popup vr-add-field"
        style={{ width: FLYOUT_WIDTH }}
        onKeyDown={(event) => {
          // An Escape that something inside the flyout has already handled leaves the focus where
          // it is.
          if (event.key === 'Escape' && !event.defaultPrevented) focusRow();
        }}
      >
        {flyout.isOpen && (
          <AddFieldFlyout
            fields={fields}
            onClose={close}
            onPick={(key) => {
              // Before the field is added, because the row is disabled once none is left, and a
              // disabled button can't take the focus.
              close();
              onAdd(key);
            }}
          />
        )}
      </div>
    </>
  );
}

const FLYOUT_GAP = 6;
const FLYOUT_RAISE = 6;
/**
 * The least distance to the window's left, right and top edges; the height limit uses
 * `WINDOW_MARGIN` at the bottom.
 */
const FLYOUT_MARGIN = 8;
/** So much of a panel is in the window, however low its button stands. */
const LEAST_HEIGHT = 240;

/**
 * Puts the flyout to the right of its row, or to the left when the right side lacks room.
 */
function placeBesideRow(panel: HTMLElement): void {
  const row = triggerOf(panel)?.getBoundingClientRect();
  if (!row) return;
  const { innerWidth, innerHeight } = window;
  const right = row.right + FLYOUT_GAP;
  // In a window 1200 px wide, a row that ends at 1000 would need 1006 + 260 = 1266, more than
  // 1192. The flyout then goes to the left: at 434 for a row that begins at 700, and at the margin
  // of 8 for one that begins at 100.
  const fitsRight = right + FLYOUT_WIDTH <= innerWidth - FLYOUT_MARGIN;
  const left = fitsRight ? right : Math.max(row.left - FLYOUT_GAP - FLYOUT_WIDTH, FLYOUT_MARGIN);
  // Slightly above the row's top, but moved up near the window's end: a row at 700 in a height of
  // 800 gives 560 instead of 694. The outer `Math.max` comes last, so in a very low window the top
  // edge stays visible.
  const top = Math.max(Math.min(row.top - FLYOUT_RAISE, innerHeight - LEAST_HEIGHT), FLYOUT_MARGIN);
  placePanel(panel, { top, left, maxHeight: innerHeight - top - WINDOW_MARGIN });
}
