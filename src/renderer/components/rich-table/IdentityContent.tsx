/*
 * Draws the identity of a row: a lead, the name with its badges, and up to two lines below. The
 * lead's kind decides where it goes: an avatar stands beside the lines and a dot before the name.
 * A rail is only marked on the box here, as its colour is drawn by the table row.
 */
import { Link } from '@tanstack/react-router';
import type { CSSProperties } from 'react';
import { classNames } from '../../lib/class-names.ts';
import { EntityLabel } from '../EntityLabel.tsx';
import { avatarLook, RemoteAvatar } from '../RemoteAvatar.tsx';
import '../status.css';
import { Badge } from '../ui/Badge.tsx';
import '../ui/Spinner.css';
import type { RowBadge, RowIdentity } from './column.ts';
import './IdentityContent.css';
import { TONE_COLOR } from './row-tone.ts';

/** Who or what a row is. Its name never wraps, so that all rows stay equally high. */
export function IdentityContent({ identity }: { identity: RowIdentity }) {
  // The tooltip of the second line falls back to its own text. Badges are keyed by label, so no
  // two of one identity may share it.
  const { name, isEntity, link, secondary, secondaryTitle = secondary, note, badges = [], lead } = identity;
  // A link goes before `isEntity`: a linked name is shown as plain text within the link.
  return (
    <div className="vr-identity" data-lead={lead?.kind}>
      {lead?.kind === 'avatar' && (
        <RemoteAvatar src={lead.src ?? null} fallback={lead.fallback} fallbackClassName={avatarLook(lead.look)} />
      )}
      <div className="vr-identity-lines">
        <div className="vr-identity-name">
          {lead?.kind === 'dot' && (
            <i
              className={classNames('vr-dot', lead.pulse && 'vr-pulse-ok')}
              title={lead.title}
              style={{ '--vr-tone': TONE_COLOR[lead.tone] } as CSSProperties}
            />
          )}
          <b className="vr-cut" title={name}>
            {link ? <Link {...link}>{name}</Link> : isEntity ? <EntityLabel label={name} /> : name}
          </b>
          {badges.map((badge) => (
            <IdentityBadge key={badge.label} badge={badge} />
          ))}
        </div>
        {secondary && (
          <div className="vr-identity-secondary vr-cut" title={secondaryTitle}>
            {secondary}
          </div>
        )}
        {note && (
          <div className="vr-identity-note vr-cut" title={note}>
            {note}
          </div>
        )}
      </div>
    </div>
  );
}

function IdentityBadge({ badge }: { badge: RowBadge }) {
  // `spin` and `iconOnly` matter only together with an icon; `iconOnly` without one would leave an
  // empty badge.
  const { label, variant = 'outline', icon: Icon, iconOnly, title, spin } = badge;
  const icon = Icon && <Icon aria-hidden className={spin ? 'vr-spin' : undefined} />;
  if (!iconOnly) {
    return (
      <Badge variant={variant} title={title}>
        {icon}
        {label}
      </Badge>
    );
  }
  // Without visible text the label has to name the image for screen readers, and it serves as the
  // tooltip unless there is a title.
  return (
    <Badge variant={variant} role="img" aria-label={label} title={title ?? label}>
      {icon}
    </Badge>
  );
}
