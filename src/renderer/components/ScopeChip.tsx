/*
 * Draws a link that tells what is in scope and leads to where that is changed. The name decides
 * between two bodies: with one, the logo, icon and detail are drawn around it; without one, or
 * with an empty one, only the hint is, and the other three are ignored.
 */
import { Link, type LinkProps } from '@tanstack/react-router';
import { ChevronDown, type LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import './ScopeChip.css';
import { statusMeta } from './status-meta.ts';

export type ScopeChipProps = {
  /** The small heading: what kind of thing is in scope. */
  label: string;
  /** Where another one is chosen. */
  to: LinkProps['to'];
  title?: string;
  /** Without it the chip is empty and shows the hint. */
  name?: string;
  /**
   * Required even when there is a name, since it is all that an empty chip has to say.
   */
  hint: string;
  logo?: ReactNode;
  /**
   * The icon itself is hidden from screen readers, so the label speaks for it and is its tooltip
   * too.
   */
  nameIcon?: { icon: LucideIcon; label: string };
  /**
   * The status only adds a dot before the value; without it the value stands alone.
   */
  detail?: { value: string; status?: string; title?: string };
};

export function ScopeChip({ label, to, title, name, hint, logo, nameIcon: NameIcon, detail }: ScopeChipProps) {
  return (
    <Link to={to} title={title} className="vr-scope-chip" data-empty={name ? undefined : true}>
      <span className="vr-scope-chip-label">
        {label}
        <ChevronDown aria-hidden />
      </span>
      {name ? (
        <span className="vr-scope-chip-body">
          {logo}
          <span className="vr-scope-chip-text">
            <span className="vr-scope-chip-name">
              <b>{name}</b>
              {NameIcon && (
                <span role="img" aria-label={NameIcon.label} title={NameIcon.label}>
                  <NameIcon.icon aria-hidden />
                </span>
              )}
            </span>
            {detail && (
              <span className="vr-scope-chip-detail" title={detail.title}>
                {detail.status && <i className={statusMeta(detail.status).dotClass} />}
                <span>{detail.value}</span>
              </span>
            )}
          </span>
        </span>
      ) : (
        <span className="vr-scope-chip-hint">{hint}</span>
      )}
    </Link>
  );
}
