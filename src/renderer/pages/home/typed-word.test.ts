/*
 * Feeds each answer of nextTyping back in as its next input for twelve steps and checks the summed
 * time of each visible change.
 */
import { expect, it } from 'vitest';
import { nextTyping } from './typed-word.ts';

it('types, holds and deletes each word, and begins again after the last', () => {
  let typing = { text: '', word: 0, isDeleting: false };
  let time = 0;
  const shown: string[] = [];
  for (let step = 0; step < 12; step++) {
    const next = nextTyping(typing, ['Ab', 'C'], { typeMs: 95, deleteMs: 45, holdMs: 1300 });
    time += next.afterMs;
    // A hold leaves the text alone and shows only in the time: 190 + 1300 + 45 = 1535.
    if (next.typing.text !== typing.text) shown.push(`${time} ${next.typing.text}`);
    typing = next.typing;
  }
  expect(shown).toEqual(['95 A', '190 Ab', '1535 A', '1580 ', '1675 C', '3020 ', '3115 A', '3210 Ab']);
});
