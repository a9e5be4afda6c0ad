/*
 * Fills the popup of a map pin. A single record is shown in detail by RecordLines, several only as
 * a short list of ids with a hint that a click spreads them. The lines of a single record come
 * from the summary fields of the config, plus an address put together by addressLine.
 */
import { useTranslation } from 'react-i18next';
import {
  type Record as EntityRecord,
  fieldById,
  getDisplayFieldValue,
  getPreferredFieldValue,
} from '../../../../shared/record-fields.ts';
import { getSummaryFields, type SchemaConfig } from '../../../../shared/use-cases.ts';
import { useUsecaseText } from '../../../lib/usecase-text.ts';
import { useCountText } from '../../../providers/use-count-text.ts';
import { useMatchExplainerSelection } from '../MatchExplainer/context.ts';

const MOST_IDS = 6;

/** What a pin stands for. */
export function MapPopup({
  records,
  config,
}: {
  /** Several for the pin of a spot that they share. */
  records: readonly EntityRecord[];
  config: SchemaConfig;
}) {
  const { t } = useTranslation();
  const countText = useCountText();
  if (records.length === 1) return <RecordLines record={records[0]!} config={config} />;
  // Nine records leave 3 for the closing line; six or fewer leave zero or less, and the line is
  // not drawn.
  const rest = records.length - MOST_IDS;
  return (
    <>
      <b>{countText('exploration.charts.geoMap.recordsHere', records.length)}</b>
      {records.slice(0, MOST_IDS).map(({ id }) => (
        <p key={id}>{id}</p>
      ))}
      {rest > 0 && <p>{countText('exploration.charts.geoMap.andMore', rest)}</p>}
      <p data-hint>{t('exploration.charts.geoMap.clickToExpand')}</p>
    </>
  );
}

function RecordLines({ record, config }: { record: EntityRecord; config: SchemaConfig }) {
  const { t } = useTranslation();
  // Decides which hint closes the popup, as a click on the pin is announced differently while the
  // explainer is on.
  const { enabled } = useMatchExplainerSelection();
  const { fieldLabel } = useUsecaseText(config.id);
  const summary = getSummaryFields(config).map((id) => {
    // A summary id for which the config has no field is labelled with the bare id.
    const field = fieldById(config, id);
    return { label: (field ? fieldLabel(field) : id).toLowerCase(), value: getDisplayFieldValue(record, config, id) };
  });
  const address = { label: t('exploration.charts.geoMap.addressLabel'), value: addressLine(record, config) };
  return (
    <>
      <b>{record.id}</b>
      {record.source && <p>{record.source}</p>}
      {[...summary, address]
        .filter(({ value }) => value !== '')
        .map(({ label, value }) => (
          <p key={label}>
            <span>{label}:</span> {value}
          </p>
        ))}
      <p data-hint>{t(`exploration.charts.geoMap.${enabled ? 'clickToPick' : 'clickToFilter'}`)}</p>
    </>
  );
}

/** "Hafenkoppel 3, 24937 Flensburg, DE", without what is missing. */
export function addressLine(record: EntityRecord, config: SchemaConfig): string {
  // The inner lists are joined by blanks and the results by commas. Empty texts are dropped at
  // both levels, so a record with only a city and a country gives "Flensburg, DE" with no stray
  // comma.
  return [['street', 'houseNumber'], ['postalCode', 'city'], ['country']]
    .map((names) => names.map((name) => getPreferredFieldValue(record, config, `address.${name}`)))
    .map((values) => values.filter((value) => value !== '').join(' '))
    .filter((part) => part !== '')
    .join(', ');
}
