import type { FileFilter, FolderEntry } from '../../shared/wire/file-dialog.ts';

export interface ListOrder {
  by: 'name' | 'size' | 'modifiedAt';
  isDescending: boolean;
}

export interface ListOptions {
  filter: FileFilter | undefined;
  onlyFolders: boolean;
  showsHidden: boolean;
  order: ListOrder;
  language: string;
}

function hasExtension(name: string, extensions: string[]): boolean {
  const lower = name.toLowerCase();
  return extensions.some((extension) => extension === '*' || lower.endsWith(`.${extension}`));
}

/** What the list shows of a folder: folders first, each group in the chosen order. */
export function shownEntries(entries: FolderEntry[], options: ListOptions): FolderEntry[] {
  const { filter, onlyFolders, showsHidden, order, language } = options;
  const names = new Intl.Collator(language, { numeric: true });
  const direction = order.isDescending ? -1 : 1;
  return entries
    .filter(
      ({ name, isFolder, isHidden }) =>
        (showsHidden || !isHidden) &&
        (isFolder || (!onlyFolders && (!filter || hasExtension(name, filter.extensions)))),
    )
    .sort((a, b) => {
      if (a.isFolder !== b.isFolder) return a.isFolder ? -1 : 1;
      // The size of a folder says nothing of what is in it.
      if (a.isFolder && order.by === 'size') return names.compare(a.name, b.name);
      const byColumn = order.by === 'name' ? 0 : a[order.by] - b[order.by];
      return direction * (byColumn || names.compare(a.name, b.name));
    });
}

/** The next entry whose name begins with what is being typed, from `from` on and round the end; -1 without one. */
export function entryStartingWith(entries: FolderEntry[], text: string, from: number): number {
  const typed = text.toLowerCase();
  for (let i = 0; i < entries.length; i++) {
    const index = (from + i) % entries.length;
    if (entries[index]!.name.toLowerCase().startsWith(typed)) return index;
  }
  return -1;
}

/** A name typed without an extension gets the first one of the chosen file type. */
export function withExtension(name: string, filter: FileFilter | undefined): string {
  const extension = filter?.extensions[0];
  if (!extension || extension === '*' || hasExtension(name, filter.extensions)) return name;
  // "Customers 12.2026" has a dot, but no extension.
  return /\.[a-z][a-z0-9]{0,4}$/i.test(name) ? name : `${name}.${extension}`;
}
