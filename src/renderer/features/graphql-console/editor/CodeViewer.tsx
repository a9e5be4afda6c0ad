/*
 * Shows JSON in a read-only CodeMirror box where chosen ids act as links. The box is built once
 * from the first props. Later changes of text, ids or language reach it through an effect that
 * swaps the painter and, if needed, the text. A click or key on a link finds its id in the
 * `data-eid` that the painter put there.
 */
import { defaultKeymap } from '@codemirror/commands';
import { Compartment, EditorState } from '@codemirror/state';
import { EditorView, keymap } from '@codemirror/view';
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { useLatestCallback } from '../../../lib/use-latest-callback.ts';
import { codeBox, replacement, useCodeBox } from './code-box.ts';
import { linePainter } from './painter.ts';
import { jsonTokens } from './tokens.ts';

export type CodeViewerProps = {
  /** JSON, with its values in lines of their own. */
  text: string;
  clickableIds: ReadonlySet<string>;
  onIdClick?: (id: string) => void;
};

const painterSlot = new Compartment();
const painterFor = (ids: ReadonlySet<string>) => linePainter((text) => jsonTokens(text, ids));

/** Shows an answer, in which the ids of entities are links. */
export function CodeViewer({ text, clickableIds, onIdClick }: CodeViewerProps) {
  const { i18n } = useTranslation();
  const painted = useRef({ text, clickableIds, language: i18n.language });

  // False leaves the event to the editor, so selecting text and its other keys go on working.
  const openId = useLatestCallback((event: Event) => {
    const link = event.target instanceof Element && event.target.closest<HTMLElement>('[data-eid]');
    if (!link) return false;
    event.preventDefault();
    onIdClick?.(link.dataset.eid!);
    return true;
  });
  const { view, mount } = useCodeBox(() => ({
    doc: text,
    extensions: [
      codeBox('json'),
      EditorState.readOnly.of(true),
      EditorView.editable.of(false),
      // Selects and copies the answer, not the page round it.
      EditorView.contentAttributes.of({ tabindex: '0' }),
      keymap.of(defaultKeymap),
      painterSlot.of(painterFor(clickableIds)),
      EditorView.domEventHandlers({
        click: openId,
        keydown: (event) => (event.key === 'Enter' || event.key === ' ') && openId(event),
      }),
    ],
  }));

  // The first run finds what the box was built with and stops there. The language counts too,
  // since the links' titles are translated when they are painted, so only a new painter brings
  // them in another language.
  useEffect(() => {
    const { current: last } = painted;
    const { language } = i18n;
    if (last.text === text && last.clickableIds === clickableIds && last.language === language) return;
    painted.current = { text, clickableIds, language };
    const box = view.current;
    box?.dispatch(replacement(box.state, text) ?? {}, {
      effects: painterSlot.reconfigure(painterFor(clickableIds)),
      sequential: true,
    });
  }, [view, text, clickableIds, i18n, i18n.language]);

  return <div ref={mount} className="gql-code" />;
}
