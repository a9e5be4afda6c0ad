import { expect, it } from 'vitest';
import { webAddress } from './other-programs.ts';

it('lets only addresses of the web out', () => {
  expect(webAddress('HTTPS://example.org/a b?c="d"')).toBe('https://example.org/a%20b?c=%22d%22');
  for (const address of ['file:///etc/passwd', 'javascript:alert(1)', 'mailto:a@example.org', '--help', '']) {
    expect(() => webAddress(address)).toThrow('is not an address of the web');
  }
});
