/*
 * Colours code by laying CodeMirror marks over the tokens that a tokenizer finds. Both painters
 * share one view plugin, which keeps its marks until an update makes them stale. They differ in
 * how much they read: the whole text after each edit, or just the drawn lines, and then also after
 * scrolling.
 */
import type { Range } from '@codemirror/state';
import { Decoration, type DecorationSet, type EditorView, ViewPlugin, type ViewUpdate } from '@codemirror/view';
import i18next from 'i18next';
import type { PaintedToken } from './tokens.ts';

type Tokenizer = (text: string) => PaintedToken[];

/**
 * One mark for each class, shared by its tokens.
 */
const tokenMarks = new Map<string, Decoration>();

function tokenMark({ cls, eid }: PaintedToken): Decoration {
  // A link carries its own id and a title in the language of the moment, so it isn't kept for
  // reuse.
  if (eid !== undefined) {
    const title = i18next.t('gqlConsole.response.openInExploration', { id: eid });
    return Decoration.mark({ class: cls, attributes: { 'data-eid': eid, role: 'link', tabindex: '0', title } });
  }
  let mark = tokenMarks.get(cls);
  if (!mark) {
    mark = Decoration.mark({ class: cls });
    tokenMarks.set(cls, mark);
  }
  return mark;
}

function marksOf(tokenize: Tokenizer, text: string, start: number): Range<Decoration>[] {
  // Tokens count from the start of the piece that was read: one at 4 to 9 in a piece that starts
  // at 120 is marked at 124 to 129. They must come in order, as `Decoration.set` isn't asked to
  // sort.
  return tokenize(text).map((token) => tokenMark(token).range(start + token.from, start + token.to));
}

/** The lines that are drawn, without those that are folded away. */
function drawnLines({ state: { doc }, visibleRanges }: EditorView): { from: number; to: number }[] {
  const blocks: { from: number; to: number }[] = [];
  for (const range of visibleRanges) {
    const from = doc.lineAt(range.from).from;
    const to = doc.lineAt(range.to).to;
    const last = blocks.at(-1);
    // Two ranges can lie in one line, with a hidden part between them. Both grow to the full line
    // here, and unmerged its tokens would be marked twice and out of order.
    if (last && from <= last.to) last.to = to;
    else blocks.push({ from, to });
  }
  return blocks;
}

/** Paints a whole text, since a string may have begun many lines above. */
export function tokenPainter(tokenize: Tokenizer) {
  return painter(
    ({ state }) => Decoration.set(marksOf(tokenize, state.doc.toString(), 0)),
    (update) => update.docChanged,
  );
}

/** Paints only what is drawn, where no token crosses a line: an answer may have a million of them. */
export function linePainter(tokenize: Tokenizer) {
  return painter(
    (view) =>
      Decoration.set(
        drawnLines(view).flatMap(({ from, to }) => marksOf(tokenize, view.state.doc.sliceString(from, to), from)),
      ),
    (update) => update.docChanged || update.viewportChanged,
  );
}

function painter(paint: (view: EditorView) => DecorationSet, isStale: (update: ViewUpdate) => boolean) {
  return ViewPlugin.fromClass(
    class {
      marks: DecorationSet;

      constructor(view: EditorView) {
        this.marks = paint(view);
      }

      update(update: ViewUpdate) {
        if (isStale(update)) this.marks = paint(update.view);
      }
    },
    { decorations: ({ marks }) => marks },
  );
}
