import { useInCard } from '../in-card.ts';
import './StatTiles.css';

export type StatTile = {
  /** No two tiles of a strip have the same. */
  label: string;
  /** The figure as the user reads it. */
  value: string;
  description: string;
  /** For a count that needs attention. */
  highlighted?: boolean;
};

export type StatTilesProps = {
  tiles: StatTile[];
  /** Only a card has room for a column beside its drawing; on a page the tiles always stand side by side. */
  layout?: 'horizontal' | 'vertical';
};

export function StatTiles({ tiles, layout = 'horizontal' }: StatTilesProps) {
  const inCard = useInCard();
  return (
    <div className="vr-stat-tiles" data-in-card={inCard || undefined} data-layout={inCard ? layout : 'horizontal'}>
      {tiles.map((tile) => (
        <div key={tile.label} className="vr-stat-tile" data-highlighted={tile.highlighted || undefined}>
          <div className="vr-stat-tile-label">{tile.label}</div>
          <div className="vr-stat-tile-value">{tile.value}</div>
          <div className="vr-stat-tile-description">{tile.description}</div>
        </div>
      ))}
    </div>
  );
}
