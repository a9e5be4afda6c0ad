const BASE_STATEMENT = 'SELECT entity_id, record_count FROM entities ORDER BY record_count DESC';

/** Asks for all entities, the largest first, and with the instance's source field for the records of each source. */
export function buildStatement(sourceField: string | null): string {
  if (sourceField === null) return BASE_STATEMENT;
  // Any text can be a field's name: it stands in quotes of JSON, and those in quotes of SQL.
  const path = `$[${JSON.stringify(sourceField)}]`.replaceAll("'", "''");
  const source = `json_extract_scalar(data, '${path}')`;
  return `WITH per_source AS (
  SELECT entity_id, ${source} AS src, count(*) AS cnt FROM records
  WHERE ${source} IS NOT NULL GROUP BY entity_id, ${source}
), comp AS (
  SELECT entity_id, json_format(CAST(map_agg(src, cnt) AS JSON)) AS sources FROM per_source GROUP BY entity_id
)
SELECT e.entity_id, e.record_count, comp.sources
FROM entities e LEFT JOIN comp ON comp.entity_id = e.entity_id ORDER BY e.record_count DESC`;
}
