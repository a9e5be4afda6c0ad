/*
 * Draws the cells of the events table: a category dot, references to people and things, and lists
 * of targets and details. A reference becomes a link only if its member or profile still exists,
 * which the caller tells through `StillThere`. Lists go through `FirstOfMany`, which shows the
 * first entry in the row and puts the full list in a hover card behind a button.
 */
import { Link, type LinkProps } from '@tanstack/react-router';
import { Boxes, Building2, Cpu, type LucideIcon, User } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { gravatarUrl, initialsOf } from '../../../account/avatar-address.ts';
import { HoverCard } from '../../../components/HoverCard.tsx';
import { avatarLook, RemoteAvatar } from '../../../components/RemoteAvatar.tsx';
import { MEMBER_PATH, ORGANIZATION_PROFILE_PATH } from '../paths.ts';
import './EventCells.css';
import { detailText, type EventCategory, type EventDetail, type EventReference, previousText } from './event-rows.ts';

/** What an event can still lead to. */
export interface StillThere {
  /**
   * Ids missing here turn the reference into plain text, so an empty set, as before the members
   * are loaded, means no member links.
   */
  memberIds: ReadonlySet<string>;
  profileIds: ReadonlySet<string>;
}

export function CategoryDot({ category, label }: { category: EventCategory; label: string }) {
  return (
    <HoverCard content={label} width={200}>
      <i role="img" aria-label={label} className="vr-event-dot" data-category={category} />
    </HoverCard>
  );
}

/**
 * Keyed by the type of a reference; a type not listed falls back to the `Cpu` icon.
 */
const ICONS: Record<string, LucideIcon> = { USER: User, INSTANCE: Boxes, ORGANIZATION: Building2 };

interface ReferenceProps {
  reference: EventReference;
  stillThere: StillThere;
}

/**
 * With a picture, a user whose label holds an '@' gets a Gravatar address and other users get
 * none, with initials as the fallback; anything else shows its icon in the avatar. An empty label
 * is shown as a dash.
 */
export function ReferenceCell({ reference, stillThere, withPicture }: ReferenceProps & { withPicture?: boolean }) {
  const { label, type } = reference;
  const Icon = ICONS[type] ?? Cpu;
  const link = linkTo(reference, stillThere);
  return (
    <span className="vr-event-reference">
      {withPicture ? (
        <RemoteAvatar
          src={type === 'USER' && label.includes('@') ? gravatarUrl(label) : null}
          fallback={type === 'USER' ? initialsOf(label) : <Icon />}
          fallbackClassName={avatarLook()}
        />
      ) : (
        <Icon aria-hidden />
      )}
      {link ? (
        <Link {...link} className="vr-cut" title={label}>
          {label}
        </Link>
      ) : (
        <span className="vr-cut" title={label}>
          {label || '—'}
        </span>
      )}
    </span>
  );
}

function linkTo({ id, type }: EventReference, { memberIds, profileIds }: StillThere): LinkProps | undefined {
  // The id is looked up in the set that belongs to the type, so a profile's id is never tried as a
  // member. Other types fall through and return undefined, which means no link.
  if (type === 'USER' && memberIds.has(id)) return { to: MEMBER_PATH, params: { memberId: id } };
  if (type === 'INSTANCE' && profileIds.has(id)) return { to: ORGANIZATION_PROFILE_PATH, params: { instanceId: id } };
}

export function TargetsCell({ targets, stillThere }: { targets: EventReference[]; stillThere: StillThere }) {
  const [first, ...others] = targets;
  // An empty list leaves `first` undefined and gets a dash, so `FirstOfMany` always has something
  // to show.
  if (!first) return '—';
  return (
    <FirstOfMany
      first={<ReferenceCell reference={first} stillThere={stillThere} />}
      others={others.length}
      width={260}
      all={targets.map((target) => (
        <li key={`${target.type} ${target.id}`}>
          <ReferenceCell reference={target} stillThere={stillThere} />
        </li>
      ))}
    />
  );
}

export function DetailsCell({ details }: { details: EventDetail[] }) {
  const { t } = useTranslation();
  const [first, ...others] = details;
  if (!first) return '—';
  // The row has one line of text, also given as its title in case it is cut; the card instead sets
  // out field, value and previous value separately.
  const text = detailText(first, t);
  return (
    <FirstOfMany
      first={
        <span className="vr-cut" title={text}>
          {text}
        </span>
      }
      others={others.length}
      width={360}
      all={details.map((detail) => (
        <li key={JSON.stringify(detail)}>
          {detail.field}: {detail.value} <span className="vr-tone-muted">{previousText(detail, t)}</span>
        </li>
      ))}
    />
  );
}

interface FirstOfManyProps {
  first: ReactNode;
  /**
   * How many entries there are besides the first. With three targets this is 2, while `all` holds
   * all three, since the card repeats the first; at 0 there is no button and no card.
   */
  others: number;
  all: ReactNode;
  width: number;
}

/** A row has room for one: a card lists them all. */
function FirstOfMany({ first, others, all, width }: FirstOfManyProps) {
  const { t } = useTranslation();
  return (
    <span className="vr-event-first">
      {first}
      {others > 0 && (
        <HoverCard interactive width={width} content={<ul className="vr-event-all">{all}</ul>}>
          <button type="button" className="vr-event-more">
            {t('organizations.events.moreTargets', { count: others })}
          </button>
        </HoverCard>
      )}
    </span>
  );
}
