/** As the page shows a text: white space of any kind and length is one blank. */
const shown = (text: string) => text.replace(/\s+/g, ' ').trim();

/** Whether somebody has typed the name that they were shown, to confirm what can't be undone. */
export function matchesShownName(typed: string, expected: string): boolean {
  return shown(expected) !== '' && shown(typed) === shown(expected);
}
