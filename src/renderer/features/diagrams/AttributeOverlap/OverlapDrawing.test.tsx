/*
 * Renders the drawing to static markup from a real layout and counts the labels that come out.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, it } from 'vitest';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { startTranslations } from '../../../lib/i18n.ts';
import { LocaleProvider } from '../../../providers/LocaleProvider.tsx';
import { layOutOverlap } from './lay-out-overlap.ts';
import { OverlapDrawing } from './OverlapDrawing.tsx';

// Static markup is rendered once and never updated, so the texts have to be there before.
await startTranslations('en');
const config: SchemaConfig = { id: 'custom', label: '', summaryFields: [], fields: [] };
/**
 * Name and city are the same for all records of a list, which makes one high bar each; the phones
 * differ, which makes many small ones.
 */
const recordsOf = (name: string, count: number) =>
  Array.from({ length: count }, (_, at) => ({ id: `${name}${at}`, source: '', name, city: 'Kiel', phone: `${at}` }));

it('keeps the values in view when the other entity is filtered away, and names a long bar near both of its ends', () => {
  const recordsA = recordsOf('Anna', 400);
  const namesWith = (recordsB: ReturnType<typeof recordsOf>) => {
    const layout = layOutOverlap({ recordsA, recordsB, axisIds: ['name', 'city', 'phone'], config });
    const html = renderToStaticMarkup(
      <LocaleProvider start={undefined}>
        <svg aria-hidden>
          <OverlapDrawing
            layout={layout}
            zoom={1}
            inView={{ from: -500, to: 500 }}
            isCompared
            onTip={() => {}}
            onPick={() => {}}
          />
        </svg>
      </LocaleProvider>,
    );
    // Only text that fills an element counts, so names within an aria-label are left out.
    return html.match(/(?<=>)(Anna|Berta)(?=<)/g);
  };
  // Anna's bar is higher than one label step of 340 and bears two labels; Berta's fits into one.
  expect(namesWith(recordsOf('Berta', 300))).toEqual(['Anna', 'Anna', 'Berta']);
  expect(namesWith([])).toEqual(['Anna', 'Anna']);
});
