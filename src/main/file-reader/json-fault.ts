import { FileProblem } from './file-problem.ts';

/** A text in quotes, or where a value should begin and none does. */
const NO_VALUE = /"[^"\\]*(?:\\.[^"\\]*)*"|(?:^|[,:]|\[(?!\s*\]))\s*(?!["{[\s]|-?\d|true|false|null)/gs;
const SHOWN = 20;

/** Says what is wrong with a JSON document, and where, by the error that its parser gave. */
export function jsonFault(text: string, { message }: Error): FileProblem {
  const at = faultPosition(text, message);
  const before = text.slice(0, at).trimEnd();
  const after = text.slice(at).trimStart();
  if (after === '') return new FileProblem('jsonCutOff', { line: placeOf(before).line });
  if (before.endsWith(',') && /^[\]},]/.test(after)) return new FileProblem('jsonComma', placeOf(before.slice(0, -1)));
  const [shown = ''] = after.split('\n', 1);
  return new FileProblem('jsonBroken', {
    ...placeOf(text.slice(0, text.length - after.length)),
    text: shown.slice(0, SHOWN).trimEnd(),
  });
}

function faultPosition(text: string, message: string): number {
  const told = /at position (\d+)/.exec(message);
  if (told) return Number(told[1]);
  if (message === 'Unexpected end of JSON input') return text.length;
  // Of a character that stands in place of a value, the parser only shows what is around it.
  const found = text.matchAll(NO_VALUE).find(([match]) => !match.startsWith('"'));
  return found ? found.index + found[0].length : text.length;
}

/** Of what follows a text. */
function placeOf(text: string): { line: number; column: number } {
  return { line: text.split('\n').length, column: text.length - text.lastIndexOf('\n') };
}
