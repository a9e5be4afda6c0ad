import {
  type ChangeSpec,
  Compartment,
  EditorState,
  type Extension,
  Text,
  type TransactionSpec,
} from '@codemirror/state';
import { EditorView, lineNumbers } from '@codemirror/view';
import { type RefCallback, useCallback, useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { useLatestCallback } from '../../../lib/use-latest-callback.ts';
import { bracketFolding, type CodeLanguage, foldTexts } from './folding.ts';
import { consoleTheme } from './theme.ts';

const foldSlot = new Compartment();

/** What every box of the console has. */
export function codeBox(language: CodeLanguage): Extension {
  return [lineNumbers(), bracketFolding(language), EditorState.tabSize.of(2), foldSlot.of(foldTexts()), consoleTheme];
}

/** An editor that lives as long as its element; `start` gives it its first text and its abilities. */
export function useCodeBox(start: () => { doc: string; extensions: Extension }) {
  const view = useRef<EditorView>(null);
  const startLatest = useLatestCallback(start);
  const mount: RefCallback<HTMLElement> = useCallback(
    (parent) => {
      if (!parent) return;
      const editor = new EditorView({ ...startLatest(), parent });
      view.current = editor;
      return () => {
        view.current = null;
        editor.destroy();
      };
    },
    [startLatest],
  );

  const { i18n } = useTranslation();
  const language = useRef(i18n.language);
  useEffect(() => {
    if (language.current === i18n.language) return;
    language.current = i18n.language;
    view.current?.dispatch({ effects: foldSlot.reconfigure(foldTexts()) });
  }, [i18n.language]);
  return { view, mount };
}

/** What makes a box hold another text and show it from its top; nothing when it holds it already. */
export function replacement({ doc }: EditorState, text: string): TransactionSpec | undefined {
  const next = Text.of(text.split(/\r\n?|\n/));
  if (next.eq(doc)) return;
  // Who has lines indented anew keeps the cursor, the folds and the place.
  const changes = indentation(doc, next);
  if (changes) return { changes };
  return {
    changes: { from: 0, to: doc.length, insert: next },
    selection: { anchor: 0 },
    effects: EditorView.scrollIntoView(0, { yMargin: 20 }),
  };
}

/** The lines that differ, if none does in more than the blanks round it. */
function indentation(doc: Text, next: Text): ChangeSpec | undefined {
  if (doc.lines !== next.lines) return;
  const changes: { from: number; to: number; insert: string }[] = [];
  for (let number = 1; number <= doc.lines; number++) {
    const { from, to, text } = doc.line(number);
    const insert = next.line(number).text;
    if (text.trim() !== insert.trim()) return;
    if (text !== insert) changes.push({ from, to, insert });
  }
  return changes;
}
