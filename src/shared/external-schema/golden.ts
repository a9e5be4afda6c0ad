import type { GoldenFieldSelection } from '../ipc-contracts/self-run-profiles.ts';
import { type FieldDef, getGoldenRecordFields, type SchemaConfig } from '../use-cases.ts';

/** Ends the label fields in the editor's list. No field id can hold a NUL character. */
export const GOLDEN_LABEL_SEPARATOR = '\0sep';

type ConcreteSelection = Required<GoldenFieldSelection>;

/** A label count of 0 is a choice: it labels entities by nothing. */
export function isEmptyGoldenSelection(selection: GoldenFieldSelection | null | undefined): boolean {
  return !selection?.order?.length && !selection?.hidden?.length && selection?.labelCount === undefined;
}

/** The stored order without fields that are gone, and with those that are new at its end. */
export function sanitizeGoldenOrder(order: readonly string[], knownIds: readonly string[]): string[] {
  return [...new Set([...order.filter((id) => knownIds.includes(id)), ...knownIds])];
}

/** Moves the hidden fields to the end, so that the label fields are always one leading run. */
export function normalizeGoldenOrder(order: readonly string[], hidden: ReadonlySet<string>): string[] {
  return [...order.filter((id) => !hidden.has(id)), ...order.filter((id) => hidden.has(id))];
}

/** What a stored selection means for the fields that the instance has now. */
export function resolveGoldenSelection(
  candidateIds: readonly string[],
  summaryFields: readonly string[],
  stored: GoldenFieldSelection | null | undefined,
): ConcreteSelection {
  const hidden = (stored?.hidden ?? []).filter((id) => candidateIds.includes(id));
  const chosen = stored?.order?.length ? stored.order : summaryFields;
  const order = normalizeGoldenOrder(sanitizeGoldenOrder(chosen, candidateIds), new Set(hidden));
  const shown = order.filter((id) => !hidden.includes(id));
  const labelCount = stored?.labelCount ?? summaryFields.filter((id) => shown.includes(id)).length;
  return { order, hidden, labelCount: Math.min(Math.max(Math.floor(labelCount), 0), shown.length) };
}

/** For whoever chooses what a golden record shows. */
export interface GoldenFieldsInfo extends ConcreteSelection {
  /** All that it can show, in the instance's order. */
  readonly fields: readonly Pick<FieldDef, 'id' | 'label'>[];
  /** "none": the instance couldn't be read, and there is nothing to choose. */
  readonly origin: 'connection' | 'introspection' | 'none';
}

export function goldenFieldsInfoFrom(
  record: SchemaConfig,
  stored: GoldenFieldSelection | null,
  origin: 'connection' | 'introspection',
): GoldenFieldsInfo {
  const fields = getGoldenRecordFields(stripGoldenSelectionFromConfig(record)).map(({ id, label }) => ({ id, label }));
  const ids = fields.map(({ id }) => id);
  return { fields, ...resolveGoldenSelection(ids, record.summaryFields, stored), origin };
}

/** Lays the user's choice over an instance's record configuration, in place of an earlier one. */
export function applyGoldenFieldSelection(
  record: SchemaConfig,
  selection: GoldenFieldSelection | null | undefined,
): SchemaConfig {
  const derived = stripGoldenSelectionFromConfig(record);
  if (isEmptyGoldenSelection(selection)) return derived;
  const candidateIds = getGoldenRecordFields(derived).map(({ id }) => id);
  const { order, hidden, labelCount } = resolveGoldenSelection(candidateIds, record.summaryFields, selection);
  const fields = derived.fields.map((field) => {
    const goldenRank = order.indexOf(field.id);
    if (goldenRank === -1) return field;
    return { ...field, goldenRank, ...(hidden.includes(field.id) && { goldenHidden: true }) };
  });
  return { ...derived, fields, labelFields: order.slice(0, labelCount) };
}

export function stripGoldenSelection(field: FieldDef): FieldDef {
  if (field.goldenHidden === undefined && field.goldenRank === undefined) return field;
  const { goldenHidden, goldenRank, ...derived } = field;
  return derived;
}

export function stripGoldenSelectionFromConfig(config: SchemaConfig): SchemaConfig {
  const fields = config.fields.map(stripGoldenSelection);
  if (config.labelFields === undefined && fields.every((field, i) => field === config.fields[i])) return config;
  const { labelFields, ...derived } = config;
  return { ...derived, fields };
}
