/*
 * Draws the head of a page from one plain description: avatar, overline, title with badges,
 * description, a line of facts and an action. The action is a union told apart by `kind`; the slot
 * drops pagers and hands the rest to a switch that picks the matching view. Both menu kinds go
 * through `MenuRoot`, which draws their content only while the menu is open. The meta value and
 * the action slot are exported for use without the whole header.
 */
import { ChevronDown, EllipsisVertical, Plus } from 'lucide-react';
import { classNames } from '../../lib/class-names.ts';
import { EntityLabel } from '../EntityLabel.tsx';
import { MenuRoot } from '../menu/Menu.tsx';
import { RemoteAvatar } from '../RemoteAvatar.tsx';
import { Badge, type BadgeVariant } from '../ui/Badge.tsx';
import { Button } from '../ui/Button.tsx';
import { ActionButtonView, DefaultActionView, SwitchActionView } from './ActionViews.tsx';
import { CopyValue, MONO_VALUE } from './CopyValue.tsx';
import type { HeaderAction } from './header-action.ts';
import './PageHeader.css';

/**
 * `value` is also the React key of its list item, so the facts of one header have to differ from
 * each other. `copy` makes the value a button.
 */
export type PageHeaderMeta = { value: string; mono?: boolean; copy?: boolean };

export type PageHeaderSpec = {
  /** The area that the page belongs to. */
  overline: string;
  /**
   * Plain text unless `isEntity` is set; then `EntityLabel` draws it inside the same heading.
   */
  title: string;
  /** The title is the label of an entity. */
  isEntity?: boolean;
  /** Their labels differ from each other. */
  badges?: { label: string; variant?: BadgeVariant }[];
  /**
   * `highlight` chooses only the look of the fallback, brand or neutral; `initials` are what the
   * fallback shows.
   */
  avatar?: { src: string | null; initials: string; highlight: boolean };
  description?: string;
  /** Facts on one line. */
  meta?: PageHeaderMeta[];
  /**
   * An action of kind `pager` is accepted by the type but draws nothing here.
   */
  action?: HeaderAction;
};

/**
 * Optional parts leave no empty element behind: an empty `meta` list, for example, draws no `ul`.
 */
export function PageHeader({ overline, title, isEntity, badges, avatar, description, meta, action }: PageHeaderSpec) {
  return (
    <header className="vr-page-header">
      {avatar && (
        <RemoteAvatar
          src={avatar.src}
          fallback={avatar.initials}
          className="vr-page-header-avatar"
          fallbackClassName={avatar.highlight ? 'vr-avatar-brand' : 'vr-avatar-neutral'}
        />
      )}
      <div className="vr-page-header-text">
        <p className="vr-overline">{overline}</p>
        <div className="vr-page-header-title">
          <h1>{isEntity ? <EntityLabel label={title} /> : title}</h1>
          {badges?.map(({ label, variant = 'outline' }) => (
            <Badge key={label} variant={variant}>
              {label}
            </Badge>
          ))}
        </div>
        {description && <p className="vr-page-header-lead">{description}</p>}
        {meta && meta.length > 0 && (
          <ul className="vr-page-header-meta">
            {meta.map((item) => (
              <li key={item.value}>
                <PageHeaderMetaValue item={item} />
              </li>
            ))}
          </ul>
        )}
      </div>
      {action && <PageHeaderActionSlot action={action} />}
    </header>
  );
}

export function PageHeaderMetaValue({ item: { value, mono = false, copy } }: { item: PageHeaderMeta }) {
  if (copy) return <CopyValue value={value} mono={mono} />;
  return <span className={classNames(mono && MONO_VALUE)}>{value}</span>;
}

/** The action alone, for a screen that writes its own header. A pager is for cards. */
export function PageHeaderActionSlot({ action }: { action: HeaderAction }) {
  // Returning here also narrows the type, which is what lets the switch below leave out the pager.
  // No wrapper is drawn for it.
  if (action.kind === 'pager') return null;
  return (
    <div className="vr-page-header-action">
      <HeaderActionView action={action} />
    </div>
  );
}

/**
 * The switch has no default branch, so a new kind of action needs its own case here.
 */
function HeaderActionView({ action }: { action: Exclude<HeaderAction, { kind: 'pager' }> }) {
  switch (action.kind) {
    case 'create': {
      // The primary button comes first in the list but is drawn last, at the end of the row. Only
      // it falls back to a plus when it brings no icon.
      const [primary, secondary] = action.buttons;
      return (
        <>
          {secondary && <ActionButtonView button={secondary} variant="secondary" />}
          <ActionButtonView button={primary} variant="default" fallbackIcon={Plus} />
        </>
      );
    }
    case 'default':
      return <DefaultActionView action={action} />;
    case 'switch':
      return <SwitchActionView action={action} />;
    // The trigger is passed as an element because `MenuRoot` clones it to add the popover's props,
    // so it has to be one that hands them on to a real button.
    case 'dropdown':
      return (
        <MenuRoot
          trigger={
            <Button variant="outline" size="sm">
              {action.icon && <action.icon aria-hidden />}
              {action.label}
              <ChevronDown aria-hidden />
            </Button>
          }
        >
          {action.menu}
        </MenuRoot>
      );
    // This trigger shows only an icon, so the label goes into `aria-label` for screen readers and
    // `title` for the pointer. The info text stays visible beside it.
    case 'menu':
      return (
        <>
          <span className="vr-page-header-info">{action.info}</span>
          <MenuRoot
            trigger={
              <Button
                variant="outline"
                size="sm"
                className="vr-button-square"
                aria-label={action.label}
                title={action.label}
              >
                <EllipsisVertical aria-hidden />
              </Button>
            }
          >
            {action.menu}
          </MenuRoot>
        </>
      );
  }
}
