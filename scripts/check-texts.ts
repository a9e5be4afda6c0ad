// Finds what is wrong with the two catalogs of texts: node scripts/run.mjs check-texts
import de from '../src/shared/i18n/de.json' with { type: 'json' };
import en from '../src/shared/i18n/en.json' with { type: 'json' };

/**
 * Nesting may go to any depth. `textsByKey` flattens it, so that the checks compare plain keys
 * such as `a.b`.
 */
interface Catalog {
  [segment: string]: string | Catalog;
}

/** One line for each fault. A missing text would show in English, a missing placeholder would hide a name or number. */
export function textProblems(english: Catalog, german: Catalog): string[] {
  const englishTexts = textsByKey(english);
  const germanTexts = textsByKey(german);
  const problems: string[] = [];
  for (const key of new Set([...englishTexts.keys(), ...germanTexts.keys()])) {
    const [a, b] = [englishTexts.get(key), germanTexts.get(key)];
    // A blank text counts as missing. The later checks need both texts, hence the `continue`;
    // where both are blank, the English one is named.
    if (!a?.trim() || !b?.trim()) {
      problems.push(`${key}: no ${a?.trim() ? 'German' : 'English'} text`);
      continue;
    }
    if (namesIn(a, PLACEHOLDER) !== namesIn(b, PLACEHOLDER)) problems.push(`${key}: placeholders differ`);
    if (namesIn(a, TAG) !== namesIn(b, TAG)) problems.push(`${key}: tags differ`);
    // Whatever brace is left once the well-formed placeholders are gone belongs to a broken one:
    // `{{n} Zeilen` keeps its three.
    if (/[{}]/.test((a + b).replace(PLACEHOLDER, ''))) problems.push(`${key}: broken placeholder`);
    if (a.startsWith(' ') !== b.startsWith(' ')) problems.push(`${key}: one text begins with a blank`);
  }
  // English keys are enough here, since the loop has already reported a key that only one catalog
  // has.
  return [...problems, ...pluralProblems(new Set(englishTexts.keys()))];
}

const PLACEHOLDER = /\{\{[A-Za-z0-9]+\}\}/g;
const TAG = /<\/?[a-z]+>/g;

/** A language may put them in another order. */
function namesIn(text: string, form: RegExp): string {
  // Sorting drops the order but keeps repeats: `{{n}}×{{n}}` gives two names and differs from a
  // single `{{n}}`.
  return (text.match(form) ?? []).sort().join(' ');
}

function pluralProblems(keys: ReadonlySet<string>): string[] {
  return [...keys].flatMap((key) => {
    // For `row_one` the base is `row` and the form `one`. A key without such an ending leaves
    // `base` undefined and is passed over.
    const [, base, form] = /^(.+)_(one|other)$/.exec(key) ?? [];
    if (!base) return [];
    const partner = `${base}_${form === 'one' ? 'other' : 'one'}`;
    if (!keys.has(partner)) return [`${key}: no ${partner} beside it`];
    return keys.has(base) ? [`${base}: never shown beside its plural forms`] : [];
  });
}

function textsByKey(catalog: Catalog, prefix = ''): Map<string, string> {
  return new Map(
    Object.entries(catalog).flatMap(([segment, node]) =>
      typeof node === 'string' ? [[prefix + segment, node] as const] : [...textsByKey(node, `${prefix}${segment}.`)],
    ),
  );
}

// Holds only when Node.js was started with this script, so the test can import it without a run.
if (import.meta.main) {
  const problems = textProblems(en, de);
  console.log(problems.length === 0 ? 'Both catalogs are complete.' : problems.join('\n'));
  process.exitCode = problems.length === 0 ? 0 : 1;
}
