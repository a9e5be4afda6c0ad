/*
 * Draws a MapLibre map of pins and reports which pin the pointer is on or has clicked. The map
 * starts with the marks on no base map; the tile service's style is put beneath them once it
 * arrives. A restyle builds the whole style anew from the base, the darkness and the latest marks,
 * so these three are kept as state here. New marks, the theme and the popup's place come in
 * through the returned handle, while hovers and clicks go out through onPoint and onPick.
 */
import { type GeoJSONSource, Map as MapView, NavigationControl, Popup, setWorkerUrl } from 'maplibre-gl';
import workerUrl from 'maplibre-gl/dist/maplibre-gl-worker.mjs?worker&url';
import 'maplibre-gl/dist/maplibre-gl.css';
import type { LocatedGroup, Place } from './geo-points.ts';
import { darkened, LEAVES, LEGS, type MapMarks, PINS, withMarks } from './map-style.ts';
import { readBaseMap, throughMainProcess } from './tile-service.ts';

setWorkerUrl(workerUrl);

const FAN_ZOOM = 16;
const FIT = { padding: 42, maxZoom: 13, animate: false };

/** A pin under the pointer: of the records at a spot, or of one record of a spot that is fanned out. */
export interface PointedPin extends Place {
  key: string;
  /** Left out for the pin of several records. */
  recordId?: string;
}

export interface PinMapOptions {
  container: HTMLElement;
  /** What is shown beside a pin under the pointer. */
  popup: HTMLElement;
  zoomTexts: { in: string; out: string };
  onPoint: (pin: PointedPin | null) => void;
  onPick: (pin: PointedPin | null) => void;
}

export interface PinMap {
  show: (marks: MapMarks) => void;
  setDark: (isDark: boolean) => void;
  fitTo: (groups: readonly LocatedGroup[]) => void;
  approach: (place: Place) => void;
  /** Once its content is there: its size decides on which side of the pin it stands. */
  placePopup: (pin: Place | null) => void;
  remove: () => void;
}

export function startPinMap(marks: MapMarks, { container, popup, zoomTexts, onPoint, onPick }: PinMapOptions): PinMap {
  let shown = marks;
  let isDark = false;
  let base: Awaited<ReturnType<typeof readBaseMap>> = null;
  // Aborted by remove(), so that a late answer of the tile service can't restyle a map that is
  // gone.
  const closing = new AbortController();
  const map = new MapView({
    container,
    style: withMarks(null, shown),
    transformRequest: (url) => ({ url: throughMainProcess(url) }),
    attributionControl: false,
    dragRotate: false,
    pitchWithRotate: false,
    maxZoom: 19,
    canvasContextAttributes: { preserveDrawingBuffer: true }, // pictures of the page show its pixels
    locale: { 'NavigationControl.ZoomIn': zoomTexts.in, 'NavigationControl.ZoomOut': zoomTexts.out },
  });
  map.addControl(new NavigationControl({ showCompass: false }), 'top-left');
  map.on('error', ({ error }) => console.warn('[map]', error.message)); // a tile is missing: its place stays empty

  const showMarks = () => {
    for (const [id, data] of Object.entries(shown)) map.getSource<GeoJSONSource>(id)?.setData(data);
  };
  map.on('style.load', showMarks); // they may have changed while it loaded
  const restyle = () => map.setStyle(withMarks(base && isDark ? darkened(base) : base, shown));
  void readBaseMap(closing.signal).then((style) => {
    // The map can be removed after the answer was read but before this callback runs, hence the
    // check besides the null.
    if (closing.signal.aborted || !style) return;
    base = style;
    restyle();
  });

  const box = new Popup({ closeButton: false, closeOnClick: false, offset: 12, maxWidth: 'none' }).setDOMContent(popup);
  const pinAt = (point: { x: number; y: number }, layers: string[]) => {
    // MapLibre reports an error when it is asked for a layer that the style lacks, so those are
    // left out.
    const drawn = layers.filter((id) => map.getLayer(id));
    return map.queryRenderedFeatures([point.x, point.y], { layers: drawn })[0];
  };
  const pointed = (feature: ReturnType<typeof pinAt>): PointedPin | null => {
    if (feature?.geometry.type !== 'Point') return null;
    const [lng, lat] = feature.geometry.coordinates as [number, number];
    return { ...(feature.properties as { key: string; recordId?: string }), lng, lat };
  };
  let last: string | undefined;
  const point = (pin: PointedPin | null) => {
    // For the pin of several records this reads "key undefined", which still differs from the pins
    // of its single records. Moves within one pin end at the comparison below and don't call
    // onPoint again.
    const id = pin ? `${pin.key} ${pin.recordId}` : undefined;
    if (id === last) return;
    last = id;
    map.getCanvas().style.cursor = pin ? 'pointer' : '';
    onPoint(pin);
  };
  map.on('mousemove', (event) => point(pointed(pinAt(event.point, [LEAVES, PINS]))));
  map.on('mouseout', () => point(null));
  map.on('movestart', () => point(null)); // the pin moves away from the pointer
  map.on('click', (event) => {
    const feature = pinAt(event.point, [LEAVES, PINS, LEGS]);
    // A click on a leg changes nothing, while one on the empty map has no feature and picks null,
    // which clears the choice.
    if (feature?.layer.id !== LEGS) onPick(pointed(feature));
  });

  return {
    show(next) {
      shown = next;
      showMarks();
    },
    setDark(next) {
      if (next === isDark) return;
      isDark = next;
      // Until a base map is there the flag is just kept; restyle() applies it when the base
      // arrives.
      if (base) restyle();
    },
    fitTo(groups) {
      // The ends of the sorted lists are the bounds: longitudes 13, 8 and 11 give 8 as west and 13
      // as east. Without a compare function, numbers would be sorted as text. No groups leave the
      // view as it is.
      const lats = groups.map(({ lat }) => lat).sort((x, y) => x - y);
      const lngs = groups.map(({ lng }) => lng).sort((x, y) => x - y);
      if (groups.length > 0) map.fitBounds([lngs[0]!, lats[0]!, lngs.at(-1)!, lats.at(-1)!], FIT);
    },
    // Zooms in where needed but not out: from zoom 12 it goes to 16, from 18 it stays at 18.
    approach: ({ lng, lat }) =>
      void map.easeTo({ center: [lng, lat], zoom: Math.max(map.getZoom(), FAN_ZOOM), duration: 400 }),
    placePopup(pin) {
      if (pin) box.setLngLat(pin).addTo(map);
      else box.remove();
    },
    remove() {
      closing.abort();
      box.remove();
      map.remove();
    },
  };
}

/** Some machines can't draw maps. */
export function canDrawMaps(): boolean {
  try {
    return document.createElement('canvas').getContext('webgl2') !== null;
  } catch {
    return false;
  }
}
