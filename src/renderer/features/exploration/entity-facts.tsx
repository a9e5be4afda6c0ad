/*
 * Turns an entity into a list of header items: its id first, then translated counts of records,
 * sources and edges, then whatever the caller adds. The hook gives the list as data, and the
 * component calls the same hook to write it on one line with dots between the items.
 */
import { Fragment, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { entitySources } from '../../../shared/golden-record.ts';
import { type Entity, fieldById } from '../../../shared/record-fields.ts';
import { type PageHeaderMeta, PageHeaderMetaValue } from '../../components/page/PageHeader.tsx';
import { useConnectionSchemaConfig } from '../../connection/active-connection.ts';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import { usePairCount } from './use-pair-count.ts';

const NONE: readonly string[] = [];

/** An entity's id and counts, as a page header shows them; none before the entity is there. */
export function useEntityFactItems(entity: Entity | null, extra: readonly string[] = NONE): PageHeaderMeta[] {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const config = useConnectionSchemaConfig();
  const sources = useMemo(() => (entity ? entitySources(entity.records).length : 0), [entity]);
  // An unknown pair count is taken as 0, which leaves the edges fact out. All hooks stand above
  // the return for a null entity, so their order stays the same when the entity arrives.
  const edges = usePairCount(entity?.edges) ?? 0;
  if (!entity) return [];

  const records = formatNumber(entity.records.length);
  // Sources are shown until a config is there that has no such field.
  const hasSources = !config || fieldById(config, 'source') !== undefined;
  // Here `count` is the number of sources, so that number picks the plural form: 5 records from 2
  // sources use recordsAcrossSources with count 2.
  const acrossKey = entity.records.length === 1 && sources === 1 ? 'oneRecordAcrossSource' : 'recordsAcrossSources';
  const facts = [
    hasSources
      ? t(`exploration.tabs.${acrossKey}`, { count: sources, records, sources: formatNumber(sources) })
      : t('exploration.tabs.recordsCount', { count: entity.records.length, records }),
    ...(edges > 0 ? [t('exploration.tabs.edgesCount', { count: edges, edges: formatNumber(edges) })] : []),
    ...extra,
  ];
  return [{ value: entity.id, mono: true, copy: true }, ...facts.map((value) => ({ value }))];
}

/** The same facts on a line of their own. */
export function EntityFacts({ entity, extra }: { entity: Entity; extra?: readonly string[] }) {
  // The text is also the React key, so no two items may read the same.
  return useEntityFactItems(entity, extra).map((item, at) => (
    <Fragment key={item.value}>
      {at > 0 && ' · '}
      <PageHeaderMetaValue item={item} />
    </Fragment>
  ));
}
