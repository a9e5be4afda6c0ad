/*
 * Turns the entities found by the related search into table rows and shows them with the cells of
 * the lookup results. The entity's own records give a comparison basis, against which each found
 * entity becomes a row and from which the shared attributes get their labels. Those rows and
 * labels feed the columns, the search fields and the CSV export. A click on a row opens that
 * entity in the workspace and then shows it in the route.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { RELATED_ENTITIES_COLUMNS } from '../../../../shared/entity-table-columns.ts';
import { relatedEntitiesExportName } from '../../../../shared/export-filenames.ts';
import type { Entity } from '../../../../shared/record-fields.ts';
import { comparisonBasis } from '../../../../shared/related-entities.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { useGoldenColumns } from '../../../components/rich-table/golden-columns.ts';
import { RichTable } from '../../../components/rich-table/RichTable.tsx';
import { Panel } from '../../../components/ui/Panel.tsx';
import { ViewState } from '../../../components/ui/ViewState.tsx';
import { filterKey } from '../../../lib/steering/table-controllers.ts';
import { useUsecaseText } from '../../../lib/usecase-text.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { type BasisEntry, buildBasis, sharedLabels } from '../../lookup/cells/attribute-basis.ts';
import { TIER_TONE } from '../../lookup/cells/coherence.ts';
import {
  coherenceContent,
  compositionContent,
  countContent,
  ENTITY_ROW_HEIGHT,
  entityContent,
  entityTableColumns,
  equalAttributesContent,
  fingerprintContent,
} from '../../lookup/cells/entity-columns.tsx';
import { ENTITY_ALIASES, ENTITY_SORT_KEYS, entitySearchFields } from '../../lookup/cells/entity-search.ts';
import { useExplorationWorkspace } from '../../workspace/ExplorationWorkspaceProvider.tsx';
import { useShowInRoute } from '../../workspace/use-tab-actions.ts';
import { type RelatedRow, relatedRow, sourceComposition, sourceLetters } from './related-rows.ts';
import type { RelatedEntitiesState } from './use-related-entities.ts';

const TABLE_TYPE = 'related-entities';

/** Other entities that resemble this one. Nothing is shown for an entity that can't be searched by. */
export function RelatedEntities({
  entity,
  config,
  related: { seed, entities, fetching, error },
}: {
  entity: Entity;
  config: SchemaConfig;
  related: RelatedEntitiesState;
}) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const { fieldLabel } = useUsecaseText(config.id);
  const { openEntity } = useExplorationWorkspace();
  const showInRoute = useShowInRoute();
  // Rows and labels both derive from this one basis, so the attributes a row shares can be matched
  // with their labels. It is recomputed for other records or another schema, not when the search
  // results change.
  const compared = useMemo(() => comparisonBasis(entity.records, config), [entity.records, config]);
  const rows = useMemo(
    () => entities.map((other) => relatedRow(other, compared, config)),
    [entities, compared, config],
  );
  const basis = useMemo(() => buildBasis(compared.fields, fieldLabel), [compared, fieldLabel]);
  const columns = useRelatedColumns(rows, basis, config);
  // A row serves as its own search source, hence the identity function.
  const fields = useMemo(() => entitySearchFields<RelatedRow>(config, (row) => row, t), [config, t]);
  const goldenColumns = useGoldenColumns({ schema: config, fieldLabel, goldenOf, sortable: true });
  // Stands below the hooks, because React needs the same hooks in the same order at each render,
  // with or without a seed.
  if (!seed) return null;
  // A failure takes the place of the whole table, even if entities are at hand.
  if (error) {
    return (
      <Panel padding="compact">
        <ViewState kind="error">{t('exploration.related.failed', { message: error.message })}</ViewState>
      </Panel>
    );
  }
  return (
    <RichTable
      tableType={TABLE_TYPE}
      rows={rows}
      rowKey={({ id }) => id}
      rowHeight={ENTITY_ROW_HEIGHT}
      columns={columns}
      addableColumns={goldenColumns}
      header={{
        title: t('exploration.related.heading'),
        description: fetching
          ? t('exploration.related.loading')
          : t('exploration.related.metaSub', { count: rows.length }),
      }}
      search={{
        placeholder: t('exploration.related.filterPlaceholder'),
        title: t('exploration.related.filterInputTitle'),
        fields,
        aliases: ENTITY_ALIASES,
      }}
      defaultSort={{ column: 'shared', dir: 'desc' }}
      steering={{ key: filterKey(TABLE_TYPE, entity.id), sortKeys: ENTITY_SORT_KEYS }}
      rowClick={{
        label: t('lookup.results.exploreEntity'),
        onClick({ id }) {
          // The entity is opened under the origin 'related' before the route is pointed at it.
          openEntity(id, 'related');
          showInRoute(id);
        },
      }}
      scroll="box"
      loading={fetching}
      emptyText={t('exploration.related.empty')}
      noMatchText={t('exploration.related.noFilterMatch')}
      footer={{
        // The plural form follows the total, not the number shown: with 3 of 12 rows left by a
        // filter, count is 12.
        summary: ({ shown, total }) =>
          t('exploration.related.showing', { count: total, shown: formatNumber(shown), total: formatNumber(total) }),
        hints: [t('lookup.results.footerOpenHint')],
      }}
      csvExport={{ fileName: () => relatedEntitiesExportName(), columns: csvColumns(basis) }}
    />
  );
}

