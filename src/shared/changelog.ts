/** One release of the change log that the program ships with. */
export interface ChangelogEntry {
  /** The whole title where it holds no version, as for changes that aren't released yet. */
  version: string;
  date?: string;
  title: string;
  body: string;
}

/** The releases of a change log in Markdown, each under a heading of the second level. */
export function parseChangelog(text: string): ChangelogEntry[] {
  const releases: { title: string; lines: string[] }[] = [];
  for (const line of text.split(/\r\n|\r|\n/)) {
    const title = /^##\s+(\S.*)/.exec(line)?.[1]?.trimEnd();
    if (title) releases.push({ title, lines: [] });
    else releases.at(-1)?.lines.push(line);
  }
  return releases.map(({ title, lines }) => {
    const date = /\d{4}-\d{2}-\d{2}/.exec(title)?.[0];
    return {
      version: /\d+\.\d+\.\d+[A-Za-z0-9.+-]*/.exec(title)?.[0] ?? title,
      ...(date && { date }),
      title,
      body: lines.join('\n').trim(),
    };
  });
}
