/*
 * Renders `Button` to static markup and compares strings, so no DOM is needed. The table checks
 * when a small button puts its text into a label span, the last test how `asChild` joins the
 * classes of button and child.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, it } from 'vitest';
import { Button } from './Button.tsx';

/**
 * Cuts off the outermost opening and closing tag and shortens the first label class, so that a
 * case states only the content: a small button around Copy comes out as one span of class `label`.
 */
const html = (button: React.ReactElement) =>
  renderToStaticMarkup(button)
    .replace(/^<(\w+)[^>]*>|<\/\w+>$/g, '')
    .replace('vr-button-label', 'label');

it.each([
  [
    'texts after an icon are one label',
    <Button key="1" size="sm">
      <i />
      {3} of {18}
    </Button>,
    '<i></i><span class="label">3 of 18</span>',
  ],
  [
    'a blank between icons is none',
    <Button key="2" size="sm">
      <i /> <i />
    </Button>,
    '<i></i> <i></i>',
  ],
  [
    'a height of its own keeps the text where it is',
    <Button key="3" size="sm" className="wide h-9">
      Copy
    </Button>,
    'Copy',
  ],
  [
    'other classes do not',
    <Button key="4" size="sm" className="with-h-9">
      Copy
    </Button>,
    '<span class="label">Copy</span>',
  ],
  [
    'a link keeps its own content',
    <Button key="5" size="sm" asChild>
      <a href="#top">Top</a>
    </Button>,
    'Top',
  ],
])('%s', (_case, button, content) => {
  expect(html(button)).toBe(content);
});

it('draws a link as a button, with the classes of both', () => {
  const link = (
    <Button variant="ghost" className="from-button" asChild>
      <a href="#top" className="from-link">
        Top
      </a>
    </Button>
  );
  // The button's classes come before the link's own, and no `type` reaches the anchor.
  expect(renderToStaticMarkup(link)).toBe(
    '<a href="#top" class="vr-button vr-button-ghost vr-button-size-default from-button from-link">Top</a>',
  );
});
