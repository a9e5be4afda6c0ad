// Outlines of Lucide icons (ISC licence), in a square of 24: the page's icons are React components.
const OUTLINES = {
  home: 'M15 21v-8a1 1 0 0 0-1-1h-4a1 1 0 0 0-1 1v8M3 10a2 2 0 0 1 .709-1.528l7-6a2 2 0 0 1 2.582 0l7 6A2 2 0 0 1 21 10v9a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2z',
  desktop: 'M4 3h16a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H4a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2zM8 21h8M12 17v4',
  documents:
    'M6 22a2 2 0 0 1-2-2V4a2 2 0 0 1 2-2h8a2.4 2.4 0 0 1 1.704.706l3.588 3.588A2.4 2.4 0 0 1 20 8v12a2 2 0 0 1-2 2zM14 2v5a1 1 0 0 0 1 1h5M10 9H8M16 13H8M16 17H8',
  downloads: 'M12 15V3M21 15v4a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2v-4m4-5 5 5 5-5',
  drive:
    'M10 16h.01M2.212 11.577a2 2 0 0 0-.212.896V18a2 2 0 0 0 2 2h16a2 2 0 0 0 2-2v-5.527a2 2 0 0 0-.212-.896L18.55 5.11A2 2 0 0 0 16.76 4H7.24a2 2 0 0 0-1.79 1.11zM21.946 12.013H2.054M6 16h.01',
  folder:
    'M20 20a2 2 0 0 0 2-2V8a2 2 0 0 0-2-2h-7.9a2 2 0 0 1-1.69-.9L9.6 3.9A2 2 0 0 0 7.93 3H4a2 2 0 0 0-2 2v13a2 2 0 0 0 2 2Z',
  newFolder:
    'M12 10v6M9 13h6M20 20a2 2 0 0 0 2-2V8a2 2 0 0 0-2-2h-7.9a2 2 0 0 1-1.69-.9L9.6 3.9A2 2 0 0 0 7.93 3H4a2 2 0 0 0-2 2v13a2 2 0 0 0 2 2Z',
  file: 'M6 22a2 2 0 0 1-2-2V4a2 2 0 0 1 2-2h8a2.4 2.4 0 0 1 1.704.706l3.588 3.588A2.4 2.4 0 0 1 20 8v12a2 2 0 0 1-2 2zM14 2v5a1 1 0 0 0 1 1h5',
  up: 'm5 12 7-7 7 7M12 19V5',
  down: 'm5 12 7 7 7-7M12 5v14',
  choose: 'm6 9 6 6 6-6',
  close: 'M18 6 6 18M6 6l12 12',
};

/**
 * Taken from the outlines, so a name without a drawing is a type error and a new outline needs no
 * second entry.
 */
export type IconName = keyof typeof OUTLINES;

/**
 * Makes a new element at each call, since a node can stand in only one place in the document.
 */
export function icon(name: IconName): SVGElement {
  // Needs the SVG namespace: plain createElement would make an unknown HTML element that draws
  // nothing.
  const svg = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  svg.setAttribute('viewBox', '0 0 24 24');
  // Hidden from screen readers, so whatever holds the icon has to bring its own text or label, as
  // the dialog's square buttons do.
  svg.setAttribute('aria-hidden', 'true');
  // The path must share the namespace of its parent for the same reason.
  const path = document.createElementNS(svg.namespaceURI!, 'path');
  path.setAttribute('d', OUTLINES[name]);
  svg.append(path);
  return svg as SVGElement;
}
