import type { FeatureCollection } from 'geojson';
import type { GeoJSONSourceSpecification, LayerSpecification, StyleSpecification } from 'maplibre-gl';

export const PINS = 'record-pins';
export const LEGS = 'spider-legs';
export const LEAVES = 'spider-leaves';
const COUNTS = 'record-cluster-count';

export const CLUSTER_COLOR = '#475569';
const LEG_COLOR = '#64748b';

/** What is drawn over the map, by the source that holds it. */
export interface MapMarks {
  records: FeatureCollection;
  [LEGS]: FeatureCollection;
  [LEAVES]: FeatureCollection;
}

const dots = (id: string, source: keyof MapMarks, radius: number | ['case', ...unknown[]]): LayerSpecification =>
  ({
    id,
    source,
    type: 'circle',
    paint: {
      'circle-radius': radius,
      'circle-color': ['get', 'color'],
      'circle-stroke-color': ['get', 'color'],
      'circle-stroke-width': 1.5,
      'circle-opacity': 0.85,
    },
  }) as LayerSpecification;

const MARK_LAYERS: LayerSpecification[] = [
  dots(PINS, 'records', ['case', ['>', ['get', 'size'], 1], 11, 7]),
  { id: LEGS, source: LEGS, type: 'line', paint: { 'line-color': LEG_COLOR, 'line-width': 1, 'line-opacity': 0.6 } },
  dots(LEAVES, LEAVES, 7),
  {
    id: COUNTS,
    source: 'records',
    type: 'symbol',
    filter: ['>', ['get', 'size'], 1],
    layout: {
      'text-field': ['to-string', ['get', 'size']],
      'text-font': ['Noto Sans Bold'],
      'text-size': 11,
      'text-allow-overlap': true,
      'text-ignore-placement': true,
    },
    paint: { 'text-color': 'white', 'text-halo-color': CLUSTER_COLOR, 'text-halo-width': 1 },
  },
];

/** Plain ground: pins stand on it until the service's map is there, and where there is none. */
const PLAIN: StyleSpecification = { version: 8, sources: {}, layers: [] };

/** The marks lie over the base map, as a part of its style: so they survive its coming and its change of colours. */
export function withMarks(base: StyleSpecification | null, marks: MapMarks): StyleSpecification {
  const { sources, layers, ...rest } = base ?? PLAIN;
  const markSources = Object.entries(marks).map(([id, data]): [string, GeoJSONSourceSpecification] => [
    id,
    { type: 'geojson', data },
  ]);
  return { ...rest, sources: { ...sources, ...Object.fromEntries(markSources) }, layers: [...layers, ...MARK_LAYERS] };
}

const DARK = {
  land: '#151a24',
  water: '#0b0f17',
  green: '#182029',
  road: '#2a3242',
  roadEdge: '#222938',
  name: '#98a1b1',
};

/** The service's map is light. Its own layers take colours that go with the dark theme. */
export function darkened(style: StyleSpecification): StyleSpecification {
  return { ...style, layers: style.layers.map(darkenedLayer) };
}

function darkenedLayer(layer: LayerSpecification): LayerSpecification {
  const isWater = 'source-layer' in layer && /^water/.test(layer['source-layer'] ?? '');
  const paint = {
    background: { 'background-color': DARK.land },
    fill: { 'fill-color': isWater ? DARK.water : DARK.green, 'fill-outline-color': 'transparent' },
    line: { 'line-color': isWater ? DARK.water : /casing/.test(layer.id) ? DARK.roadEdge : DARK.road },
    symbol: { 'text-color': DARK.name, 'text-halo-color': DARK.land },
  }[layer.type as string];
  return paint ? ({ ...layer, paint: { ...layer.paint, ...paint } } as LayerSpecification) : layer;
}
