/*
 * Bundles what a query box needs: the grammar, completion, linting and hover texts. The schema
 * lives in the editor's state, where the hover reads it anew each time, so a schema that is set
 * later works without building the box again. Paths of a record are offered as a further
 * completion source of the same language.
 */
import { autocompletion } from '@codemirror/autocomplete';
import { foldNodeProp, LanguageSupport } from '@codemirror/language';
import type { Extension } from '@codemirror/state';
import { hoverTooltip } from '@codemirror/view';
import { completion, getSchema, graphqlLanguage, lint, offsetToPos, stateExtensions } from 'cm6-graphql';
import type { GraphQLSchema } from 'graphql';
import { getHoverInformation } from 'graphql-language-service';
import { recordFieldCompletions } from './record-paths.ts';

/** Blocks fold by their brackets alone: the grammar would fold those too that nothing closes. */
const language = graphqlLanguage.configure({ props: [foldNodeProp.add(() => () => null)] });

/** What a query box knows of its language and of the connection's schema. */
export function graphqlSupport(schema: GraphQLSchema | null): Extension {
  return [
    new LanguageSupport(language),
    stateExtensions(schema ?? undefined),
    completion,
    lint,
    graphqlLanguage.data.of({ autocomplete: recordFieldCompletions }),
    // In the schema's order, not by name.
    autocompletion({ activateOnTyping: true, icons: false, compareCompletions: () => 0 }),
    schemaHover,
  ];
}

/**
 * Without a schema, or where the language service has nothing to say, no tooltip opens.
 */
const schemaHover = hoverTooltip(({ state }, pos) => {
  const schema = getSchema(state);
  if (!schema) return null;
  const text = getHoverInformation(schema, state.doc.toString(), offsetToPos(state.doc, pos));
  if (typeof text !== 'string' || text === '') return null;
  // The part before the first blank line is the signature. From `a: Int`, `One.` and `Two.`,
  // parted by blank lines, the last two are joined again as documentation.
  const [signature = '', ...documentation] = text.split('\n\n');
  return {
    pos,
    create: () => {
      const dom = document.createElement('div');
      dom.className = 'gql-cm-hover';
      dom.append(line('gql-cm-hover-sig', signature));
      if (documentation.length > 0) dom.append(line('gql-cm-hover-doc', documentation.join('\n\n')));
      return { dom };
    },
  };
});

function line(className: string, text: string): HTMLElement {
  const element = document.createElement('div');
  element.className = className;
  // Set as text, so markup in a schema's description shows as it was written.
  element.textContent = text;
  return element;
}
