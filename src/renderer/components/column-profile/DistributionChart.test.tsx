// @vitest-environment jsdom
import { cleanup, render } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { buildProfileFromValues } from '../../../shared/column-profile.ts';
import { startTranslations } from '../../lib/i18n.ts';
import { LocaleProvider } from '../../providers/LocaleProvider.tsx';
import { DistributionChart } from './DistributionChart.tsx';

// Without this, what one case rendered would stay in the document during the next.
afterEach(cleanup);
// Awaited at module level, so the German words are loaded before a case renders.
await startTranslations('de');

it.each([
  ['abc', 'alle verschieden · 3 Werte'],
  ['aabcdefg', '+3 weitere'],
])('sums up the values of "%s" in the language of the page', (values, words) => {
  // Spreading the string gives one value per character: "abc" has three, all different, while
  // "aabcdefg" has seven distinct ones, three of which end up in the summing row.
  const { chart } = buildProfileFromValues([...values], 'string', 'eq');
  const { container } = render(
    <LocaleProvider start={{ preference: 'de', resolved: 'de' }}>
      <DistributionChart chart={chart} />
    </LocaleProvider>,
  );
  expect(container.textContent).toContain(words);
});

it.each([
  [['1941-05-16', '1969-02-28'], ['1940–1949', '1960–1969'], '1940er1960er'],
  [['2020-03-01', '2020-08-02'], ['März 2020', 'August 2020'], '2020-032020-08'],
])('names the times of %j in the language of the page', (values, times, axis) => {
  // 1941 and 1969 fall into the decade keys 194 and 196. The expected axis is both end labels run
  // together, as textContent puts nothing between them.
  const { chart } = buildProfileFromValues(values, 'date', 'dateprefix');
  const { container } = render(
    <LocaleProvider start={{ preference: 'de', resolved: 'de' }}>
      <DistributionChart chart={chart} onPick={() => {}} />
    </LocaleProvider>,
  );
  // Bars without rows are spans, so decades or months with no date can't appear in this list.
  const bars = [...container.querySelectorAll('button')].map(({ title }) => title);
  expect(bars).toEqual(times.map((time) => `Nach ${time} filtern`));
  expect(container.textContent).toBe(axis);
});
