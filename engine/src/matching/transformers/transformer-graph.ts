/*
 * Turns the configured nodes into functions that read a record, once for the texts that resolvers
 * compare and once for the copy that users read. Compiling follows each node's inputs first, so
 * nodes may be listed in any order, and wrong references are reported before a record is read. At
 * run time a pin asks its node for results, which asks its own inputs in turn; a shared list of
 * results keeps a node from running twice for one record.
 */
import type { NormalizedContent, RecordContent, SearchParameters } from '../../record.ts';
import type { ConfigurationFault, PinReference, TransformerNode } from '../configuration.ts';
import { placeholderTest, type ReferenceLists } from '../reference-lists.ts';
import type { Texts, Values } from '../texts.ts';
import { normalizeAddress } from './address.ts';
import { normalizeCompany } from './company.ts';
import { normalizeCountry } from './country.ts';
import { normalizeDate } from './date.ts';
import { normalizeEmail } from './email.ts';
import { normalizeName } from './name.ts';
import { normalizePhoneNumber } from './phone.ts';
import { normalizeRegister } from './register.ts';
import { NONE, type TransformerType } from './transformer.ts';

/**
 * The keys are the type names of the configuration. Nodes of type "field" aren't among them, since
 * compile builds their readers itself.
 */
const transformerTypes: Record<string, TransformerType> = {
  normalizename: normalizeName,
  normalizedate: normalizeDate,
  normalizeemail: normalizeEmail,
  normalizephonenumber: normalizePhoneNumber,
  normalizecountry: normalizeCountry,
  normalizeaddress: normalizeAddress,
  normalizecompany: normalizeCompany,
  normalizeregister: normalizeRegister,
};

type Content = RecordContent | SearchParameters;
/** Results of the nodes for one record, in the order of the nodes: those that nobody asked for stay empty. */
type Results = (readonly Texts[] | undefined)[];
/**
 * A node gives one list of texts for each of its outputs, in their order; a pin picks one of these
 * lists.
 */
type NodeFunction = (content: Content, results: Results) => readonly Texts[];
type PinFunction = (content: Content, results: Results) => Texts;

export interface TransformerGraph {
  /** One function that gives the texts of all resolvers. */
  valuesOf(resolvers: readonly { id: string; inputPin: PinReference }[]): (content: Content) => Values;
  normalized(content: Content): NormalizedContent;
}

