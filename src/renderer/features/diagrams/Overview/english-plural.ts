/** Several of what a field is called: "city" gives "cities", "date of birth" gives "dates of birth". */
export function englishPlural(noun: string): string {
  const [, head, rest] = /^(.*?)( of .*)?$/s.exec(noun)!;
  return `${pluralWord(head!)}${rest ?? ''}`;
}

function pluralWord(word: string): string {
  if (/[^aeiou]y$/i.test(word)) return `${word.slice(0, -1)}ies`;
  if (/([aisu]s|x|z|[cs]h)$/i.test(word)) return `${word}es`;
  return /s$/i.test(word) ? word : `${word}s`; // "aliases" are several already
}
