const TITLE_LOWER_WORDS: ReadonlySet<string> = new Set(
  'a an and as at but by en for if in of on or the to v vs via'.split(' '),
);

/** A label in title case: "date_of_birth" and "dateOfBirth" are both "Date of Birth". */
export function humanizeFieldName(name: string): string {
  const words = name
    .replace(/[_-]+/g, ' ')
    .replace(/([a-z0-9])([A-Z])/g, '$1 $2')
    .replace(/([A-Z])([A-Z][a-z])/g, '$1 $2') // an acronym ends before the next word: "APIKey"
    .split(/\s+/)
    .filter((word) => word !== '');
  return words.map(titleWord).join(' ') || name;
}

function titleWord(word: string, index: number): string {
  if (word.length > 1 && word === word.toUpperCase()) return word;
  const lower = word.toLowerCase();
  return index > 0 && TITLE_LOWER_WORDS.has(lower) ? lower : lower.charAt(0).toUpperCase() + lower.slice(1);
}

/** The heading of a nested block, from the name of its type. */
export function humanizeGroupName(typeName: string): string {
  return humanizeFieldName(typeName.replace(/Input$/, '')) || typeName;
}
