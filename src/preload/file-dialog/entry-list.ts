/*
 * Draws a folder's entries as rows of one fixed height and turns clicks and keys into a selection.
 * The owner hands over the entries with show; after that a click or key is turned into an index,
 * the selection is changed, and the rows around the view are built again from the fields. Rows
 * keep no state or listeners of their own, so the place of an entry follows from its index and the
 * row height alone. The owner is told of changes through callbacks and then reads the selection
 * back.
 */
import type { FolderEntry } from '../../shared/wire/file-dialog.ts';
import { element } from './element.ts';
import { icon } from './icons.ts';
import { entryStartingWith } from './shown-entries.ts';

/** As in the styles. */
const ROW_HEIGHT = 34;
/** Rows drawn above and below those in view. */
const MARGIN_ROWS = 5;
/** Letters typed within this time belong to one name. */
const TYPING_MS = 900;

export interface EntryListOptions {
  label: string;
  language: string;
  multiple: boolean;
  onSelected(): void;
  /** Enter or a double click. */
  onOpened(entry: FolderEntry): void;
}

/**
 * The power of 1000 is the number of digits after the first, divided by three: 2,500,000 bytes
 * give 6.4 / 3, so 2, and 2.5 megabytes. An empty file counts as 1 for the logarithm, which would
 * be -Infinity for 0, and sizes past the last unit stay in terabytes.
 */
function sizeText(bytes: number, language: string): string {
  const units = ['byte', 'kilobyte', 'megabyte', 'gigabyte', 'terabyte'];
  const power = Math.min(Math.floor(Math.log10(Math.max(bytes, 1)) / 3), units.length - 1);
  return new Intl.NumberFormat(language, {
    style: 'unit',
    unit: units[power],
    unitDisplay: power === 0 ? 'long' : 'short',
    maximumFractionDigits: power < 2 ? 0 : 1,
  }).format(bytes / 1000 ** power);
}

/** The entries of a folder, of which only those in view are drawn. */
export class EntryList {
  readonly element: HTMLElement;
  readonly #rows = element('div', { className: 'rows' });
  readonly #options: EntryListOptions;
  readonly #dates: Intl.DateTimeFormat;
  /**
   * Holds the very objects of the entries on show, so it has to be emptied when they are replaced.
   */
  readonly #selected = new Set<FolderEntry>();
  #entries: FolderEntry[] = [];
  #active = 0;
  /** Where a selection with the shift key began. */
  #anchor = 0;
  #typed = { text: '', at: 0 };

