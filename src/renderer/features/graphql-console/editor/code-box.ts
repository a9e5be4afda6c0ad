import { Compartment, EditorState, type Extension, type Text } from '@codemirror/state';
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

/** The change that makes a box hold another text; none when it does already. */
export function replacement(doc: Text, text: string) {
  const insert = EditorState.create({}).toText(text);
  return insert.eq(doc) ? undefined : { from: 0, to: doc.length, insert };
}
