/*
 * Draws one sidebar entry: a link when it has a target and is enabled, a button otherwise.
 */
import { Link } from '@tanstack/react-router';
import type { SidebarEntry } from './sidebar-entry.ts';

export function EntryRow({ entry, numberKey }: { entry: SidebarEntry; numberKey: string | undefined }) {
  const { icon: Icon, label, active, disabled, disabledHint, to, onSelect } = entry;
  const content = (
    <>
      <Icon aria-hidden />
      <span>{label}</span>
      {numberKey && <kbd aria-hidden>{numberKey}</kbd>}
    </>
  );
  // A disabled entry isn't announced as the current page, even when its path is open.
  const isLit = active && !disabled;
  const shared = {
    className: 'vr-sidebar-entry',
    'aria-current': isLit ? ('page' as const) : undefined,
    'aria-keyshortcuts': numberKey,
  };
  // A link has no disabled state, so a disabled entry with a target becomes a button too, and its
  // title gives the reason.
  if (to !== undefined && !disabled) {
    return (
      // The entry itself says where the user is; the router would light "/" on every path.
      <Link to={to} activeProps={{}} activeOptions={{ exact: true }} {...shared}>
        {content}
      </Link>
    );
  }
  return (
    <button
      type="button"
      disabled={disabled}
      title={disabled ? disabledHint : undefined}
      onClick={onSelect}
      {...shared}
    >
      {content}
    </button>
  );
}
