/** Twice the pixels of the layout, so that a picture stays sharp on fine screens and in print. */
const DENSITY = 2;
/** What the browser's canvas takes at most: pixels on a side, and all together. */
const MAX_SIDE = 65_535;
const MAX_AREA = 2 ** 28;

export type PictureSize = { width: number; height: number };

/**
 * Draws a copy of something on the page as a PNG image: the browser itself lays it out again, inside an SVG image that
 * brings along the page's stylesheets and the typefaces in use. So tokens, themes and nested styles hold as they do on
 * screen, and thousands of marks take no longer than their drawing, where writing each element's computed style into
 * the copy takes seconds. `parent` says where in the page the copy stands for the styles.
 *
 * Nothing here waits for a frame or a timer, since a minimised window has none.
 */
export async function drawPicture(
  copy: HTMLElement,
  parent: Element,
  { width, height }: PictureSize,
  background?: string,
): Promise<Blob | null> {
  if (width <= 0 || height <= 0) return null;
  let content = copy;
  for (let ancestor: Element | null = parent; ancestor; ancestor = ancestor.parentElement) {
    const shell = ancestor.cloneNode(false) as HTMLElement;
    shell.style.display = 'contents';
    shell.append(content);
    content = shell;
  }
  const style = document.createElement('style');
  style.textContent = [...(await stylesheets()), ...(await usedTypefaces()), STILL].join('\n');

  const svg = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  // The styles ask for the width of the window, not for that of the part drawn.
  svg.setAttribute('width', `${Math.max(width, window.innerWidth)}`);
  svg.setAttribute('height', `${Math.max(height, window.innerHeight)}`);
  svg.setAttribute('class', document.documentElement.className);
  const stage = document.createElementNS(svg.namespaceURI, 'foreignObject');
  stage.setAttribute('width', '100%');
  stage.setAttribute('height', '100%');
  stage.append(style, content);
  svg.append(stage);

  const image = await loadImage(new Blob([validXml(new XMLSerializer().serializeToString(svg))], { type: SVG_TYPE }));
  const density = Math.min(DENSITY, MAX_SIDE / width, MAX_SIDE / height, Math.sqrt(MAX_AREA / (width * height)));
  const canvas = new OffscreenCanvas(Math.floor(width * density), Math.floor(height * density));
  const context = canvas.getContext('2d', { willReadFrequently: true })!; // graphics cards take smaller pictures only
  if (background) {
    context.fillStyle = background;
    context.fillRect(0, 0, canvas.width, canvas.height);
  }
  context.scale(density, density);
  context.drawImage(image, 0, 0);
  return canvas.convertToBlob({ type: 'image/png' });
}

const SVG_TYPE = 'image/svg+xml';

/** A picture shows where movements lead to, not their first frame. */
const STILL = '*, ::before, ::after { animation: none !important; transition: none !important; }';

/** Imported data may hold control characters, with which no XML can be read. */
function validXml(xml: string): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what it looks for
  return xml.replace(/[\0-\x08\x0b\x0c\x0e-\x1f\ufffe\uffff]/g, '');
}

async function loadImage(data: Blob): Promise<HTMLImageElement> {
  const image = new Image();
  const loaded = new Promise<void>((resolve, reject) => {
    image.onload = () => resolve();
    image.onerror = () => reject(new Error('The copy of the page could not be drawn'));
  });
  image.src = await dataUrl(data); // from an object address, the canvas would refuse to give its picture away
  await loaded;
  return image;
}

export function dataUrl(data: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(data);
  });
}

const files = new Map<string, Promise<Blob>>();

/** Styles and typefaces stay the same while the page lives. */
function fileAt(url: string): Promise<Blob> {
  const file = files.get(url) ?? fetch(url).then((response) => response.blob());
  files.set(url, file);
  file.catch(() => files.delete(url));
  return file;
}

const TYPEFACES = /@font-face\s*\{[^}]*\}/g;

/** As they were written: the browser's own wording loses what a shorthand with tokens says. */
async function stylesheets(): Promise<string[]> {
  const texts = Array.from(document.styleSheets, async ({ href, ownerNode }) =>
    href ? (await fileAt(href)).text() : (ownerNode?.textContent ?? ''),
  );
  return (await Promise.all(texts)).map((text) => text.replace(TYPEFACES, ''));
}

/** The few typeface files that the page shows, of the many that names in all scripts may need. */
async function usedTypefaces(): Promise<string[]> {
  const faces = [...document.fonts];
  await Promise.allSettled(faces.filter(({ status }) => status === 'loading').map(({ loaded }) => loaded));
  const rules = Array.from(document.styleSheets, ({ cssRules }) => [...cssRules]).flat();
  // The browser lists the faces in the order of their rules.
  const used = rules
    .filter((rule) => rule instanceof CSSFontFaceRule)
    .filter((_, at) => faces[at]?.status === 'loaded');
  return Promise.all(
    used.map(async (rule) => {
      const [, address = ''] = /url\("([^"]*)"\)/.exec(rule.cssText) ?? [];
      const url = new URL(address, rule.parentStyleSheet?.href ?? location.href);
      return rule.cssText.replace(address, await dataUrl(await fileAt(url.href)));
    }),
  );
}