  constructor(options: EntryListOptions) {
    this.#options = options;
    this.#dates = new Intl.DateTimeFormat(options.language, { dateStyle: 'medium', timeStyle: 'short' });
    const aria = { label: options.label, multiselectable: String(options.multiple) };
    this.element = element('div', { className: 'list', role: 'listbox', tabIndex: 0, aria }, this.#rows);
    this.element.addEventListener('scroll', () => this.#draw());
    this.element.addEventListener('keydown', (event) => this.#press(event));
    // The rows are drawn anew with each change, so a click is found by its place.
    this.element.addEventListener('click', (event) => this.#click(event));
  }

  /**
   * Filtered from the entries, so the order is that of the list and not that of the clicks.
   */
  get selected(): FolderEntry[] {
    return this.#entries.filter((entry) => this.#selected.has(entry));
  }

  show(entries: FolderEntry[], selectedPath?: string): void {
    this.#entries = entries;
    this.#typed.text = '';
    this.#selected.clear();
    this.#active = Math.max(
      entries.findIndex(({ path }) => path === selectedPath),
      0,
    );
    this.#anchor = this.#active;
    const found = entries[this.#active];
    if (found && found.path === selectedPath) this.#selected.add(found);
    // The full height has to be there before scrolling: the element can't scroll further than its
    // content reaches.
    this.#rows.style.height = `${entries.length * ROW_HEIGHT}px`;
    this.#reveal();
    this.#draw();
    this.#options.onSelected();
  }

  #click(event: MouseEvent): void {
    // The top of the rows moves up as the list scrolls, so the scroll position is already counted
    // in. With the top at -68 and a click at 50, 118 / 34 gives index 3.
    const index = Math.floor((event.clientY - this.#rows.getBoundingClientRect().top) / ROW_HEIGHT);
    const entry = this.#entries[index];
    if (!entry) return;
    // The first click of the two has come through here before and selected the entry.
    if (event.detail === 2) this.#options.onOpened(entry);
    else this.#select(index, { extends: event.shiftKey, toggles: event.ctrlKey || event.metaKey });
  }

  #press(event: KeyboardEvent): void {
    const { key, ctrlKey, metaKey, altKey, shiftKey } = event;
    const last = this.#entries.length - 1;
    const page = Math.max(Math.floor(this.element.clientHeight / ROW_HEIGHT) - 1, 1);
    // With nothing selected, the first press of the down arrow takes the active row itself instead
    // of skipping it.
    const moves: Record<string, number> = {
      ArrowDown: this.#selected.size === 0 ? this.#active : this.#active + 1,
      ArrowUp: this.#active - 1,
      PageDown: this.#active + page,
      PageUp: this.#active - page,
      Home: 0,
      End: last,
    };
    const isCommand = ctrlKey || metaKey || altKey;
    if (key in moves && !isCommand) {
      // In an empty list this comes to -1, where there is no entry, and nothing is selected.
      this.#select(Math.min(Math.max(moves[key]!, 0), last), { extends: shiftKey, toggles: false });
    } else if (key === 'Enter') {
      // With none or several selected, the key goes on to the dialog, which presses its confirm
      // button.
      const entry = this.#entries[this.#active];
      if (entry && this.#selected.size === 1) this.#options.onOpened(entry);
      else return;
    } else if (key === 'a' && (ctrlKey || metaKey) && this.#options.multiple) {
      for (const entry of this.#entries) if (!entry.isFolder) this.#selected.add(entry);
      this.#changed();
    } else if (key.length === 1 && !isCommand && key !== '/' && key !== '~') {
      this.#type(key);
    } else {
      return;
    }
    event.preventDefault();
    // The dialog listens for keys further up; it gets just those that the list has returned from
    // above.
    event.stopPropagation();
  }

  #type(key: string): void {
    const isNew = this.#typed.text === '' || performance.now() - this.#typed.at > TYPING_MS;
    this.#typed = { text: isNew ? key : this.#typed.text + key, at: performance.now() };
    // A new name is looked for from the next row on, so the same letter after a pause moves along.
    // A further letter starts at the active row, which may still match the longer text.
    const index = entryStartingWith(this.#entries, this.#typed.text, this.#active + (isNew ? 1 : 0));
    if (index >= 0) this.#select(index, { extends: false, toggles: false });
  }

  #select(index: number, how: { extends: boolean; toggles: boolean }): void {
    const entry = this.#entries[index];
    if (!entry) return;
    this.#active = index;
    if (this.#options.multiple && how.toggles) {
      if (!this.#selected.delete(entry)) this.#selected.add(entry);
      this.#anchor = index;
    } else {
      if (!this.#options.multiple || !how.extends) this.#anchor = index;
      this.#selected.clear();
      // From anchor 5 to index 2 the range is 2 to 5. Without shift the anchor has just moved to
      // the index, and the range is that one row.
      const [from, to] = [Math.min(this.#anchor, index), Math.max(this.#anchor, index)];
      for (const chosen of this.#entries.slice(from, to + 1)) this.#selected.add(chosen);
    }
    this.#reveal();
    this.#changed();
  }

  #changed(): void {
    this.#draw();
    this.#options.onSelected();
  }

  #reveal(): void {
    const top = this.#active * ROW_HEIGHT;
    const { scrollTop, clientHeight } = this.element;
    if (top < scrollTop) this.element.scrollTop = top;
    else if (top + ROW_HEIGHT > scrollTop + clientHeight) this.element.scrollTop = top + ROW_HEIGHT - clientHeight;
  }

  #draw(): void {
    const { scrollTop, clientHeight } = this.element;
    // Scrolled to 340 with a height of 300, the rows in view are 10 to 18, and 5 to 23 are drawn.
    // An end past the last entry does no harm to slice.
    const first = Math.max(Math.floor(scrollTop / ROW_HEIGHT) - MARGIN_ROWS, 0);
    const end = Math.ceil((scrollTop + clientHeight) / ROW_HEIGHT) + MARGIN_ROWS;
    this.#rows.replaceChildren(...this.#entries.slice(first, end).map((entry, i) => this.#row(entry, first + i)));
    this.element.setAttribute('aria-activedescendant', `entry-${this.#active}`);
  }

  #row(entry: FolderEntry, index: number): HTMLElement {
    const { language } = this.#options;
    // Only some rows exist in the document, so each has to tell the size of the whole list and its
    // own place there, counted from 1.
    const aria = {
      selected: String(this.#selected.has(entry)),
      setsize: String(this.#entries.length),
      posinset: String(index + 1),
    };
    const row = element(
      'div',
      { className: 'row', role: 'option', id: `entry-${index}`, aria },
      icon(entry.isFolder ? 'folder' : 'file'),
      element('span', { className: 'name', title: entry.name }, entry.name),
      element('span', { className: 'size' }, entry.isFolder ? '' : sizeText(entry.size, language)),
      element('span', { className: 'changed' }, this.#dates.format(entry.modifiedAt)),
    );
    row.style.top = `${index * ROW_HEIGHT}px`;
    row.classList.toggle('is-folder', entry.isFolder);
    return row;
  }
}
