// @vitest-environment jsdom
import { cleanup, render } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { buildProfileFromValues } from '../../../shared/column-profile.ts';
import { startTranslations } from '../../lib/i18n.ts';
import { LocaleProvider } from '../../providers/LocaleProvider.tsx';
import { DistributionChart } from './DistributionChart.tsx';

afterEach(cleanup);
await startTranslations('de');

it.each([
  ['abc', 'alle verschieden · 3 Werte'],
  ['aabcdefg', '+3 weitere'],
])('sums up the values of "%s" in the language of the page', (values, words) => {
  const { chart } = buildProfileFromValues([...values], 'string', 'eq');
  const { container } = render(
    <LocaleProvider start={{ preference: 'de', resolved: 'de' }}>
      <DistributionChart chart={chart} />
    </LocaleProvider>,
  );
  expect(container.textContent).toContain(words);
});
