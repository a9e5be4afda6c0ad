/*
 * Shows records as pins on a map, with a colour picker, a popup and a legend. GeoMap groups the
 * records by spot and derives a value for the colour of each; Pins turns both into marks for a map
 * object that lives outside React, in a ref. Callbacks from the map set the pointed pin and the
 * fanned-out group, and effects push marks, popup, theme and view back to it. The effect that
 * starts the map has to stay ahead of those that use it, since effects run in the order in which
 * they are written.
 */
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { useTranslation } from 'react-i18next';
import { AttributePicker } from '../../../components/chart-card/AttributePicker.tsx';
import { DiagramFooter } from '../../../components/diagram-card/DiagramFooter.tsx';
import { ViewState } from '../../../components/ui/ViewState.tsx';
import { ruleColor } from '../../../lib/palette.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useTheme } from '../../../providers/ThemeProvider.tsx';
import { useCountText } from '../../../providers/use-count-text.ts';
import type { DiagramInput } from '../diagram-input.ts';
import { DiagramTools } from '../drawing/DiagramSvg.tsx';
import { useAttributeNoun } from '../drawing/GroupingPicker.tsx';
import { MatchExplainerToggle } from '../MatchExplainer/MatchExplainerToggle.tsx';
import { useRecordAnswers } from '../pointer/use-record-answers.ts';
import './GeoMap.css';
import { type LocatedGroup, locateRecords } from './geo-points.ts';
import { MapPopup } from './MapPopup.tsx';
import { type PinValue, pinLegend, pinValueBy } from './map-colors.ts';
import { mapMarks } from './map-marks.ts';
import { canDrawMaps, type PinMap, type PointedPin, startPinMap } from './pin-map.ts';

/** Where the records of an entity are at home. */
export function GeoMap({ entity, config, coloring }: DiagramInput) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const countText = useCountText();
  const attribute = useAttributeNoun(coloring);
  const groups = useMemo(() => locateRecords(entity.records, config), [entity.records, config]);
  // Follows the order of the groups, so the records of one spot stand together.
  const located = useMemo(() => groups.flatMap(({ records }) => records), [groups]);
  const pinValue = useMemo(
    () =>
      pinValueBy(coloring.value, located, config, (index) => t('exploration.charts.common.coherenceGroup', { index })),
    [coloring.value, located, config, t],
  );
  // Asked once per mount, as the function is passed as an initializer and not called here.
  const [hasMaps] = useState(canDrawMaps);
  // Returns only after all hooks have run, as React needs the same hooks on every render. Pins can
  // therefore count on at least one group.
  if (groups.length === 0) return <NothingToMap />;
  return (
    <>
      <div className="vr-map">
        {hasMaps ? (
          <>
            <Pins key={entity.id} entityId={entity.id} groups={groups} config={config} pinValue={pinValue} />
            <Credits />
          </>
        ) : (
          <ViewState kind="empty">
            {t('exploration.charts.geoMap.noWebgl')}{' '}
            {countText('exploration.charts.geoMap.haveCoordinates', located.length)}
          </ViewState>
        )}
        <DiagramTools>
          <AttributePicker
            {...coloring}
            surface="map"
            attributeRole="color"
            heading={t('exploration.charts.geoMap.colorPinsBy')}
            title={t('exploration.charts.geoMap.colorPinsByTitle')}
          />
          <MatchExplainerToggle />
        </DiagramTools>
      </div>
      <DiagramFooter
        description={t('exploration.charts.geoMap.footer', {
          mapped: formatNumber(located.length),
          total: formatNumber(entity.records.length),
          attribute,
        })}
        legend={pinLegend(located, coloring.value, config, pinValue)}
      />
    </>
  );
}

function NothingToMap() {
  const { t } = useTranslation();
  return (
    <div className="vr-map-none">
      <b>{t('exploration.charts.geoMap.noCoordinates')}</b>
      <p>
        {t('exploration.charts.geoMap.needCoordinatesPrefix')} <code>address.lat</code> / <code>address.lng</code>{' '}
        {t('exploration.charts.geoMap.needCoordinatesSuffix')}
      </p>
    </div>
  );
}

