/*
 * Renders single rows to static markup with German translations and checks that counts appear with
 * German separators, while importing, with failures and when done.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, it } from 'vitest';
import { setFormatterLocale } from '../../../../../shared/format.ts';
import { startTranslations } from '../../../../lib/i18n.ts';
import { SampleFileRow } from './SampleFileRow.tsx';
import type { SampleFileState } from './sample-runs.ts';

// The texts have to be loaded before the first row renders.
await startTranslations('de');

// In the second case, 100 added and 1,100 failed make the 1,200 processed.
it.each<[Partial<SampleFileState>, string]>([
  [{ status: 'running', phase: 'submitting', recordsAdded: 1200 }, '1.200/1.386 importiert'],
  [
    { status: 'running', phase: 'submitting', recordsAdded: 100, recordsFailed: 1100 },
    '1.200/1.386 importiert · 1.100 fehlgeschlagen',
  ],
  [{ status: 'done', recordsAdded: 1386 }, 'Fertig · 1.386 Datensätze'],
])('tells how far a file is, in the numbers of the page: %o', (state, text) => {
  // The number format is set apart from the translations and is shared, so it is put back at the
  // end.
  setFormatterLocale('de');
  const file = { fileName: 'crm.csv', recordsAdded: 0, recordsFailed: 0, totalRecords: 1386, ...state };
  expect(renderToStaticMarkup(<SampleFileRow file={file as SampleFileState} />)).toContain(text);
  setFormatterLocale('en');
});
