/*
 * Joins the graph of an entity's records with the list of its golden record's fields. The grouping
 * and its change handler are passed straight from the input to the graph, so this component keeps
 * no state of its own. The sources are used twice: as the last row of the list and in the JSON of
 * the copy button in the list's header.
 */
import { useTranslation } from 'react-i18next';
import { getDisplayFieldValue } from '../../../../shared/record-fields.ts';
import { getGoldenRecordFields } from '../../../../shared/use-cases.ts';
import { FieldList } from '../../../components/field-list/FieldList.tsx';
import { useUsecaseText } from '../../../lib/usecase-text.ts';
import type { DiagramInput } from '../diagram-input.ts';
import { CopyGoldenJsonButton } from './CopyGoldenJsonButton.tsx';
import { IdentityGraph } from './IdentityGraph.tsx';
import './Overview.css';

/** The entity among the groups of its records, and beside it its golden record. */
export function Overview({ entity, config, grouping, golden, sources }: DiagramInput) {
  const { t } = useTranslation();
  const { fieldLabel } = useUsecaseText(config.id);
  // The config decides which fields appear and in what order; the golden record only supplies
  // their values.
  const fields = getGoldenRecordFields(config).map((field) => ({
    key: field.id,
    label: fieldLabel(field),
    value: getDisplayFieldValue(golden, config, field.id),
  }));
  return (
    <div className="vr-overview">
      <IdentityGraph
        entity={entity}
        config={config}
        groupBy={grouping.value}
        groupingOptions={grouping.options}
        onGroupByChange={grouping.onChange}
      />
      <div className="vr-overview-golden">
        <FieldList
          title={t('exploration.diagrams.goldenRecord')}
          action={<CopyGoldenJsonButton golden={golden} config={config} sources={sources} />}
          fields={[...fields, { key: 'sources', label: t('exploration.diagrams.sourcesLabel'), value: [...sources] }]}
        />
      </div>
    </div>
  );
}
