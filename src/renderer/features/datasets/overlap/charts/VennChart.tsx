/*
 * Draws the Venn diagram as one SVG, layered from back to front: dotted ground, motif, circles,
 * counts and letter tags. vennPlaces gives the positions for the slots in use; circles and tags
 * look theirs up by letter, counts by region key. The ids of the gradients, the pattern and the
 * filter begin with a useId value, so that several diagrams on a page don't pick up each other's
 * paints.
 */
import { type CSSProperties, useId } from 'react';
import { useTranslation } from 'react-i18next';
import type { VennModel, VennRegion } from '../../../../../shared/dataset-overlap.ts';
import { useFormatters } from '../../../../providers/LocaleProvider.tsx';
import './VennChart.css';
import { countSize, pillSize, type VennPlaces, vennPlaces } from './venn-places.ts';

export interface VennProps {
  model: VennModel;
  /** Empty for none. */
  selectedRegion: string;
  onRegionClick: (key: string) => void;
}

/** From the middle of a circle outwards. */
const OPACITIES = { A: [0.55, 0.36, 0.28], B: [0.5, 0.3, 0.22], C: [0.46, 0.26, 0.18] } as const;
/**
 * Ends of the motif's four lines, counted from the middle of the circles: the group is moved
 * there, so [-160, -90] lies to the upper left of it.
 */
const MOTIF = [
  [-160, -90],
  [160, -90],
  [-160, 110],
  [160, 110],
] as const;

/** How many entities each combination of up to three datasets has; a click on a count selects its region. */
export function VennChart({ model, selectedRegion, onRegionClick }: VennProps) {
  const { t } = useTranslation();
  const id = useId();
  const places = vennPlaces(model.slots);
  return (
    <svg
      viewBox="-10 -30 500 460"
      className="vr-venn"
      role="img"
      aria-label={t('exploration.charts.overlap.vennAriaLabel')}
    >
      <Paints id={id} />
      <rect x={-10} y={-30} width={500} height={460} fill={`url(#${id}dots)`} opacity={0.5} />
      <g className="vr-venn-motif" transform={`translate(${places.middle})`}>
        <circle r={7} />
        {MOTIF.map(([x, y]) => (
          <g key={`${x} ${y}`}>
            <path d={`M0 0L${x} ${y}`} />
            <circle cx={x} cy={y} r={5} />
          </g>
        ))}
      </g>
      <g className="vr-venn-circles" filter={`url(#${id}shadow)`}>
        {model.slots.map(({ letter }, at) => {
          // Counts on vennPlaces having a centre for each slot's letter; one without would throw
          // here.
          const [cx, cy] = places.centres[letter]!;
          return (
            <circle key={letter} cx={cx} cy={cy} r={places.radius} fill={`url(#${id}${letter})`} style={phase(at)} />
          );
        })}
      </g>
      {model.regions.map((region) => (
        <Count
          key={region.key}
          region={region}
          places={places}
          isSelected={region.key === selectedRegion}
          onClick={() => onRegionClick(region.key)}
        />
      ))}
      {model.slots.map(({ letter }, at) => {
        const [cx, cy] = places.centres[letter]!;
        // An offset from the circle's centre: a centre of 200, 150 and an offset of -60, -80 put
        // the tag at 140, 70. The position is set on the outer group because a CSS transform on
        // the inner one would override a transform attribute there.
        const [dx, dy] = places.tags[letter]!;
        return (
          <g key={letter} transform={`translate(${cx + dx} ${cy + dy})`}>
            <g className="vr-venn-tag" style={phase(at)}>
              <circle r={15} />
              <text y={5}>{letter}</text>
            </g>
          </g>
        );
      })}
    </svg>
  );
}

/**
 * Passes the circle's index to the stylesheet as a custom property. The cast is needed because
 * CSSProperties doesn't know such names.
 */
const phase = (at: number) => ({ '--at': at }) as CSSProperties;

/**
 * Defines a gradient for each letter in OPACITIES, whether or not a slot uses it. The shadow
 * filter first makes the circles solid: an alpha of 0.18 times 9 is 1.62, which is clamped to 1.
 * That solid shape is blurred, moved down by 4, tinted and then cut out of its own shadow, so no
 * grey shows through the translucent fills. A primitive without an input takes the result of the
 * one before, so their order matters.
 */
function Paints({ id }: { id: string }) {
  return (
    <defs>
      {Object.entries(OPACITIES).map(([letter, [inner, middle, outer]]) => (
        <radialGradient key={letter} id={`${id}${letter}`} className="vr-venn-fill" cx="35%" cy="30%" r="75%">
          <stop offset="0%" stopOpacity={inner} />
          <stop offset="55%" stopOpacity={middle} />
          <stop offset="100%" stopOpacity={outer} />
        </radialGradient>
      ))}
      <pattern id={`${id}dots`} width={24} height={24} patternUnits="userSpaceOnUse">
        <circle className="vr-venn-dot" cx={12} cy={12} r={0.9} opacity={0.35} />
      </pattern>
      {/* Only outside the circles, which one sees through. */}
      <filter id={`${id}shadow`}>
        <feComponentTransfer in="SourceAlpha" result="solid">
          <feFuncA type="linear" slope={9} />
        </feComponentTransfer>
        <feGaussianBlur stdDeviation={6} />
        <feOffset dy={4} result="blur" />
        <feFlood floodOpacity={0.16} />
        <feComposite in2="blur" operator="in" />
        <feComposite in2="solid" operator="out" />
        <feMerge>
          <feMergeNode />
          <feMergeNode in="SourceGraphic" />
        </feMerge>
      </filter>
    </defs>
  );
}

interface CountProps {
  region: VennRegion;
  places: VennPlaces;
  isSelected: boolean;
  onClick: () => void;
}

/**
 * The target is a fixed 60 by 44 around the count, so a single digit is as easy to hit as a long
 * number. The pill behind a selected count is fitted to the text instead.
 */
function Count({ region, places, isSelected, onClick }: CountProps) {
  const { formatNumber } = useFormatters();
  const place = places.counts[region.key];
  // A region that has no place in the current layout isn't drawn.
  if (!place) return null;
  const [x, y] = place;
  const text = formatNumber(region.count);
  const fontSize = countSize(region.key);
  // Measured from the formatted text, so that the locale's separators count too. The pill is
  // centred on the place: 40 wide at x 100, it begins at 80.
  const { width, height } = pillSize(text, fontSize);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the buttons of the legend do the same
    <g className="vr-venn-count" data-selected={isSelected || undefined} onClick={onClick}>
      <rect className="vr-venn-target" x={x - 30} y={y - 22} width={60} height={44} />
      {isSelected && <rect x={x - width / 2} y={y - height / 2} width={width} height={height} rx={height / 2} />}
      <text x={x} y={y + 6} fontSize={fontSize}>
        {text}
      </text>
    </g>
  );
}
