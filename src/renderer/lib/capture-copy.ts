import { dataUrl } from './capture-picture.ts';

/** A copy with what an element shows beside its attributes: scroll positions, typed values, drawn canvases, pictures. */
export async function copyOnScreen(original: HTMLElement): Promise<HTMLElement> {
  const copy = original.cloneNode(true) as HTMLElement;
  const originals = [original, ...original.querySelectorAll<HTMLElement>('*')];
  const copies = [copy, ...copy.querySelectorAll<HTMLElement>('*')];
  const pictures: Promise<void>[] = [];
  for (const [at, from] of originals.entries()) {
    const to = copies[at]!;
    if (from instanceof SVGElement) continue;
    if (from.matches(':popover-open, :modal')) keepOnTop(from, to);
    if (from.scrollTop !== 0 || from.scrollLeft !== 0) scrollLike(from, to);
    if (from instanceof HTMLInputElement) {
      to.setAttribute('value', from.value);
      to.toggleAttribute('checked', from.checked);
    } else if (from instanceof HTMLTextAreaElement) to.textContent = from.value;
    else if (from instanceof HTMLOptionElement) to.toggleAttribute('selected', from.selected);
    else if (from instanceof HTMLCanvasElement) replaceCanvas(from, to);
    else if (from instanceof HTMLImageElement) pictures.push(embed(to as HTMLImageElement));
  }
  await Promise.all(pictures);
  return copy;
}

/** Open popups and dialogs lie over the page in a layer that only scripts can reach: here they do by their style. */
function keepOnTop(from: HTMLElement, to: HTMLElement): void {
  const { left, top, width, height } = from.getBoundingClientRect();
  to.removeAttribute('popover');
  to.style.cssText += `; position: fixed; inset: ${top}px auto auto ${left}px; z-index: 9999; margin: 0;
    width: ${width}px; height: ${height}px`;
  if (from instanceof HTMLDialogElement) to.style.boxShadow = '0 0 0 100vmax var(--vr-backdrop)';
}

/** No script runs where the copy is drawn, so a mark that wants to be seen does the scrolling. */
function scrollLike(from: HTMLElement, to: HTMLElement): void {
  if (getComputedStyle(from).position === 'static') to.style.position = 'relative';
  const mark = document.createElement('i');
  mark.style.cssText = `position: absolute; top: ${from.scrollTop}px; left: ${from.scrollLeft}px; scroll-initial-target: nearest`;
  to.append(mark);
}

function replaceCanvas(canvas: HTMLCanvasElement, copy: HTMLElement): void {
  const { width, height } = canvas.getBoundingClientRect();
  const image = new Image();
  for (const { name, value } of copy.attributes) image.setAttribute(name, value);
  image.src = canvas.toDataURL();
  image.style.width = `${width}px`;
  image.style.height = `${height}px`;
  copy.replaceWith(image);
}

/** What can't be read again, such as an avatar from another site, is left out. */
async function embed(image: HTMLImageElement): Promise<void> {
  if (image.src.startsWith('data:')) return;
  try {
    image.src = await dataUrl(await (await fetch(image.src)).blob());
  } catch {
    image.removeAttribute('src');
  }
}
