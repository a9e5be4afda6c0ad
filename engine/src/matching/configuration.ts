import { basename } from 'node:path';
import { z } from 'zod';
import { ConfigurationError } from './needed-file.ts';

const reference = z.object({ sourceID: z.string(), sourcePin: z.string().optional() });
export type PinReference = z.infer<typeof reference>;

const transformer = z.object({
  id: z.string().min(1),
  type: z.string(),
  attributes: z.object({ path: z.string().optional() }).optional(),
  meta: z.object({ version: z.number().optional() }).optional(),
  inputPin: reference.optional(),
  inputPins: z.record(z.string(), reference).optional(),
});
export type TransformerNode = z.infer<typeof transformer>;

const optional = { mustExist: z.boolean().optional() };
const features = z.array(z.object({ resolverID: z.string() })).min(1);
const matcher = z.discriminatedUnion('type', [
  z.object({
    id: z.string().min(1),
    type: z.literal('equal'),
    attributes: z.object({
      resolverID: z.string(),
      maxEntities: z.number().int().positive().optional(),
      outOf: z.number().int().positive().optional(),
      ...optional,
    }),
  }),
  z.object({
    id: z.string().min(1),
    type: z.literal('similar'),
    attributes: z.object({
      resolverID: z.string(),
      unequal: z.boolean().optional(),
      unlessBothIn: z.string().optional(),
      initials: z.boolean().optional(),
      typingErrors: z.boolean().optional(),
      furtherID: z.string().optional(),
      ...optional,
    }),
  }),
  z.object({
    id: z.string().min(1),
    type: z.literal('missing'),
    attributes: z.object({ resolverID: z.string(), ...optional }),
  }),
  z.object({
    id: z.string().min(1),
    type: z.literal('different'),
    attributes: z.object({ resolverID: z.string(), ...optional }),
  }),
  z.object({
    id: z.string().min(1),
    type: z.literal('within'),
    attributes: z.object({ resolverID: z.string(), textID: z.string(), ...optional }),
  }),
  z.object({
    id: z.string().min(1),
    type: z.literal('rephrased'),
    attributes: z.object({
      resolverID: z.string(),
      sharedWords: z.number().int().positive().optional(),
      cityID: z.string().optional(),
      unlessIn: z.string().optional(),
      ...optional,
    }),
  }),
  z.object({
    id: z.string().min(1),
    type: z.literal('words'),
    attributes: z.object({ resolverID: z.string(), typingErrors: z.boolean().optional(), ...optional }),
  }),
  z.object({
    id: z.string().min(1),
    type: z.literal('near'),
    attributes: z.object({
      resolverID: z.string(),
      strangeID: z.string().optional(),
      errors: z.number().int().positive().optional(),
      unequal: z.boolean().optional(),
      ...optional,
    }),
  }),
  z.object({
    id: z.string().min(1),
    type: z.literal('resembles'),
    attributes: z.object({
      resolverID: z.string(),
      unequal: z.boolean().optional(),
      insteadID: z.string().optional(),
      ...optional,
    }),
  }),
  z.object({
    id: z.string().min(1),
    type: z.literal('named'),
    attributes: z.object({
      resolverID: z.string(),
      ownID: z.string(),
      surnameID: z.string(),
      fullID: z.string(),
      errors: z.number().int().positive().optional(),
      unequal: z.boolean().optional(),
      unlessBothIn: z.string().optional(),
      ...optional,
    }),
  }),
  z.object({
    id: z.string().min(1),
    type: z.literal('called'),
    attributes: z.object({
      resolverID: z.string(),
      ownID: z.string(),
      surnameID: z.string(),
      furtherID: z.string(),
      wholeID: z.string(),
      possibleID: z.string().optional(),
      errors: z.number().int().positive().optional(),
      unlessBothIn: z.string().optional(),
      ...optional,
    }),
  }),
  z.object({
    id: z.string().min(1),
    type: z.literal('given'),
    attributes: z.object({ features, first: z.boolean().optional(), ...optional }),
  }),
]);
export type MatcherNode = z.infer<typeof matcher>;

