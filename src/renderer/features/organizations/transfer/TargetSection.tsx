/*
 * Draws one titled group of owners as radio rows of a menu, and the avatar that these rows share
 * with the picker's button. Rows come in portions: useDrawnRows tells how many to draw, and
 * reaching the section's end asks for more while some remain. A refused target stays visible but
 * disabled, with the reason both as its tooltip and as text in the row.
 */
import { Building2, Check } from 'lucide-react';
import { useRef } from 'react';
import { gravatarUrl, initialsOf, logoUrl } from '../../../account/avatar-address.ts';
import '../../../components/menu/ChoiceMenu.css';
import '../../../components/menu/popup.css';
import { avatarLook, RemoteAvatar } from '../../../components/RemoteAvatar.tsx';
import { useDrawnRows, useEndReached } from '../../../components/rich-table/use-drawn-rows.ts';
import './TargetSection.css';
import type { TransferTarget } from './transfer-targets.ts';

const ROWS_AT_ONCE = 50;

export interface TargetSectionProps {
  title: string;
  targets: readonly TransferTarget[];
  selectedId: string | undefined;
  onSelect: (target: TransferTarget) => void;
  /** Why a target can't be chosen. */
  refusal?: ((target: TransferTarget) => string | undefined) | undefined;
}

/** Organizations have thousands of members: further ones are drawn as the list is scrolled. */
export function TargetSection({ title, targets, selectedId, onSelect, refusal }: TargetSectionProps) {
  const section = useRef<HTMLElement>(null);
  const { drawn, remaining, drawMore } = useDrawnRows(targets.length, ROWS_AT_ONCE, [targets]);
  useEndReached(section, remaining > 0, () => drawMore());
  // Has to stay below the hooks: a filter can empty the list and fill it again, and React needs
  // the same hooks in each render.
  if (targets.length === 0) return null;
  return (
    <section ref={section} aria-label={title} className="vr-target-section">
      <p className="vr-overline vr-choice-head">{title}</p>
      {targets.slice(0, drawn).map((target) => {
        // Without a refusal function there is no reason, and the row stays enabled.
        const reason = refusal?.(target);
        return (
          <button
            key={target.id}
            type="button"
            role="menuitemradio"
            aria-checked={target.id === selectedId}
            disabled={reason !== undefined}
            title={reason}
            className="vr-menu-row vr-choice-row"
            onClick={() => onSelect(target)}
          >
            <TargetAvatar target={target} />
            <span className="vr-menu-row-text">
              <b>{target.label}</b>
              {target.hint && <span>{target.hint}</span>}
              {reason && <span>{reason}</span>}
            </span>
            <Check aria-hidden />
          </button>
        );
      })}
    </section>
  );
}

export function TargetAvatar({ target: { kind, label, hint, domains } }: { target: TransferTarget }) {
  const isOrganization = kind === 'organization';
  return (
    <RemoteAvatar
      src={isOrganization ? logoUrl(domains[0]) : gravatarUrl(hint ?? label)}
      fallback={isOrganization ? <Building2 /> : initialsOf(label)}
      fallbackClassName={avatarLook()}
    />
  );
}
