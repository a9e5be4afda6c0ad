/*
 * Pins down how much of a failure's text reaches the user. The first table covers failed bridge
 * calls, the second engine refusals, which go through the same cuts and then lose one more prefix.
 */
import { expect, it } from 'vitest';
import { engineErrorMessage, ipcErrorMessage } from './ipc-error-message.ts';

// Prefixes go once and only from the front, so "Error: Error: twice" keeps its second "Error: ". A
// path in brackets goes only from the very end, which leaves the port message whole.
it.each([
  [
    new Error(
      "Error invoking remote method 'saas:call': SaasApiError: The domain is taken. (path: createOrganization)",
    ),
    'The domain is taken.',
  ],
  [new Error('Error: Error: twice'), 'Error: twice'],
  [new Error('Port 80 (path: a) is taken.'), 'Port 80 (path: a) is taken.'],
  ['plain text', 'plain text'],
])('%s', (error, message) => {
  expect(ipcErrorMessage(error)).toBe(message);
});

// After "input" the pattern takes only ".name" or "[0]" steps and then ": ", so "inputs are
// closed" stays as it is.
it.each([
  ['vandrel.entity_busy: the entity is being reviewed', 'the entity is being reviewed'],
  ['input.verdicts[0].b: the record "x" isn\'t part of this review', 'the record "x" isn\'t part of this review'],
  ['input: nothing', 'nothing'],
  ['inputs are closed: try later', 'inputs are closed: try later'],
])('says "%s" without what is for programs', (message, expected) => {
  expect(engineErrorMessage(new Error(message))).toBe(expected);
});
