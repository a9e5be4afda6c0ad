/** The language that the user's desktop speaks, as a tag such as "de-AT". */
export function systemLanguage(): string {
  // Linux lists the languages that the user reads, best first, as in "de_AT:en"; the others have no such variable.
  const [preferred = ''] = (process.env.LANGUAGE ?? '').split(':');
  return preferred.replace(/[.@].*/, '').replace('_', '-') || Intl.DateTimeFormat().resolvedOptions().locale;
}