/**
 * Keyed by the entity's id above, so another entity gets a new map and starts with nothing fanned
 * out or pointed at.
 */
function Pins({
  entityId,
  groups,
  config,
  pinValue,
}: {
  entityId: string;
  groups: readonly LocatedGroup[];
  config: DiagramInput['config'];
  pinValue: PinValue;
}) {
  const { t } = useTranslation();
  const { isDark } = useTheme();
  const { record } = useRecordAnswers(entityId);
  const [fannedOut, setFannedOut] = useState<string | null>(null);
  const [pointed, setPointed] = useState<PointedPin | null>(null);
  // Made once and kept: the map holds this element, while React fills it through the portal below.
  const [popup] = useState(() => document.createElement('div'));
  const container = useRef<HTMLDivElement>(null);
  const map = useRef<PinMap>(null);
  const marks = useMemo(
    () => mapMarks(groups, fannedOut, (record) => ruleColor(pinValue(record))),
    [groups, fannedOut, pinValue],
  );

  const pick = useEffectEvent((pin: PointedPin | null) => {
    // A lone pin or a fanned-out record carries a recordId and acts as that record; the fan stays
    // as it is.
    if (pin?.recordId !== undefined) return record(pin.recordId).click?.();
    // A pin of several records opens its fan. The same pin again folds it, as does null, and
    // another such pin moves the fan there.
    const opens = pin !== null && pin.key !== fannedOut;
    setFannedOut(opens ? pin.key : null);
    if (opens) map.current?.approach(pin);
  });
  const start = useEffectEvent(() =>
    startPinMap(marks, {
      container: container.current!,
      popup,
      zoomTexts: { in: t('exploration.zoom.zoomIn'), out: t('exploration.zoom.zoomOut') },
      onPoint: setPointed,
      // The map keeps this callback for as long as it lives; through the effect event it still
      // meets the current fannedOut.
      onPick: (pin) => pick(pin),
    }),
  );
  // Runs once per mount. As start is an effect event, marks and texts are no dependencies, and a
  // change of them does not build the map anew.
  useEffect(() => {
    try {
      map.current = start();
    } catch (error) {
      // The ref stays null then, and the optional calls in the other effects do nothing.
      console.error('[map] could not be drawn', error);
    }
    return () => {
      map.current?.remove();
      map.current = null;
    };
  }, []);

  useEffect(() => map.current?.placePopup(pointed), [pointed]);
  useEffect(() => map.current?.show(marks), [marks]);
  useEffect(() => map.current?.setDark(isDark), [isDark]);
  // A string compares by its content: a new array with the same spots leaves the view where it is,
  // while a changed coordinate fits the map again.
  const spots = groups.map(({ lat, lng }) => `${lat},${lng}`).join(' ');
  const fitAll = useEffectEvent(() => map.current?.fitTo(groups));
  useEffect(() => {
    if (spots) fitAll();
  }, [spots]);
  useEffect(() => {
    // Heard on the document, so the focus need not be on the map.
    const foldOnEscape = ({ key }: KeyboardEvent) => key === 'Escape' && setFannedOut(null);
    document.addEventListener('keydown', foldOnEscape);
    return () => document.removeEventListener('keydown', foldOnEscape);
  }, []);

  // Looked up again on each render, so the popup follows changed records, and is emptied when its
  // group is gone.
  const group = groups.find(({ key }) => key === pointed?.key);
  // Without a recordId the pin stands for its whole group, otherwise for that one record.
  const shown = group?.records.filter(({ id }) => pointed?.recordId === undefined || id === pointed.recordId);
  return (
    <>
      <div ref={container} className="vr-map-canvas" />
      {shown && shown.length > 0 && createPortal(<MapPopup records={shown} config={config} />, popup)}
    </>
  );
}

const link = (name: string, address: string) => (
  <a href={address} target="_blank" rel="noreferrer">
    {name}
  </a>
);

function Credits() {
  return (
    <p className="vr-map-credits">
      {link('OpenFreeMap', 'https://openfreemap.org')} ©{link('OpenMapTiles', 'https://www.openmaptiles.org/')} · Data
      from {link('OpenStreetMap', 'https://www.openstreetmap.org/copyright')}
    </p>
  );
}
