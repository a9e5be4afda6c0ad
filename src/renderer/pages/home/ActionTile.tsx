/*
 * A button with an icon, a title and an optional line of text. One string, `disabledReason`, both
 * switches it off and takes the place of the arrow at its end.
 */
import { ArrowRight, type LucideIcon } from 'lucide-react';
import { Badge } from '../../components/ui/Badge.tsx';
import './ActionTile.css';

export interface ActionTileProps {
  icon: LucideIcon;
  title: string;
  description?: string;
  onClick: () => void;
  /** It can't be used, and this is why. */
  disabledReason?: string;
  tooltip?: string;
}

/**
 * An empty `disabledReason` counts as none, since it is tested for truth: the tile stays clickable
 * and keeps its arrow.
 */
export function ActionTile({ icon: Icon, title, description, onClick, disabledReason, tooltip }: ActionTileProps) {
  return (
    <button type="button" className="vr-action-tile" disabled={!!disabledReason} title={tooltip} onClick={onClick}>
      <span className="vr-action-tile-icon">
        <Icon aria-hidden />
      </span>
      <span className="vr-action-tile-text">
        <b className="vr-cut">{title}</b>
        {description && (
          <span className="vr-cut" title={description}>
            {description}
          </span>
        )}
      </span>
      {disabledReason ? <Badge variant="secondary">{disabledReason}</Badge> : <ArrowRight aria-hidden />}
    </button>
  );
}
