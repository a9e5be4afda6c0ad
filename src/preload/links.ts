import { isDownload } from './downloads.ts';

/** Only addresses of the web leave the window, and only to the system browser. */
function outsideAddress(address: string): string | undefined {
  const url = URL.parse(address, location.href);
  const isWeb = url?.protocol === 'http:' || url?.protocol === 'https:';
  return url && isWeb && url.origin !== location.origin ? url.href : undefined;
}

export interface LinkTargets {
  openOutside(address: string): void;
  save(download: HTMLAnchorElement): void;
}

/** Keeps the window on its page: links to other sites open in the system browser, new windows never do. */
export function guardLinks({ openOutside, save }: LinkTargets): void {
  const open = (address: string) => {
    const outside = outsideAddress(address);
    if (outside) openOutside(outside);
  };

  window.open = (address) => {
    if (address) open(String(address));
    return null;
  };

  const follow = (event: MouseEvent) => {
    const link = event.composedPath().find((target) => target instanceof HTMLAnchorElement && target.href !== '');
    if (!(link instanceof HTMLAnchorElement)) return;
    if (isDownload(link)) {
      event.preventDefault();
      save(link);
      return;
    }
    const isOwnPage = link.href.split('#')[0] === location.href.split('#')[0];
    const wantsNewWindow = event.button !== 0 || event.ctrlKey || event.metaKey || event.shiftKey || link.target !== '';
    if (isOwnPage && !wantsNewWindow) return;
    event.preventDefault();
    open(link.href);
  };
  addEventListener('click', follow, true);
  addEventListener('auxclick', follow, true);
}