/**
 * Defined outside the component, so useGoldenColumns gets the same function at each render.
 */
const goldenOf = ({ golden }: RelatedRow) => golden;

function useRelatedColumns(rows: readonly RelatedRow[], basis: readonly BasisEntry[], config: SchemaConfig) {
  const { t } = useTranslation();
  return useMemo(() => {
    // The letters are worked out from all rows together and handed to each composition cell, so
    // they don't depend on which row is drawn. This is why the columns are rebuilt when the rows
    // change.
    const letters = sourceLetters(rows);
    const contents = {
      entity: entityContent<RelatedRow>(({ id, name, tier }) => ({ id, name, tone: TIER_TONE[tier] })),
      size: countContent<RelatedRow>(({ size }) => size, 104),
      coherence: { ...coherenceContent<RelatedRow>(({ tier }) => tier), width: 120 },
      shared: equalAttributesContent<RelatedRow>(basis, ({ shared }) => shared),
      fingerprint: fingerprintContent<RelatedRow>((row) => row, config.id),
      composition: compositionContent<RelatedRow>((row) => sourceComposition(row, letters)),
    };
    // The contents are keyed by column name, and RELATED_ENTITIES_COLUMNS is passed along with
    // them; a column added there needs its content here.
    return entityTableColumns(RELATED_ENTITIES_COLUMNS, contents, t);
  }, [rows, basis, config, t]);
}

/**
 * The export has its own columns, with fixed English headers that don't follow the page's language
 * and plain numbers without local formatting. Sources are written as pairs: entries of crm with 3
 * and web with 2 give "crm:3 | web:2". The shared attributes appear twice, as a count and as their
 * labels.
 */
function csvColumns(basis: readonly BasisEntry[]): { header: string; getValue: (row: RelatedRow) => string }[] {
  return [
    { header: 'id', getValue: ({ id }) => id },
    { header: 'entity', getValue: ({ name }) => name },
    { header: 'records', getValue: ({ size }) => String(size) },
    { header: 'coherence', getValue: ({ tier }) => tier },
    { header: 'sources', getValue: ({ sources }) => [...sources].map((source) => source.join(':')).join(' | ') },
    { header: 'sharedCount', getValue: ({ shared }) => String(shared.size) },
    { header: 'sharedAttributes', getValue: ({ shared }) => sharedLabels(basis, shared) },
  ];
}
