/*
 * Builds the page that ends a sign-in as one string of HTML, with its styles and its mark inline.
 * Success or failure is turned into a single word, which selects the colour and shape of the mark
 * and also the translated title and body.
 */
import { t } from '../i18n.ts';

/**
 * The paths are drawn for the 24 by 24 view box of the svg below: a tick and a cross.
 */
const MARKS = {
  success: { color: '#e5302c', path: 'M20 6 9 17l-5-5' },
  error: { color: '#8a8a8a', path: 'M18 6 6 18M6 6l12 12' },
};

/** What the browser shows when the sign-in has ended. It loads nothing: its server is gone by then. */
export function renderCallbackPage(isSignedIn: boolean): string {
  // Also a part of the translation keys: true leads to main.authCallback.successTitle and
  // successBody. Renaming one of these words means renaming the key in MARKS and the translations.
  const outcome = isSignedIn ? 'success' : 'error';
  const { color, path } = MARKS[outcome];
  const title = t(`main.authCallback.${outcome}Title`);
  return `<!doctype html>
<html lang="${t('main.authCallback.lang')}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<meta name="color-scheme" content="light dark">
<title>${title}</title>
<style>
  body { display: grid; place-content: center; justify-items: center; gap: 6px; height: 100vh; margin: 0; padding: 24px; box-sizing: border-box; background: #fff; color: #141821; font: 400 15px/22px system-ui, sans-serif; text-align: center }
  svg { width: 26px; margin-bottom: 14px; padding: 15px; border-radius: 50%; background: ${color}; fill: none; stroke: #fff; stroke-width: 2.5; stroke-linecap: round; stroke-linejoin: round }
  h1 { margin: 0; font-size: 22px; font-weight: 600; line-height: 30px; letter-spacing: -0.01em }
  p { margin: 0; color: #4a5261 }
  @media (prefers-color-scheme: dark) { body { background: #0a0d14; color: #e8ebf1 } p { color: #aab2c0 } }
</style>
<svg viewBox="0 0 24 24" aria-hidden="true"><path d="${path}"/></svg>
<h1>${title}</h1>
<p>${t(`main.authCallback.${outcome}Body`)}</p>
</html>`;
}
