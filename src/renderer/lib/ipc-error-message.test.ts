import { expect, it } from 'vitest';
import { ipcErrorMessage } from './ipc-error-message.ts';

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
