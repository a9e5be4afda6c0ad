import { ChevronRight, type LucideIcon } from 'lucide-react';
import {
  cloneElement,
  createContext,
  type KeyboardEvent,
  type ReactElement,
  type ReactNode,
  useContext,
  useEffect,
  useRef,
} from 'react';
import { classNames } from '../../lib/class-names.ts';
import { usePlacement } from '../../lib/use-placement.ts';
import { triggerOf, usePopover } from '../../lib/use-popover.ts';
import { useInDialog } from '../ui/in-dialog.ts';
import { focusMenu, moveThroughMenu } from './menu-keys.ts';
import './popup.css';

export type MenuEntry = {
  label: string;
  hint: string;
  icon: LucideIcon;
  /** Without it the row opens its submenu. */
  onSelect?: () => void;
  /** A menu of further rows, or a small form. */
  submenu?: ReactNode;
  disabled?: boolean;
  busy?: boolean;
};

const MenuContext = createContext<{ close: () => void; triggerId?: string }>({ close: () => {} });

/** Closes the whole menu: for content of a submenu that has done its work. */
export function useMenuClose(): () => void {
  return useContext(MenuContext).close;
}

/** The trigger is a button; its `aria-expanded` tells whether its menu is open. */
export function MenuRoot({ trigger, children }: { trigger: ReactElement; children: ReactNode }) {
  const menu = usePopover(focusMenu);
  const isModal = useInDialog();
  usePlacement(menu.panelRef, menu.isOpen, triggerOf);
  return (
    <>
      {cloneElement(trigger, menu.trigger)}
      <div {...menu.panel} className="vr-popup" data-modal={isModal || undefined}>
        {menu.isOpen && <MenuContext value={{ close: menu.close, triggerId: menu.trigger.id }}>{children}</MenuContext>}
      </div>
    </>
  );
}

export function Menu({ items }: { items: MenuEntry[] }) {
  const { triggerId } = useContext(MenuContext);
  return (
    <div role="menu" aria-labelledby={triggerId} tabIndex={-1} className="vr-menu" onKeyDown={moveThroughMenu}>
      {items.map((item, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two rows may share a label
        <MenuRow key={`${index} ${item.label}`} item={item} />
      ))}
    </div>
  );
}

export function MenuRow({ item }: { item: MenuEntry }) {
  const close = useMenuClose();
  const { onSelect } = item;
  if (!onSelect) return <SubmenuRow item={item} />;
  return (
    <button
      type="button"
      role="menuitem"
      disabled={item.disabled}
      className="vr-menu-row"
      onClick={() => {
        close(); // first: it gives the focus back, and a dialog that opens now has to find it there
        onSelect();
      }}
    >
      <RowContent item={item} />
    </button>
  );
}

const SUBMENU_OPEN_MS = 100;
const SUBMENU_CLOSE_MS = 300;

/** Opens by click and key, and for every kind of pointer by resting on it: the way to the panel may leave the row. */
export function SubmenuRow({ item }: { item: MenuEntry }) {
  const { close } = useContext(MenuContext);
  const rowRef = useRef<HTMLButtonElement>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const submenu = usePopover((panel, byKeyboard) => {
    clearTimeout(timer.current);
    if (byKeyboard) focusMenu(panel, true);
    else if (document.activeElement === rowRef.current) focusForm(panel);
  });
  useEffect(() => () => clearTimeout(timer.current), []);

  const open = () => submenu.panelRef.current?.showPopover({ source: rowRef.current! });
  const after = (ms: number, task: () => void) => {
    clearTimeout(timer.current);
    timer.current = setTimeout(task, ms);
  };
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const target = event.target as HTMLElement;
    if (event.key === 'ArrowRight' && target === rowRef.current) open();
    // The browser would close it on Escape too, but leave the focus nowhere.
    else if (isWayBack(event) && submenu.isOpen && target !== rowRef.current) {
      submenu.close();
      rowRef.current?.focus();
    } else return;
    event.preventDefault();
    event.stopPropagation();
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: holds the row and its panel, which are one for the pointer
    <div
      onKeyDown={onKeyDown}
      onPointerEnter={() => {
        clearTimeout(timer.current);
        if (!item.disabled && !submenu.isOpen) after(SUBMENU_OPEN_MS, () => !isTypedInto(rowRef.current) && open());
      }}
      onPointerLeave={() =>
        after(SUBMENU_CLOSE_MS, () => {
          const panel = submenu.panelRef.current;
          if (!panel?.contains(document.activeElement)) submenu.close();
        })
      }
    >
      <button
        {...submenu.trigger}
        ref={rowRef}
        popoverTargetAction="show"
        type="button"
        role="menuitem"
        onClick={() => submenu.isOpen && focusForm(submenu.panelRef.current!)}
        disabled={item.disabled}
        className="vr-menu-row"
      >
        <RowContent item={item} trailing={<ChevronRight aria-hidden className="vr-menu-row-trailing" />} />
      </button>
      <div {...submenu.panel} className="vr-popup vr-submenu">
        {submenu.isOpen && <MenuContext value={{ close, triggerId: submenu.trigger.id }}>{item.submenu}</MenuContext>}
      </div>
    </div>
  );
}

/** Whoever clicks on the row of a form is about to type. */
function focusForm(panel: HTMLElement): void {
  if (!panel.querySelector('[role=menu]')) focusMenu(panel, true);
}

function isWayBack({ key, target }: KeyboardEvent): boolean {
  return key === 'Escape' || (key === 'ArrowLeft' && !isTextBox(target as HTMLElement));
}

function isTextBox(element: Element | null): boolean {
  return element?.matches('input, textarea') ?? false;
}

/** Whether somebody types into another submenu of the same menu, which opening this one would close. */
function isTypedInto(row: HTMLElement | null): boolean {
  const focused = document.activeElement;
  return isTextBox(focused) && (row?.closest('[role=menu]')?.contains(focused) ?? false);
}

export function RowContent({ item, trailing }: { item: MenuEntry; trailing?: ReactNode }) {
  const Icon = item.icon;
  return (
    <>
      <Icon aria-hidden className={classNames(item.busy && 'vr-spin')} />
      <span className="vr-menu-row-text">
        <b>{item.label}</b>
        {item.hint && <span>{item.hint}</span>}
      </span>
      {trailing}
    </>
  );
}
