import {
  acceptCompletion,
  closeBrackets,
  closeBracketsKeymap,
  closeCompletion,
  completionKeymap,
  completionStatus,
} from '@codemirror/autocomplete';
import { defaultKeymap, history, historyKeymap, indentLess, isolateHistory } from '@codemirror/commands';
import { indentUnit } from '@codemirror/language';
import { Annotation, type Extension, Prec } from '@codemirror/state';
import { type Command, EditorView, keymap, tooltips } from '@codemirror/view';
import { getSchema, updateSchema } from 'cm6-graphql';
import type { GraphQLSchema } from 'graphql';
import { useEffect } from 'react';
import { useLatestCallback } from '../../../lib/use-latest-callback.ts';
import { codeBox, replacement, useCodeBox } from './code-box.ts';
import { graphqlSupport } from './graphql-support.ts';
import { linePainter, tokenPainter } from './painter.ts';
import { gqlTokens } from './tokens.ts';

export type CodeEditorProps = {
  value: string;
  /** Told of edits alone, not of a text that came as `value`. */
  onChange: (value: string) => void;
  onRun?: () => void;
  ariaLabel?: string;
  /** Makes it a box for queries, also while the schema isn't known yet. */
  schema?: GraphQLSchema | null;
};

/** Marks a change that brings the page's own text. */
const fromProps = Annotation.define<true>();

export function CodeEditor({ value, onChange, onRun, ariaLabel, schema }: CodeEditorProps) {
  const report = useLatestCallback(onChange);
  const run = useLatestCallback(() => onRun?.());
  const { view, mount } = useCodeBox(() => ({
    doc: value,
    extensions: [
      codeBox(schema === undefined ? 'json' : 'graphql'),
      editorBasics(run, ariaLabel),
      // A text of JSON ends in its line. One of a query may have begun far above what is drawn.
      schema === undefined ? linePainter(gqlTokens) : [tokenPainter(gqlTokens), graphqlSupport(schema)],
      EditorView.updateListener.of(({ docChanged, transactions, state }) => {
        const isEdit = transactions.some((change) => change.docChanged && !change.annotation(fromProps));
        if (docChanged && isEdit) report(state.doc.toString());
      }),
    ],
  }));

  useEffect(() => {
    const box = view.current;
    const change = box && replacement(box.state, value);
    // A step of its own: undoing it brings back just what was there.
    if (change) box.dispatch({ ...change, annotations: [fromProps.of(true), isolateHistory.of('full')] });
  }, [view, value]);

  useEffect(() => {
    const box = view.current;
    if (box && schema !== undefined && (getSchema(box.state) ?? null) !== schema)
      updateSchema(box, schema ?? undefined);
  }, [view, schema]);

  return <div ref={mount} className="gql-code" />;
}

const insertSpaces: Command = (view) => {
  view.dispatch(view.state.replaceSelection('  '), { scrollIntoView: true, userEvent: 'input.type' });
  return true;
};

function editorBasics(run: () => void, ariaLabel: string | undefined): Extension {
  return [
    history(),
    closeBrackets(),
    indentUnit.of('  '),
    tooltips({ parent: document.body }),
    EditorView.contentAttributes.of({
      spellcheck: 'false',
      autocapitalize: 'off',
      autocorrect: 'off',
      ...(ariaLabel && { 'aria-label': ariaLabel }),
    }),
    Prec.highest(
      keymap.of([
        {
          key: 'Mod-Enter',
          run: (view) => {
            closeCompletion(view);
            run();
            return true;
          },
        },
        {
          key: 'Tab',
          run: (view) => {
            if (completionStatus(view.state) !== 'active') return insertSpaces(view);
            acceptCompletion(view); // refuses for a moment after the list has opened
            return true;
          },
          shift: indentLess,
        },
      ]),
    ),
    keymap.of([...closeBracketsKeymap, ...completionKeymap, ...defaultKeymap, ...historyKeymap]),
  ];
}
