/*
 * Renders each region as a toggle button with its count and the letters of the diagram's slots,
 * where those the region holds carry data-in. The others get undefined instead of false, because
 * React would write false out as an attribute value and the attribute would still be present. The
 * selection stays with the parent, which is told the clicked key.
 */
import { useTranslation } from 'react-i18next';
import { useFormatters } from '../../../../providers/LocaleProvider.tsx';
import { regionLabel } from './region-label.ts';
import type { VennProps } from './VennChart.tsx';
import './VennLegend.css';

/** The regions of a Venn diagram as a list. */
export function VennLegend({ model, selectedRegion, onRegionClick }: VennProps) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  return (
    <ul className="vr-venn-legend">
      {model.regions.map(({ key, letters, count }) => (
        <li key={key}>
          <button
            type="button"
            aria-pressed={key === selectedRegion}
            aria-label={`${regionLabel(letters, t)}: ${formatNumber(count)}`}
            onClick={() => onRegionClick(key)}
          >
            <b>{formatNumber(count)}</b>
            {model.slots.map(({ letter }) => (
              <span key={letter} data-in={letters.includes(letter) || undefined}>
                {letter}
              </span>
            ))}
          </button>
        </li>
      ))}
    </ul>
  );
}
