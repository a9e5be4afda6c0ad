/*
 * Decides by which field the diagrams group and by which they colour. A pick made by the user or
 * requested from outside comes first; without one, a field chosen from the entity's records is
 * used. Picks live in local state, start from a pending preset and are dropped when another entity
 * is shown. With a steering key, the values in effect are reported back to the controller, limited
 * to the attributes that the current mode has.
 */
import { useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type EntityDiagramMode, hasDiagramAttribute } from '../../../../shared/diagram-modes.ts';
import type { Entity } from '../../../../shared/record-fields.ts';
import { getAttributeFields, type SchemaConfig } from '../../../../shared/use-cases.ts';
import { useFormatters } from '../../../app/LocaleProvider.tsx';
import { chooseAutoAttribute, rankEntityAttributes } from '../../../lib/attribute-variation.ts';
import { useRequests } from '../../../lib/steering/table-steering.ts';
import { useUsecaseText } from '../../../lib/usecase-text.ts';
import { type DiagramAttributes, entityAttributes } from '../entity-diagrams-controller.ts';
import type { AttributeChoice } from './diagram-input.ts';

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
  const fields = useMemo(() => getAttributeFields(config), [config]);
  const automatic = useAutomaticAttribute(entity, config);
  // Passed as a function so that the preset is consumed on mounting and not again on later
  // renders.
  const [picks, setPicks] = useState<DiagramAttributes>(() => consumePreset(steeredAs));
  const [pickedFor, setPickedFor] = useState(entity.id);
  // Reset during render, not in an effect, so that the picks for the previous entity are never
  // drawn with the new one. Storing the id first ends the repeat: on the next pass the two are
  // equal.
  if (pickedFor !== entity.id) {
    setPickedFor(entity.id);
    setPicks({});
  }
  // Each falls back by itself, so a pick for colour alone leaves the grouping automatic.
  const groupBy = picks.groupBy ?? automatic;
  const colorBy = picks.colorBy ?? automatic;

  // Merged, since a request may name just one of the two: { groupBy: 'city' } followed by {
  // colorBy: 'zip' } keeps both.
  useRequests(entityAttributes, steeredAs ?? '', (request) => setPicks((before) => ({ ...before, ...request })));
  useEffect(() => {
    if (!steeredAs) return;
    // The spread of false adds nothing, so an attribute that the mode lacks is absent from the
    // report.
    const shown = {
      ...(hasDiagramAttribute(mode, 'groupBy') && { groupBy }),
      ...(hasDiagramAttribute(mode, 'colorBy') && { colorBy }),
    };
    entityAttributes.setActive(steeredAs, shown);
    // Withdraws the very object that this run reported, before the next run reports another.
    return () => entityAttributes.clearActive(steeredAs, shown);
  }, [steeredAs, mode, groupBy, colorBy]);

  return useMemo(() => {
    const options = fields.map((field) => ({ id: field.id, label: fieldLabel(field) }));
    // A choice by hand sets both, unlike a request, which may set one.
    const onChange = (fieldId: string) => setPicks({ groupBy: fieldId, colorBy: fieldId });
    // In English the label stands inside a sentence, so 'City' becomes 'city'; other languages
    // keep their capitals.
    const oneColorPer = (label: string) =>
      t('exploration.diagrams.oneColorPer', { attribute: locale === 'en' ? label.toLowerCase() : label });
    return {
      grouping: { value: groupBy, onChange, options },
      coloring: {
        value: colorBy,
        onChange,
        options: options.map((option) => ({ ...option, hint: oneColorPer(option.label) })),
      },
    };
  }, [fields, fieldLabel, groupBy, colorBy, locale, t]);
}

/**
 * Yields an empty object without a key or a pending preset, so callers can read the fields without
 * a check.
 */
function consumePreset(steeredAs: string | undefined): DiagramAttributes {
  return (steeredAs && entityAttributes.consumePending(steeredAs)?.value) || {};
}

/** The field that tells the records apart best. It stays while only the number of records changes. */
function useAutomaticAttribute({ id, records }: Entity, config: SchemaConfig): string {
  // Whether there are records counts, not how many: going from 5 to 9 keeps the field, going from
  // 0 to 5 chooses again.
  const hasRecords = records.length > 0;
  const [last, setLast] = useState<{ id: string; config: SchemaConfig; hasRecords: boolean; fieldId: string }>();
  // The config is compared by identity, so a new object with the same content also leads to a new
  // choice.
  if (last?.id === id && last.config === config && last.hasRecords === hasRecords) return last.fieldId;
  const fieldIds = getAttributeFields(config).map((field) => field.id);
  const fieldId = chooseAutoAttribute([rankEntityAttributes(records, fieldIds, config)], fieldIds);
  // Set during render, which makes React render again at once; the check above then matches and
  // stops the loop.
  setLast({ id, config, hasRecords, fieldId });
  return fieldId;
}
