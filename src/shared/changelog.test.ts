/*
 * Runs `parseChangelog` over a small change log with CRLF line ends, and over an empty text.
 */
import { expect, it } from 'vitest';
import { parseChangelog } from './changelog.ts';

it('reads each release with its notes', () => {
  const text = [
    '# Changes',
    'All of them.',
    '## Unreleased  ',
    '## [1.21.0] - 2026-03-01',
    '',
    '### New',
    '- Screening',
    '',
    '## v1.20.0-beta.1+7 (spring)',
    '##No heading',
  ].join('\r\n');
  // Lines before the first heading belong to no release and vanish. "##No heading" lacks the space
  // after its hashes, so it stays body text.
  expect(parseChangelog(text)).toEqual([
    { version: 'Unreleased', title: 'Unreleased', body: '' },
    { version: '1.21.0', date: '2026-03-01', title: '[1.21.0] - 2026-03-01', body: '### New\n- Screening' },
    { version: '1.20.0-beta.1+7', title: 'v1.20.0-beta.1+7 (spring)', body: '##No heading' },
  ]);
  expect(parseChangelog('')).toEqual([]);
});