const configuration = z.object({
  useCase: z.enum(['person', 'company']),
  transformers: z.array(transformer),
  resolvers: z.array(z.object({ id: z.string().min(1), type: z.literal('values'), inputPin: reference })),
  matchers: z.array(matcher),
  rules: z.array(
    z.object({
      id: z.string().min(1),
      description: z.string(),
      matcherIDs: z.array(z.string()).min(1),
      lastResort: z.boolean().optional(),
    }),
  ),
  ruleSets: z.array(z.object({ id: z.string().min(1), ruleIDs: z.array(z.string()) })),
  mutationRuleSetGroups: z.object({ default: z.object({ linkRuleSetID: z.string(), indexRuleSetID: z.string() }) }),
  searchRuleSetIDs: z.record(z.string(), z.string()).refine((sets) => 'default' in sets, 'needs the member "default"'),
  consistency: z
    .array(
      z.object({
        key: z.string().min(1).optional(),
        resolverID: z.string().optional(),
        matcherID: z.string().optional(),
        byPrefix: z.boolean().optional(),
        nearDates: z.boolean().optional(),
      }),
    )
    .optional(),
  review: z
    .object({
      joinStrategy: z.enum(['merge', 'defer']),
      minRules: z.number().int().nonnegative(),
      sufficientRuleIDs: z.array(z.string()),
      doubtfulRuleIDs: z.array(z.string()).optional(),
      doubtResolverIDs: z.array(z.string()).optional(),
    })
    .optional(),
});
export type Configuration = z.infer<typeof configuration>;

type Place = readonly PropertyKey[];

/** Checks the form and that every id leads somewhere. Types and pins of transformers are checked when the graph is built. */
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

function checkReferences(config: Configuration, fail: (place: Place, message: string) => never): void {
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
    for (const member of [
      'resolverID',
      'ownID',
      'fullID',
      'strangeID',
      'insteadID',
      'cityID',
      'furtherID',
      'textID',
      'surnameID',
      'wholeID',
      'possibleID',
    ] as const) {
      const id = (attributes as Partial<Record<typeof member, string>>)[member];
      if (id !== undefined) check('resolver', id, ['matchers', at, 'attributes', member]);
    }
    if (!('features' in attributes)) return;
    attributes.features.forEach(({ resolverID }, feature) => {
      check('resolver', resolverID, ['matchers', at, 'attributes', 'features', feature, 'resolverID']);
    });
  });
  rules.forEach(({ matcherIDs }, at) => {
    matcherIDs.forEach((id, place) => {
      check('matcher', id, ['rules', at, 'matcherIDs', place]);
    });
  });
  ruleSets.forEach(({ ruleIDs }, at) => {
    ruleIDs.forEach((id, place) => {
      check('rule', id, ['ruleSets', at, 'ruleIDs', place]);
    });
  });
  for (const [member, id] of Object.entries(config.mutationRuleSetGroups.default)) {
    check('rule set', id, ['mutationRuleSetGroups', 'default', member]);
  }
  for (const [name, id] of Object.entries(config.searchRuleSetIDs)) check('rule set', id, ['searchRuleSetIDs', name]);
  config.consistency?.forEach(({ resolverID, matcherID }, at) => {
    if (resolverID !== undefined) check('resolver', resolverID, ['consistency', at, 'resolverID']);
    if (matcherID !== undefined) check('matcher', matcherID, ['consistency', at, 'matcherID']);
    if ((resolverID === undefined) === (matcherID === undefined)) {
      fail(['consistency', at], 'needs either a "resolverID" or a "matcherID"');
    }
  });
  for (const member of ['sufficientRuleIDs', 'doubtfulRuleIDs'] as const) {
    config.review?.[member]?.forEach((id, at) => {
      check('rule', id, ['review', member, at]);
    });
  }
  config.review?.doubtResolverIDs?.forEach((id, at) => {
    check('resolver', id, ['review', 'doubtResolverIDs', at]);
  });
}