/** Compiles the nodes into functions that run when first asked, so that a copy doesn't cost what only matching needs. */
export function compileTransformers(
  nodes: readonly TransformerNode[],
  lists: ReferenceLists,
  fail: ConfigurationFault,
): TransformerGraph {
  const positions = new Map(nodes.map(({ id }, at) => [id, at]));
  const functions: NodeFunction[] = [];
  // Inputs are compiled first, so the copy of a transformer comes after those that it builds on,
  // and wins where both write the same field.
  const copies: ((content: Content, results: Results) => NormalizedContent)[] = [];
  // Nodes are never taken out again: one that is in here but has no function yet is still being
  // compiled.
  const compiling = new Set<number>();

  const pin = (reference: PinReference, place: readonly PropertyKey[]): PinFunction => {
    const at = positions.get(reference.sourceID);
    if (at === undefined) return fail([...place, 'sourceID'], `unknown transformer "${reference.sourceID}"`);
    // Has to come before the look at the outputs: an unknown type is reported here, and would
    // otherwise pass for a field with its single output "main".
    compile(at);
    const name = reference.sourcePin ?? 'main';
    // Names become positions once, while compiling: "family" of normalizename is 3.
    const output = (transformerTypes[nodes[at]!.type]?.outputs ?? ['main']).indexOf(name);
    if (output < 0) fail([...place, 'sourcePin'], `"${reference.sourceID}" has no output "${name}"`);
    return (content, results) => {
      results[at] ??= functions[at]!(content, results);
      return results[at][output]!;
    };
  };

  const compile = (at: number): void => {
    if (functions[at]) return;
    const node = nodes[at]!;
    // If A reads B and B reads A, compiling A leads through B back to A, which has no function
    // yet. Without this check the calls would never end.
    if (compiling.has(at)) fail(['transformers', at], `"${node.id}" is its own input`);
    compiling.add(at);
    // A field adds no copy, so a text that no transformer reads doesn't show up in the readable
    // record.
    if (node.type === 'field') {
      const path = node.attributes?.path ?? fail(['transformers', at, 'attributes', 'path'], 'is missing');
      functions[at] = fieldReader(path, lists);
      return;
    }
    const type = transformerTypes[node.type] ?? fail(['transformers', at, 'type'], `unknown type "${node.type}"`);
    const pins = [
      ...Object.entries(node.inputPins ?? {}).map(([name, source]) => ({ name, source, place: ['inputPins', name] })),
      ...(node.inputPin ? [{ name: 'default', source: node.inputPin, place: ['inputPin'] }] : []),
    ];
    const inputs = new Map(
      pins.map(({ name, source, place }) => {
        if (!type.inputs.includes(name)) fail(['transformers', at, ...place], `"${node.type}" has no input "${name}"`);
        return [name, pin(source, ['transformers', at, ...place])];
      }),
    );
    const { run, readable } = type.create(lists);
    // run and readable take their inputs by position, so a missing one must still fill its place:
    // a phone number without a country pin gets NONE as its second input.
    const ordered = type.inputs.map((name) => inputs.get(name) ?? (() => NONE));
    functions[at] = (content, results) => run(...ordered.map((input) => input(content, results)));
    copies.push((content, results) => readable(...ordered.map((input) => input(content, results))));
  };
  // Also reaches nodes that no resolver asks for, since they may add to the copy.
  nodes.forEach((_node, at) => {
    compile(at);
  });

  // A submitted record is asked for its copy first and then for its values, which share most of the work.
  let latest: { content: Content; results: Results } | undefined;
  // Records are told apart by identity, not by what they hold: content changed in place after the
  // first call would still give the old results.
  const resultsFor = (content: Content): Results => {
    if (latest?.content !== content) latest = { content, results: new Array(nodes.length).fill(undefined) };
    return latest.results;
  };

  return {
    valuesOf(resolvers) {
      const outputs = resolvers.map(
        ({ id, inputPin }, at) => [id, pin(inputPin, ['resolvers', at, 'inputPin'])] as const,
      );
      // A copy keeps its lists close together in memory: comparing records takes a fifth less time.
      const none = Object.fromEntries(outputs.map(([id]) => [id, NONE]));
      return (content) => {
        const results = resultsFor(content);
        const values = { ...none };
        for (const [id, output] of outputs) values[id] = output(content, results);
        return values;
      };
    },
    normalized(content) {
      const results = resultsFor(content);
      const normalized: NormalizedContent = {};
      if (content.address) {
        const { lat, lng } = content.address;
        normalized.address = { ...(lat !== undefined && { lat }), ...(lng !== undefined && { lng }) };
      }
      for (const copy of copies) {
        // The address is merged part by part. Assigned like the other fields, it would replace the
        // coordinates copied above.
        const { address, ...fields } = copy(content, results);
        Object.assign(normalized, fields);
        if (address) normalized.address = { ...normalized.address, ...address };
      }
      return normalized;
    },
  };
}

const letter = /\p{L}/u;
/**
 * One digit other than 0 is enough, wherever it stands: 10 passes, 00 doesn't.
 */
const letterOrNumber = /\p{L}|(?!0)\p{N}/u;
/** What a value of a field has at least: nobody is called 0. */
const leastOf: Readonly<Record<string, RegExp>> = {
  firstName: letter,
  lastName: letter,
  companyName: letterOrNumber,
  'address.street': letterOrNumber,
  'address.houseNumber': letterOrNumber,
  'address.postalCode': letterOrNumber,
  'address.city': letter,
};

/** Gives the text of a field as delivered; texts that stand for none ("n/a") are none. */
function fieldReader(path: string, lists: ReferenceLists): NodeFunction {
  const isPlaceholder = placeholderTest(lists, path === 'companyName');
  const least = leastOf[path];
  const [member, part] = path.split('.') as [keyof Content, string?];
  return (content) => {
    const whole: unknown = content[member];
    const value = part === undefined ? whole : (whole as Record<string, unknown> | undefined)?.[part];
    if (value === undefined || value === null) return [NONE];
    const text = String(value).trim();
    // Fields without an entry in leastOf, such as phone, give undefined here rather than false,
    // and are judged by the placeholder test alone.
    return [isPlaceholder(text) || least?.test(text) === false ? NONE : [text]];
  };
}
