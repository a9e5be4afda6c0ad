/** A copy with what an element shows beside its attributes: scroll positions, typed values, drawn canvases, pictures. */
export function copyOnScreen(original: HTMLElement): HTMLElement {
  const copy = original.cloneNode(true) as HTMLElement;
  const originals = [original, ...original.querySelectorAll<HTMLElement>('*')];
  const copies = [copy, ...copy.querySelectorAll<HTMLElement>('*')];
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
    else if (from instanceof HTMLImageElement)
      (to as HTMLImageElement).src = pixelsOf(from, from.naturalWidth, from.naturalHeight);
    else if (from instanceof HTMLCanvasElement) to.replaceWith(imageOf(from));
  }
  return copy;
}

/** Open popups and dialogs lie over the page in a layer that only scripts can reach: here they do by their style. */
function keepOnTop(from: HTMLElement, to: HTMLElement): void {
  const { left, top, width, height } = from.getBoundingClientRect();
  to.removeAttribute('popover');
  to.style.cssText += `; position: fixed; inset: ${top}px auto auto ${left}px; z-index: 9999; margin: 0; translate: none;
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

/** The copy can't load anything, so its pictures go with it. */
function pixelsOf(picture: HTMLImageElement | HTMLCanvasElement, width: number, height: number): string {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  try {
    canvas.getContext('2d')!.drawImage(picture, 0, 0);
    return canvas.toDataURL();
  } catch {
    return ''; // from another site: the browser shows it, but gives it to no script
  }
}

function imageOf(canvas: HTMLCanvasElement): HTMLImageElement {
  const image = new Image();
  for (const { name, value } of canvas.attributes) image.setAttribute(name, value);
  const { width, height } = canvas.getBoundingClientRect();
  Object.assign(image.style, { width: `${width}px`, height: `${height}px` });
  image.src = pixelsOf(canvas, canvas.width, canvas.height);
  return image;
}
