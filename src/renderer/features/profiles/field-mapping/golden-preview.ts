import { computeGoldenRecord } from '../../../../shared/golden-record.ts';
import type { GoldenFieldSelection } from '../../../../shared/ipc-contracts/self-run-profiles.ts';
import { type Entity, getDisplayFieldValue, summarize } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';

interface GoldenField {
  id: string;
  label: string;
}

/** The fields that a choice shows, and those of them that label an entity. */
export interface GoldenPreview {
  panel: GoldenField[];
  labelFields: GoldenField[];
}

/** What the boxes of the preview show. */
export interface FilledPreview {
  /** Null: nothing labels the entity. */
  label: string | null;
  panel: (GoldenField & { value: string })[];
}

export function goldenPreview(
  { order, hidden, labelCount }: Required<GoldenFieldSelection>,
  labelOf: (fieldId: string) => string,
): GoldenPreview {
  const panel = order.filter((id) => !hidden.includes(id)).map((id) => ({ id, label: labelOf(id) }));
  return { panel, labelFields: panel.slice(0, labelCount) };
}

export function placeholderPreview({ panel, labelFields }: GoldenPreview): FilledPreview {
  const placeholder = ({ label }: GoldenField) => `‹${label}›`;
  return {
    label: labelFields.map(placeholder).join(' ') || null,
    panel: panel.map((field) => ({ ...field, value: placeholder(field) })),
  };
}

/** The label and the golden record as the entity's own page will show them. */
export function entityPreview(
  { panel, labelFields }: GoldenPreview,
  entity: Entity,
  config: SchemaConfig,
): FilledPreview {
  const golden = computeGoldenRecord(entity.records, config);
  return {
    label: summarize(golden, { ...config, labelFields: labelFields.map(({ id }) => id) }) || entity.id,
    panel: panel
      .map((field) => ({ ...field, value: getDisplayFieldValue(golden, config, field.id) }))
      .filter(({ value }) => value !== ''),
  };
}
