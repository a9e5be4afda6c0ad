import { isObject } from './is-object.ts';

// Which fields of a search the rules of an engine read, worked out from its configuration. That may be an instance's,
// so that nothing about its form is certain.

/** A rule of a search rule set, with what it compares. It matches where all its matchers do. */
export interface IndexedRule {
  id: string;
  description?: string;
  matchers: IndexedMatcher[];
}

export interface IndexedMatcher {
  /** Every field that it reads. */
  fields: string[];
  /** Those that hold what it compares; the others, such as a country beside a phone number, only help to read them. */
  keyFields: string[];
  /** A rule matches without it, too. */
  optional: boolean;
  /** It reads something that can't be told from the configuration. */
  opaque: boolean;
}

export interface IndexedRuleSet {
  name: string;
  rules: IndexedRule[];
}

type Members = { readonly [member: string]: unknown };

const objectOf = (value: unknown): Members => (isObject(value) ? value : {});
const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);
const textsOf = (value: unknown): string[] => listOf(value).filter((item) => typeof item === 'string');
const memberOf = (members: Members, name: string): unknown =>
  Object.hasOwn(members, name) ? members[name] : undefined;

function byId(config: Members, list: string): ReadonlyMap<string, Members> {
  const items = listOf(config[list]).filter(isObject);
  return new Map(items.flatMap((item) => (typeof item.id === 'string' ? [[item.id, item]] : [])));
}

export function searchRuleSetNames(ruleConfiguration: unknown): string[] {
  return Object.keys(objectOf(objectOf(ruleConfiguration).searchRuleSetIDs));
}

/** Null when the configuration has no such rule set. */
export function indexSearchRuleSet(ruleConfiguration: unknown, name: string): IndexedRuleSet | null {
  const config = objectOf(ruleConfiguration);
  const setId = memberOf(objectOf(config.searchRuleSetIDs), name);
  const ruleSet = typeof setId === 'string' && byId(config, 'ruleSets').get(setId);
  if (!ruleSet) return null;
  const rules = byId(config, 'rules');
  const index = new MatcherIndex(config);
  return {
    name,
    rules: textsOf(ruleSet.ruleIDs).map((id) => {
      const { description, matcherIDs } = rules.get(id) ?? {};
      return {
        id,
        ...(typeof description === 'string' && description.trim() !== '' && { description }),
        matchers: textsOf(matcherIDs).map((matcherId) => index.matcher(matcherId)),
      };
    }),
  };
}

const MAX_DEPTH = 8;

class MatcherIndex {
  readonly #matchers: ReadonlyMap<string, Members>;
  readonly #transformers: ReadonlyMap<string, Members>;
  readonly #resolvers: ReadonlyMap<string, Members>;

  constructor(config: Members) {
    this.#matchers = byId(config, 'matchers');
    this.#transformers = byId(config, 'transformers');
    this.#resolvers = byId(config, 'resolvers');
  }

  matcher(id: string, depth = 0): IndexedMatcher {
    const matcher = this.#matchers.get(id);
    if (!matcher || depth > MAX_DEPTH) return { fields: [], keyFields: [], optional: false, opaque: true };
    const attributes = objectOf(matcher.attributes);
    if (matcher.type === 'orempty' && typeof attributes.matcherID === 'string') {
      return { ...this.matcher(attributes.matcherID, depth + 1), optional: true };
    }
    const resolverIds = [
      attributes.resolverID,
      attributes.latResolverID,
      attributes.lngResolverID,
      ...listOf(attributes.features).map((feature) => objectOf(feature).resolverID),
    ];
    const found: Found = { fields: new Set(), keyFields: new Set(), isOpaque: false, visited: new Set() };
    for (const resolverId of textsOf(resolverIds)) this.#walk({ id: resolverId, pin: undefined, isKey: true }, found);
    return {
      fields: [...found.fields].sort(),
      keyFields: [...found.keyFields].sort(),
      optional: attributes.mustExist === false,
      opaque: found.isOpaque || found.keyFields.size === 0,
    };
  }

  /** Follows what is compared back to the fields that it is made of. */
  #walk({ id, pin, isKey }: Node, found: Found): void {
    const visit = JSON.stringify([id, pin, isKey]);
    if (found.visited.has(visit)) return;
    found.visited.add(visit);
    const node = this.#transformers.get(id) ?? this.#resolvers.get(id);
    if (!node) {
      found.isOpaque = true;
      return;
    }
    const type = String(node.type);
    const { path, jqSyntax } = objectOf(node.attributes);
    if (type === 'field' && typeof path === 'string' && path !== '') {
      if (jqSyntax === true) found.isOpaque = true;
      for (const field of jqSyntax === true ? pathsIn(path) : [path]) {
        found.fields.add(field);
        if (isKey) found.keyFields.add(field);
      }
    }
    const follow = (reference: unknown, isKeyPath: boolean) => {
      const { sourceID, sourcePin } = objectOf(reference);
      if (typeof sourceID !== 'string') return;
      this.#walk({ id: sourceID, pin: typeof sourcePin === 'string' ? sourcePin : undefined, isKey: isKeyPath }, found);
    };
    follow(node.inputPin, isKey);
    const pins = objectOf(node.inputPins);
    for (const [name, reference] of Object.entries(pins)) {
      follow(reference, isKey && isKeyPin(type, name, pin, Object.keys(pins)));
    }
  }
}

/** A part of the engine's pipeline, reached through one of its outputs. */
interface Node {
  id: string;
  pin: string | undefined;
  /** What comes from it is compared itself. */
  isKey: boolean;
}

interface Found {
  fields: Set<string>;
  keyFields: Set<string>;
  isOpaque: boolean;
  visited: Set<string>;
}

/** The fields named in a jq expression: `.address.city` of `(.address.city // "") | ascii_downcase`. */
function pathsIn(expression: string): string[] {
  return [...expression.matchAll(/(?<![\w)\]])\.([A-Za-z_]\w*(?:\.[A-Za-z_]\w*)*)/g)].map(([, path]) => path!);
}

const KEY_PINS: Readonly<Record<string, readonly string[]>> = {
  normalizephonenumber: ['number'],
  normalizename: ['default', 'firstName', 'middleName', 'lastName'],
  normalizecompany: ['default'],
  normalizecountry: ['default'],
};

/** Whether an input of a transformer holds the value itself, and not only what helps to read it. */
export function isKeyPin(type: string, pin: string, outputPin: string | undefined, pins: readonly string[]): boolean {
  if (type === 'normalizeaddress') return outputPin === undefined || !pins.includes(outputPin) || pin === outputPin;
  return !Object.hasOwn(KEY_PINS, type) || KEY_PINS[type]!.includes(pin);
}

export function fieldsOfRule({ matchers }: IndexedRule): string[] {
  return [...new Set(matchers.flatMap(({ fields }) => fields))].sort();
}

/** Whether a rule can match a search by these fields; null when the configuration doesn't tell. */
export function ruleCanFire({ matchers }: IndexedRule, mappedFields: ReadonlySet<string>): boolean | null {
  const left = matchers.filter(({ optional, keyFields }) => !optional && !keyFields.some((id) => mappedFields.has(id)));
  if (left.some(({ opaque }) => !opaque)) return false;
  return left.length > 0 ? null : true;
}
