import { codeFolding, foldGutter, foldKeymap, foldService } from '@codemirror/language';
import { EditorState, type Extension, type Text } from '@codemirror/state';
import { keymap } from '@codemirror/view';
import i18next from 'i18next';
import { type BracketPairs, bracketPairs, countEntries } from './brackets.ts';

export type CodeLanguage = 'graphql' | 'json';

/** The text that they were found in is the key: the editor asks for each line in view, and for each folded block. */
const knownPairs = new WeakMap<Text, { text: string; pairs: BracketPairs }>();

function pairsOf(doc: Text): { text: string; pairs: BracketPairs } {
  const known = knownPairs.get(doc);
  if (known) return known;
  const text = doc.toString();
  const found = { text, pairs: bracketPairs(text) };
  knownPairs.set(doc, found);
  return found;
}

interface Range {
  from: number;
  to: number;
}

/** What a line hides when it is folded: all between its first bracket that stays open and the one that closes it. */
export function bracketFoldRange({ doc }: EditorState, lineStart: number, lineEnd: number): Range | null {
  const { text, pairs } = pairsOf(doc);
  for (let at = lineStart; at < lineEnd; at++) {
    if (!'{[('.includes(text[at]!)) continue;
    const closer = pairs.get(at);
    if (closer !== undefined && closer > lineEnd) return { from: at + 1, to: closer };
  }
  return null;
}

/** What a folded block is said to hide; null when it has no entries. */
export function foldLabel({ doc }: EditorState, language: CodeLanguage, { from, to }: Range): string | null {
  const { text, pairs } = pairsOf(doc);
  const opener = text[from - 1];
  const { count, first } = countEntries(text, from - 1, to, pairs);
  if (count === 0) return null;
  const kind =
    opener === '['
      ? 'items'
      : language === 'json'
        ? 'properties'
        : opener === '{'
          ? 'fields'
          : first === 'variable'
            ? 'variables'
            : 'arguments';
  return i18next.t(`gqlConsole.editor.fold.${kind}`, { count });
}

export function bracketFolding(language: CodeLanguage): Extension {
  return [
    foldService.of(bracketFoldRange),
    codeFolding({
      preparePlaceholder: (state, range) => foldLabel(state, language, range),
      placeholderDOM: (view, onclick, label: string | null) => {
        const chip = document.createElement('span');
        chip.className = 'cm-foldPlaceholder';
        chip.textContent = label ?? '…';
        chip.ariaLabel = view.state.phrase('folded code');
        chip.title = view.state.phrase('unfold');
        chip.onclick = onclick;
        return chip;
      },
    }),
    keymap.of(foldKeymap),
  ];
}

/** The parts of folding that speak, in the language of the moment. */
export function foldTexts(): Extension {
  const text = (key: string) => i18next.t(`gqlConsole.editor.fold.${key}`);
  return [
    foldGutter({ markerDOM: (isOpen) => foldMarker(isOpen, text(isOpen ? 'foldTitle' : 'unfoldTitle')) }),
    EditorState.phrases.of({
      'folded code': text('placeholderAriaLabel'),
      unfold: text('unfoldTitle'),
      'Folded lines': text('foldedLines'),
      'Unfolded lines': text('unfoldedLines'),
      to: text('lineRangeTo'),
    }),
  ];
}

const CHEVRON_DOWN = 'm6 9 6 6 6-6';
const CHEVRON_RIGHT = 'm9 18 6-6-6-6';

function foldMarker(isOpen: boolean, title: string): HTMLElement {
  const marker = document.createElement('span');
  marker.className = `gql-fold-marker ${isOpen ? 'gql-fold-open' : 'gql-fold-closed'}`;
  marker.title = title;
  marker.innerHTML = `<svg width="12" height="12" viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="2" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true"><path d="${isOpen ? CHEVRON_DOWN : CHEVRON_RIGHT}"/></svg>`;
  return marker;
}
