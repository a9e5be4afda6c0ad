/*
 * Checks the cells by rendering them to static markup, without a DOM, and reading numbers, labels
 * and text out of the HTML. The pure helpers behind them, for tones, segments and abbreviations,
 * are called directly or feed the components.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, it } from 'vitest';
import { entityCoherence } from '../../../../shared/fingerprint.ts';
import { getUseCaseConfig } from '../../../../shared/use-cases.ts';
import { startTranslations } from '../../../lib/i18n.ts';
import { LocaleProvider } from '../../../providers/LocaleProvider.tsx';
import { buildBasis } from './attribute-basis.ts';
import { CompositionBar } from './CompositionBar.tsx';
import { compositionOf } from './composition.ts';
import { MiniFingerprint } from './MiniFingerprint.tsx';
import { ScoreBar } from './ScoreBar.tsx';
import { scoreTone } from './score-tone.ts';

// The texts must be loaded before a component renders, since the cases compare English wording.
await startTranslations('en');
const person = getUseCaseConfig('person');

// The pairs around 0.9 and 0.5 show that the tone goes by the exact score: 0.8999 reads 0.90 and
// fills 90 percent, yet isn't `success`. A single part means that the other one has no width and
// is left out.
it.each([
  [0.9, 'success', [90, 10], '0.90'],
  [0.8999, 'danger', [90, 10], '0.90'],
  [0.5, 'danger', [50, 50], '0.50'],
  [0.4999, 'warning', [50, 50], '0.50'],
  [1, 'success', [100], '1.00'],
  [1.3, 'success', [100], '1.30'],
  [0.004, 'warning', [100], '0.00'],
] as const)('draws a score of %d in %s', (score, tone, parts, text) => {
  const html = renderToStaticMarkup(
    <LocaleProvider start={{ preference: 'en', resolved: 'en' }}>
      <ScoreBar score={score} />
    </LocaleProvider>,
  );
  expect(scoreTone(score)).toBe(tone);
  expect([...html.matchAll(/flex-grow:(\d+)/g)].map(([, part]) => Number(part))).toEqual(parts);
  expect(html.replace(/<[^>]*>/g, '')).toBe(text);
});

it('writes how many records come from each dataset in the language of the page', () => {
  const segments = [
    { letter: 'A', count: 1500 },
    { letter: 'B', count: 101 },
  ];
  const html = renderToStaticMarkup(
    <LocaleProvider start={{ preference: 'de', resolved: 'de' }}>
      <CompositionBar segments={segments} />
    </LocaleProvider>,
  );
  expect(html).toContain('aria-label="A: 1.500, B: 101"');
  expect(html).toContain('title="1.500 records from A"');
  expect(html).toContain('1.601 rec  A·1.500  B·101');
});

it('sums all datasets after the third, whose letters come in their order', () => {
  // Given out of order on purpose. Sorted they are A, B, C, D, AA, with slots A to E; the bar
  // keeps the first three and sums D and AA to 5 + 1 = 6.
  const counts = { AA: 1, C: 2, B: 3, A: 4, D: 5 };
  const segments = compositionOf(Object.entries(counts).map(([letter, count]) => ({ letter, count })));
  expect(segments.map(({ letter, slot }) => letter + slot)).toEqual(['AA', 'BB', 'CC', 'DD', 'AAE']);
  const html = renderToStaticMarkup(
    <LocaleProvider start={{ preference: 'en', resolved: 'en' }}>
      <CompositionBar segments={segments} />
    </LocaleProvider>,
  );
  expect(html).toContain('aria-label="A: 4, B: 3, C: 2, other datasets: 6"');
  expect(html).toContain('15 rec  A·4  B·3  C·2  +other·6');
});

// Nine emails differ and the phones alternate between 0 and 1, which gives 9 and 2. The drawing is
// cut out first, because its title would add its own words to the text.
it('names the fields whose values differ most, and draws no more than six values', () => {
  const records = Array.from({ length: 9 }, (_, i) => ({
    id: `${i}`,
    source: 's',
    email: `m${i}@x.de`,
    phone: `${i % 2}`,
  }));
  const html = renderToStaticMarkup(<MiniFingerprint {...entityCoherence({ records }, person)} useCaseId="person" />);
  expect(html).toContain('Email: 9 distinct');
  expect(html.replace(/<svg.*<\/svg>/, '').replace(/<[^>]*>/g, ' ')).toMatch(/^\s*9× Email\s+2× Phone\s*$/);
});

it('shortens field names to what a chip has room for', () => {
  const fields = ['Date of birth', 'E-Mail', ' ', 'Name of the company', 'Source'].map((label, i) => ({
    id: `f${i}`,
    label,
    type: 'text' as const,
  }));
  // A blank label has no letters and falls back to "?", four words are cut to three initials, and
  // the override for `f4` wins over the "SO" that "Source" would give.
  const basis = buildBasis(fields, ({ label }) => label, { f4: 'S' });
  expect(basis.map(({ abbr }) => abbr)).toEqual(['DOB', 'EM', '?', 'NOT', 'S']);
});
