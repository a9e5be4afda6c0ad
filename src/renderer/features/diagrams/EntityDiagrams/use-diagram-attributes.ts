/*
 * Decides by which field records are grouped and by which they are coloured. Picks come from the
 * user or from agents' requests and are kept in one state; where a pick is missing, an
 * automatically ranked field fills in. The result goes back as two choices with their options, and
 * an effect reports to the controller what the current mode really uses. Picks belong to one
 * entity and are dropped when another is shown.
 */
import { useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type EntityDiagramMode, hasDiagramAttribute } from '../../../../shared/diagram-modes.ts';
import type { Entity } from '../../../../shared/record-fields.ts';
import { isAdminAccount } from '../../../../shared/saas-account.ts';
import { getGroupingFields, type SchemaConfig } from '../../../../shared/use-cases.ts';
import { useAuth } from '../../../account/AuthProvider.tsx';
import { chooseAutoAttribute, rankEntityAttributes } from '../../../lib/attribute-variation.ts';
import { useRequests } from '../../../lib/steering/table-steering.ts';
import { useUsecaseText } from '../../../lib/usecase-text.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useReviewedLinks } from '../../../review/decisions/context.ts';
import { useReviewSplit } from '../../../review/split.tsx';
import type { AttributeChoice } from '../diagram-input.ts';
import { COHERENCE_COLOR_ID } from '../records/coherence-clusters.ts';
import { type DiagramAttributes, entityAttributes } from './controllers.ts';
import { rankSplitAttributes } from './split-coloring.ts';

/** By which fields the diagrams of an entity group and colour its records: a choice in one holds for the others. */
export function useDiagramAttributes({
  entity,
  config,
  mode,
  steeredAs,
}: {
  entity: Entity;
  config: SchemaConfig;
  mode: EntityDiagramMode;
  steeredAs: string | undefined;
}): { grouping: AttributeChoice; coloring: AttributeChoice } {
  const { t } = useTranslation();
  const { locale } = useFormatters();
  const { fieldLabel } = useUsecaseText(config.id);
  const fields = useMemo(() => getGroupingFields(config), [config]);
  const { reviewing } = useReviewedLinks();
  const { parts } = useReviewSplit();
  // Outside a review the parts are withheld, so the field is ranked by the records alone.
  const automatic = useAutomaticAttribute(entity, config, reviewing ? parts : null);
  const offersCoherence = isAdminAccount(useAuth().account) && reviewing;
  const [picks, setPicks] = useState<DiagramAttributes>(() => presetOf(steeredAs));
  const [pickedFor, setPickedFor] = useState(entity.id);
  // State set during rendering makes React render this component again before its children, so no
  // diagram is drawn with the picks of the entity before. The new id has to be stored along with
  // the reset, or the condition would stay true and loop.
  if (pickedFor !== entity.id) {
    setPickedFor(entity.id);
    setPicks({});
  } else if (picks.colorBy === COHERENCE_COLOR_ID && !offersCoherence) {
    // Removes the key instead of naming a field, so that colorBy falls back to the automatic one
    // below.
    const { colorBy: _, ...others } = picks;
    setPicks(others);
  }
  const groupBy = picks.groupBy ?? automatic;
  const colorBy = picks.colorBy ?? automatic;

  // Merged over the earlier picks, because a request may name one field only: one with just
  // colorBy leaves groupBy as it was.
  useRequests(entityAttributes, steeredAs ?? '', (request) => setPicks((before) => ({ ...before, ...request })));
  useEffect(() => {
    if (!steeredAs) return;
    // Holds only what the mode supports, so agents aren't told of a grouping that the diagram
    // doesn't have. The same object goes to setActive and clearActive.
    const shown = {
      ...(hasDiagramAttribute(mode, 'groupBy') && { groupBy }),
      ...(hasDiagramAttribute(mode, 'colorBy') && { colorBy }),
    };
    entityAttributes.setActive(steeredAs, shown);
    return () => entityAttributes.clearActive(steeredAs, shown);
  }, [steeredAs, mode, groupBy, colorBy]);

  return useMemo(() => {
    const options = fields.map((field) => ({ id: field.id, label: fieldLabel(field) }));
    // Picking a field sets both, in either of the two menus. Coherence is the exception and
    // changes the colour alone, since it is no field to group by.
    const onChange = (fieldId: string) => setPicks({ groupBy: fieldId, colorBy: fieldId });
    const onColorChange = (id: string) =>
      id === COHERENCE_COLOR_ID ? setPicks((before) => ({ ...before, colorBy: id })) : onChange(id);
    const coherence = {
      id: COHERENCE_COLOR_ID,
      label: t('exploration.diagrams.coherence.label'),
      hint: t('exploration.diagrams.coherence.hint'),
    };
    // Only English labels are put in lower case; in other languages they keep their capitals, as
    // German nouns need.
    const oneColorPer = (label: string) =>
      t('exploration.diagrams.oneColorPer', { attribute: locale === 'en' ? label.toLowerCase() : label });
    return {
      grouping: { value: groupBy, onChange, options },
      coloring: {
        value: colorBy,
        onChange: onColorChange,
        options: [
          ...options.map((option) => ({ ...option, hint: oneColorPer(option.label) })),
          ...(offersCoherence ? [coherence] : []),
        ],
      },
    };
  }, [fields, fieldLabel, groupBy, colorBy, offersCoherence, locale, t]);
}

/**
 * Read when the state is created, so that a request made before the mount already holds in the
 * first render.
 */
function presetOf(steeredAs: string | undefined): DiagramAttributes {
  return (steeredAs && entityAttributes.getPending(steeredAs)?.value) || {};
}

/**
 * The field that tells the records apart best, or the parts that a review would leave. It stays while only the number of
 * records changes, or the reviewer goes on deciding.
 */
function useAutomaticAttribute(
  { id, records }: Entity,
  config: SchemaConfig,
  parts: readonly (readonly string[])[] | null,
): string {
  const hasRecords = records.length > 0;
  const isSplit = parts !== null && parts.length > 1;
  const [last, setLast] = useState<{
    id: string;
    config: SchemaConfig;
    hasRecords: boolean;
    isSplit: boolean;
    fieldId: string;
  }>();
  // The config is compared by identity, so a caller that rebuilds it causes a new ranking.
  const isKnown = last?.id === id && last.config === config && last.hasRecords === hasRecords;
  // A split that appears brings one new ranking. After that the field stays, even if the parts
  // change or the split goes away again, so colours don't jump with each decision.
  if (isKnown && (last.isSplit || !isSplit)) return last.fieldId;
  const fieldIds = getGroupingFields(config).map((field) => field.id);
  const rankings = [
    ...(isSplit ? [rankSplitAttributes(records, parts, fieldIds, config)] : []),
    rankEntityAttributes(records, fieldIds, config),
  ];
  const fieldId = chooseAutoAttribute(rankings, fieldIds);
  // Stored during rendering: React renders again at once, and that pass returns early with this
  // field.
  setLast({ id, config, hasRecords, isSplit, fieldId });
  return fieldId;
}
