import { readFile } from 'node:fs/promises';
import { basename } from 'node:path';
import { z } from 'zod';
import { addressTexts, textFields } from '../record.ts';

const id = z.string().min(1);
const reference = z.strictObject({ sourceID: id, sourcePin: id.optional() });
export type PinReference = z.infer<typeof reference>;

/** A misspelt one would be empty in all records, without a word. */
const fieldPath = z.enum([
  'source',
  ...textFields.person,
  ...textFields.company,
  ...addressTexts.map((part) => `address.${part}` as const),
]);

const transformer = z.strictObject({
  id,
  type: z.string(),
  attributes: z.strictObject({ path: fieldPath.optional() }).optional(),
  meta: z.strictObject({ version: z.number().optional() }).optional(),
  inputPin: reference.optional(),
  inputPins: z.record(z.string(), reference).optional(),
});
export type TransformerNode = z.infer<typeof transformer>;

const weights = z.tuple([z.number(), z.number(), z.number()]);

const configuration = z.strictObject({
  useCase: z.enum(['person', 'company']),
  transformers: z.array(transformer),
  resolvers: z.array(
    z.strictObject({
      id,
      type: z.literal('values').optional(),
      inputPin: reference,
      /** Of all records that hold a common value: it serves while the engine's own can't tell yet how rare a value is. */
      usualShare: z.number().positive().max(1).optional(),
    }),
  ),
  matchers: z.array(
    z.strictObject({
      id,
      type: z.string(),
      attributes: z.strictObject({
        resolverID: id,
        /** Of each level that its comparison can find; absent where the field is compared in searches only. */
        weights: z.record(z.string(), weights).optional(),
        /** How much the field counts among those of a search; absent: nothing. */
        searched: z.number().positive().optional(),
      }),
    }),
  ),
  rules: z.array(
    z.strictObject({
      id,
      description: z.string(),
      matcherIDs: z.tuple([id]),
      /** Those of the matcher's levels that the rule is about. */
      levels: z.array(z.string()).min(1),
    }),
  ),
  ruleSets: z.array(z.strictObject({ id, ruleIDs: z.array(id) })),
  mutationRuleSetGroups: z.strictObject({ default: z.strictObject({ linkRuleSetID: id, indexRuleSetID: id }) }),
  searchRuleSetIDs: z.record(z.string(), id).refine((sets) => 'default' in sets, 'needs the member "default"'),
  weighing: z.strictObject({
    /** What speaks against each of the other explanations before anything is compared. */
    start: weights,
    /** Records are linked above. */
    linked: z.number(),
    /** Links below add one record to others, and never bring two groups together. */
    sure: z.number(),
    /** Reviewers are asked about links below. */
    asked: z.number(),
  }),
  /** Values that users see side by side when they compare entities. */
  consistency: z.array(z.strictObject({ key: id, resolverID: id })).optional(),
  /** Absent: nobody is asked about doubtful links. */
  review: z.strictObject({ joinStrategy: z.enum(['merge', 'defer']) }).optional(),
});
export type Configuration = z.infer<typeof configuration>;

/** A configuration that can't be used; the message names the file and the place in it. */
export class ConfigurationError extends Error {
  override readonly name = 'ConfigurationError';
}

/** The text of a file that the engine can't start without. */
export async function readNeededFile(file: string): Promise<string> {
  try {
    return await readFile(file, 'utf8');
  } catch (cause) {
    throw new ConfigurationError(`${basename(file)}: can't be read: ${(cause as Error).message}`, { cause });
  }
}

type Place = readonly PropertyKey[];
export type ConfigurationFault = (place: Place, message: string) => never;

/** Checks the form and that every id leads somewhere. What transformers and matchers need is checked when they are built. */
export function parseConfiguration(text: string, file: string): Configuration {
  let json: unknown;
  try {
    json = JSON.parse(text.replace(/^\uFEFF/, ''));
  } catch (cause) {
    throw new ConfigurationError(`${basename(file)}: no valid JSON: ${(cause as Error).message}`, { cause });
  }
  const parsed = configuration.safeParse(json);
  if (!parsed.success) {
    const issue = parsed.error.issues[0]!;
    throw configurationError(file, issue.path, issue.message);
  }
  checkReferences(parsed.data, (place, message) => {
    throw configurationError(file, place, message);
  });
  return parsed.data;
}

export function configurationError(file: string, place: Place, message: string): ConfigurationError {
  const path = place.map((part) => (typeof part === 'number' ? `[${part}]` : `.${String(part)}`)).join('');
  return new ConfigurationError(`${basename(file)}: ${path === '' ? 'the file' : path.replace(/^\./, '')}: ${message}`);
}

function checkReferences(config: Configuration, fail: ConfigurationFault): void {
  const idsOf = (members: Partial<Record<keyof Configuration, readonly { id: string }[]>>) => {
    const ids = new Set<string>();
    for (const [member, nodes] of Object.entries(members)) {
      nodes.forEach(({ id }, at) => {
        if (ids.has(id)) fail([member, at, 'id'], `"${id}" is there twice`);
        ids.add(id);
      });
    }
    return ids;
  };
  const { transformers, resolvers, matchers, rules, ruleSets } = config;
  // The workbench looks both up by their ids, to tell which fields a rule reads.
  idsOf({ transformers, resolvers });
  const known = {
    resolver: new Set(resolvers.map(({ id }) => id)),
    matcher: idsOf({ matchers }),
    rule: idsOf({ rules }),
    'rule set': idsOf({ ruleSets }),
  };
  const check = (kind: keyof typeof known, id: string, place: Place) => {
    if (!known[kind].has(id)) fail(place, `unknown ${kind} "${id}"`);
  };

  matchers.forEach(({ attributes }, at) => {
    check('resolver', attributes.resolverID, ['matchers', at, 'attributes', 'resolverID']);
  });
  rules.forEach(({ matcherIDs: [matcherID] }, at) => {
    check('matcher', matcherID, ['rules', at, 'matcherIDs', 0]);
  });
  ruleSets.forEach(({ ruleIDs }, at) => {
    ruleIDs.forEach((id, place) => {
      check('rule', id, ['ruleSets', at, 'ruleIDs', place]);
    });
  });
  for (const [member, id] of Object.entries(config.mutationRuleSetGroups.default)) {
    check('rule set', id, ['mutationRuleSetGroups', 'default', member]);
  }
  for (const [name, id] of Object.entries(config.searchRuleSetIDs)) {
    check('rule set', id, ['searchRuleSetIDs', name]);
  }
  config.consistency?.forEach(({ resolverID }, at) => {
    check('resolver', resolverID, ['consistency', at, 'resolverID']);
  });
}
