/*
 * Runs one SQL statement against a SQLite database in memory that is filled from the caller's
 * records, and closes it before the result is used. The helper functions are registered first,
 * then the records go in as JSON text, and the entities are counted from them. What comes back is
 * a function that gives the finished CSV lines, with the column names in front.
 */
import { DatabaseSync, type SQLOutputValue } from 'node:sqlite';
import type { RunStatement } from './analytics-api.ts';

export interface StoredRecord {
  entityId: string;
  /** As the instance names its fields. */
  data: { readonly [field: string]: unknown };
}

/** The tables of an instance, `entities` and `records`, made anew for each statement. */
export function recordTables(read: () => Promise<readonly StoredRecord[]> | readonly StoredRecord[]): RunStatement {
  return async (statement) => {
    const database = new DatabaseSync(':memory:');
    try {
      addFunctions(database);
      database.exec('CREATE TABLE records (entity_id TEXT, data TEXT); BEGIN');
      const insert = database.prepare('INSERT INTO records VALUES (?, ?)');
      for (const { entityId, data } of await read()) insert.run(entityId, JSON.stringify(data));
      database.exec(`COMMIT;
        CREATE TABLE entities AS SELECT entity_id, count(*) AS record_count FROM records GROUP BY entity_id`);
      // SQLite would make a number of it.
      const query = database.prepare(statement.replace(/\bAS JSON\b/gi, 'AS TEXT'));
      const lines = [
        query
          .columns()
          .map(({ name }) => quoted(name))
          .join(),
      ];
      for (const row of query.iterate()) lines.push(Object.values(row).map(quoted).join());
      return () => lines.map((line) => `${line}\n`);
    } finally {
      database.close();
    }
  };
}

/**
 * Null becomes an empty field and an empty string becomes a pair of quotes, so the two stay apart.
 */
const quoted = (value: SQLOutputValue) => (value === null ? '' : `"${String(value).replaceAll('"', '""')}"`);

/** Those that the service has beside SQLite's own. */
function addFunctions(database: DatabaseSync): void {
  database.function('json_extract_scalar', (json, path) => {
    // From `$["city"]` this takes `"city"` with its quotes, which JSON.parse removes below.
    const [, field] = /^\$\[(".*")\]$/.exec(String(path)) ?? [];
    if (field === undefined) throw new Error(`not a path: ${path}`);
    const value = Object.entries(JSON.parse(String(json))).find(([name]) => name === JSON.parse(field))?.[1];
    return value === null || value === undefined || typeof value === 'object' ? null : String(value);
  });
  database.function('json_format', (json) => json);
  database.aggregate('map_agg', {
    start: '',
    // The key is made JSON here but the value goes in as it is, so it has to be JSON already.
    step: (members, key, value) => `${members}${members && ','}${JSON.stringify(key)}:${value}`,
    result: (members) => `{${members}}`,
  });
}
