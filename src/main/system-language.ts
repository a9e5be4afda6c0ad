/** The language that the user's desktop speaks, as a tag such as "de-AT". */
export function systemLanguage(): string {
  const { LANGUAGE, LC_ALL, LC_MESSAGES, LANG } = process.env;
  // Linux lists the languages that the user reads, best first, as in "de_AT:en". `Intl` doesn't know that list, and takes
  // an empty variable for a language, although it stands for none.
  const [preferred = ''] = (LANGUAGE || LC_ALL || LC_MESSAGES || LANG || '').split(':');
  const tag = preferred.replace(/[.@].*/, '').replace('_', '-');
  // "C" and "POSIX" are none, either.
  return /^[a-z]{2,3}\b/.test(tag) ? tag : Intl.DateTimeFormat().resolvedOptions().locale;
}
