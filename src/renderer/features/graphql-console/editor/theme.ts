/*
 * Styles a CodeMirror editor so that it blends into the page around it. One static object of rules
 * is built when the module loads, and `EditorView.theme` scopes each selector to the editors that
 * use it, with `&` standing for the editor's outer element. Selectors with `cm-` restyle parts
 * that CodeMirror and its extensions draw, and those with `gql-` style elements that need these
 * class names set on them. The rules for lint marks and diagnostics are partly generated: two
 * passes over SEVERITIES turn its entries into selectors, which are spread in among the
 * handwritten rules.
 */
import { EditorView } from '@codemirror/view';

/**
 * The keys have to be the names that CodeMirror's lint extension puts at the end of its classes.
 * The values are bare property names, since both generated groups wrap them in `var()` themselves.
 * The entry for `error` thus gives `.cm-lintRange-error` the decoration `underline wavy
 * var(--vr-red-hex) 1px`, and `.cm-diagnostic-error` the left border `var(--vr-red-hex)`. The lint
 * extension draws its own underline as a background image for each severity, so the generated
 * rules switch that off too; otherwise both lines would show.
 */
const SEVERITIES = { error: '--vr-red-hex', warning: '--vr-warning', info: '--vr-info' };

/** Colours are tokens, so one theme serves the light and the dark page. */
export const consoleTheme = EditorView.theme({
  '&': { height: '100%', minWidth: '0', backgroundColor: 'transparent' },
  '&.cm-focused': { outline: 'none' },
  '.cm-scroller': { fontFamily: 'var(--vr-font-mono)', lineHeight: '1.7' },
  '.cm-scroller::-webkit-scrollbar': { width: '12px', height: '12px' },
  '.cm-scroller::-webkit-scrollbar-thumb': {
    border: '3px solid transparent',
    borderRadius: '6px',
    background: 'var(--vr-border-strong) padding-box',
  },
  '.cm-content': { padding: '14px 0', color: 'var(--vr-fg)', caretColor: 'var(--vr-red-hex)', tabSize: '2' },
  '.cm-content ::selection, .cm-line::selection': {
    backgroundColor: 'color-mix(in srgb, var(--vr-red-hex) 22%, transparent)',
  },
  '.cm-line': { padding: '0 16px' },

  '.cm-gutters': {
    border: '0',
    borderRight: '1px solid var(--vr-border-soft)',
    backgroundColor: 'var(--gql-code-bg)', // the box's own: long lines are scrolled behind them
    color: 'var(--vr-fg-subtle)',
  },
  '.cm-gutter': { opacity: '0.6' },
  '.cm-lineNumbers .cm-gutterElement': { minWidth: '0', padding: '0 4px 0 14px' },
  '.cm-foldGutter .cm-gutterElement': { padding: '0 6px 0 2px', cursor: 'pointer' },
  '.gql-fold-marker': { display: 'grid', placeItems: 'center', height: '100%' },
  '.gql-fold-open': { visibility: 'hidden' },
  '.cm-gutters:hover .gql-fold-open': { visibility: 'visible' },
  '.gql-fold-marker:hover': { color: 'var(--vr-fg)' },
  '.cm-foldPlaceholder': {
    margin: '0 2px',
    padding: '0 4px',
    border: '1px solid var(--vr-border)',
    borderRadius: '4px',
    backgroundColor: 'var(--vr-surface-2)',
    color: 'var(--vr-fg-muted)',
  },

  '.cm-tooltip': {
    overflow: 'hidden',
    border: '1px solid var(--vr-border)',
    borderRadius: '8px',
    backgroundColor: 'var(--vr-surface)',
    color: 'var(--vr-fg)',
    boxShadow: 'var(--vr-shadow-l)',
  },
  '.cm-tooltip.cm-tooltip-autocomplete > ul': {
    minWidth: '260px',
    maxHeight: '300px',
    padding: '4px',
    fontFamily: 'var(--vr-font-mono)',
    fontSize: '12.5px',
  },
  '.cm-tooltip.cm-tooltip-autocomplete > ul > li': { padding: '5px 8px', borderRadius: '6px', lineHeight: '1.5' },
  '.cm-tooltip-autocomplete ul li[aria-selected]': { backgroundColor: 'var(--vr-surface-2)', color: 'var(--vr-fg)' },
  '.cm-completionMatchedText': { fontWeight: '600', textDecoration: 'none' },
  '.cm-completionDetail': { marginLeft: '12px', fontStyle: 'normal', color: 'var(--vr-fg-subtle)' },
  '.cm-tooltip.cm-completionInfo': {
    maxWidth: '360px',
    padding: '8px 10px',
    fontFamily: 'var(--vr-font-sans)',
    fontSize: '12px',
    lineHeight: '1.5',
  },

  '.gql-cm-hover': { maxWidth: '420px', padding: '8px 10px', fontSize: '12px', lineHeight: '1.5' },
  '.gql-cm-hover-sig': { fontFamily: 'var(--vr-font-mono)' },
  '.gql-cm-hover-doc': { marginTop: '4px', color: 'var(--vr-fg-muted)', whiteSpace: 'pre-wrap' },

  '.cm-lintRange': { backgroundImage: 'none' },
  ...Object.fromEntries(
    Object.entries(SEVERITIES).map(([severity, color]) => [
      `.cm-lintRange-${severity}`,
      { backgroundImage: 'none', textDecoration: `underline wavy var(${color}) 1px`, textUnderlineOffset: '3px' },
    ]),
  ),
  '.cm-lintRange-active': { backgroundColor: 'transparent' },
  '.cm-tooltip-lint': { padding: '0' },
  '.cm-diagnostic': {
    marginLeft: '0',
    padding: '6px 10px',
    borderLeft: '3px solid var(--vr-border)',
    fontSize: '12px',
    lineHeight: '1.5',
  },
  ...Object.fromEntries(
    Object.entries(SEVERITIES).map(([severity, color]) => [
      `.cm-diagnostic-${severity}`,
      { borderLeftColor: `var(${color})` },
    ]),
  ),
});
