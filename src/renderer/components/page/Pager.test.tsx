/*
 * Renders the pager to static HTML and boils it down to one line of its buttons and position, so
 * each case can state order, presence and disabled state in a single string. No browser is needed,
 * and no click is tried.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, it } from 'vitest';
import { startTranslations } from '../../lib/i18n.ts';
import { Pager, type PagerProps } from './Pager.tsx';

// Awaited at the top level, so the English texts are there before a test renders.
await startTranslations('en');
const steps = { onPrevious() {}, onNext() {}, previousLabel: 'Previous', nextLabel: 'Next' };
const action = { label: 'Queue', onClick() {} };

/** Its parts in order: what is in brackets can't be clicked. */
function parts(props: Pick<PagerProps, 'current' | 'total' | 'action' | 'disabled'>): string {
  const html = renderToStaticMarkup(<Pager {...steps} {...props} />);
  // Matches either a button, skipping a leading svg, or the position's text. A position match
  // leaves the button groups undefined, which is how the two are told apart.
  return [...html.matchAll(/<button([^>]*)>(?:<svg.*?<\/svg>)?([^<]*)|class="vr-pager-position">([^<]*)/g)]
    .map(([, attributes, text, position]) => {
      if (attributes === undefined) return position;
      // A button with an `aria-label` goes by it, others by their text. The pattern takes one word
      // only, so the labels above have no spaces.
      const name = /aria-label="(\w+)"/.exec(attributes)?.[1] ?? text;
      return attributes.includes('disabled') ? `(${name})` : name;
    })
    .join(' ');
}

// With `current` 0 the position and both steps vanish, and `action` alone remains. With `action`
// the position comes before the steps instead of between them.
it.each([
  ['the first', { current: 1, total: 3 }, '(Previous) 1 of 3 Next'],
  ['the last', { current: 3, total: 3 }, 'Previous 3 of 3 (Next)'],
  ['the first of none', { current: 1, total: 0 }, '(Previous) 1 of 0 (Next)'],
  ['no position', { current: 0, total: 3 }, ''],
  ['no position, but a way back', { current: 0, total: 3, action }, 'Queue'],
  ['both', { current: 2, total: 3, action }, 'Queue 2 of 3 Previous Next'],
  ['all off', { current: 2, total: 3, action, disabled: true }, '(Queue) 2 of 3 (Previous) (Next)'],
])('%s', (_case, props, expected) => {
  expect(parts(props)).toBe(expected);
});
