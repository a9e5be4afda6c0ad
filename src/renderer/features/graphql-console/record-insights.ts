/*
 * Writes a GraphQL query that has the server put together an entity's golden record. The fields of
 * the configuration are split into plain ones, each asked for by its most frequent value, and
 * dotted ones, grouped into blocks that are taken whole from one record. Names are settled before
 * the lines are written, since all of them share one selection. `explainPick` words the comment to
 * suit the way in which blocks are picked.
 */
import { isGraphqlName } from '../../../shared/external-schema/introspected-type.ts';
import { selectionFrom } from '../../../shared/external-schema/record-selection.ts';
import { fieldById } from '../../../shared/record-fields.ts';
import { type FieldDef, getGoldenRecordFields, type SchemaConfig } from '../../../shared/use-cases.ts';

const RECORDED_AT_FIELD_ID = 'recordedAt';
const DISTRIBUTION = '{ value frequency percentage }';

/** What the engine itself calls a field. */
const dataKey = ({ id, queryField }: FieldDef) => queryField ?? id;

/** Asks the engine to work out an entity's golden record, as the program does. */
export function buildRecordInsightsQuery(config: SchemaConfig, operationName: string): string {
  // Each part of a dotted id must be a GraphQL name, since ids are written into the query
  // unquoted.
  const ids = getGoldenRecordFields(config).filter(({ id }) => id.split('.').every(isGraphqlName));
  const scalars = ids.filter(({ id }) => !id.includes('.'));
  // `address.city` and `address.country` both go into the block `address`.
  const blocks = Map.groupBy(
    ids.map(({ id }) => id).filter((id) => id.includes('.')),
    (id) => id.slice(0, id.indexOf('.')),
  );

  const taken = new Set([...scalars.map(({ id }) => id), ...blocks.keys()]);
  // The fields keep their own names and the extras give way: beside a field `count`, the number of
  // records is asked for as `count_: count`.
  const freeName = (wanted: string) => {
    let name = wanted;
    while (taken.has(name)) name += '_';
    taken.add(name);
    return name;
  };
  const countName = freeName('count');
  const source = fieldById(config, 'source');
  const recordedAt = fieldById(config, RECORDED_AT_FIELD_ID);
  // The argument takes the engine's name for the field, quoted and escaped as a string.
  const pick = recordedAt ? `newest(field: ${JSON.stringify(dataKey(recordedAt))})` : 'first';

  const lines = [
    countName === 'count' ? 'count' : `${countName}: count`,
    ...(source
      ? [`${freeName('sources')}: frequencyDistribution(field: ${JSON.stringify(dataKey(source))}) ${DISTRIBUTION}`]
      : []),
    ...scalars.map(
      (field) => `${field.id}: frequencyDistribution(field: ${JSON.stringify(dataKey(field))}, top: 1) ${DISTRIBUTION}`,
    ),
    ...[...blocks].map(([name, inner]) => `${name}: ${pick} { ${selectionFrom(inner)} }`),
  ];
  return `# Record insights are worked out by the server, over all records of an entity.
# These rebuild the golden record that the Amblet shows: the most frequent value of each field,
${explainPick(recordedAt)}
query ${operationName}($id: ID!) {
  entity(input: { id: $id }) {
    entity {
      id
      recordInsights {
${lines.map((line) => `        ${line}`).join('\n')}
      }
    }
  }
}`;
}

/**
 * Each line has to begin with `#`, because the text is put in the document ahead of the query.
 */
function explainPick(recordedAt: FieldDef | undefined): string {
  return recordedAt
    ? `# and each nested block whole from the newest record. A block is null when no record has
# "${dataKey(recordedAt)}": ask for "first" in place of "newest" then.`
    : `# and each nested block whole from the first record,
# since this schema has no field that tells when a record was made.`;
}
