/** The last part of a path, whichever system wrote it. */
export const baseName = (path: string) => path.split(/[/\\]/).at(-1) ?? '';

/** A file's name without its folder and its last extension. */
export const fileStem = (path: string) => baseName(path).replace(/\.[^.]*$/, '');

/** "watch_list-2024" reads "Watch List 2024"; capitals stay as they are. */
export function humanizeName(name: string): string {
  return name
    .replace(/[_-]+/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()
    .replace(/(?<=^| )\p{Ll}/gu, (letter) => letter.toUpperCase());
}
