import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { downloads } from './downloads.ts';

/** How an instance is configured. Without versions it has one configuration, and a half that is null is lost. */
export interface Configuration {
  versions: { deployed?: number; latest?: number } | null;
  rules: string | null;
  schema: string | null;
}

const textOf = (...path: string[]) => readFileSync(join(import.meta.dirname, '..', '..', ...path), 'utf8');

/** The rules of our own engine, with the schema of an older service. Tests change them by the ids of their instances. */
export function configurations(offer: (content: Parameters<ReturnType<typeof downloads>['offer']>[0]) => string) {
  const changed = new Map<string, Partial<Configuration>>();
  const first: Configuration = {
    versions: { deployed: 3, latest: 4 },
    rules: textOf('engine', 'configs', 'person.json'),
    schema: textOf('test', 'deployments', 'older-schema.graphql'),
  };
  const addressOf = (text: string | null) => ({
    url: text === null ? `${offer(() => [])}-that-has-expired` : offer(() => [text]),
  });
  return {
    changed,
    /** The fields of an instance that tell of it. */
    fieldsOf(instanceId: string) {
      const { versions, rules, schema } = { ...first, ...changed.get(instanceId) };
      return { configVersioning: versions, config: () => ({ rules: addressOf(rules), schema: addressOf(schema) }) };
    },
  };
}
