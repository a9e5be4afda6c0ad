/*
 * Runs a modal dialog for opening files, saving one or choosing a folder, and gives the result as
 * a promise. Constructing it builds the elements, shows them over the page and visits the first
 * folder. A visit fetches a listing and keeps it; filter, hidden files and order then work on that
 * listing without fetching again. Buttons, double clicks, Enter and typed paths come together in a
 * few methods that either visit another folder or end the dialog. What can be confirmed is worked
 * out anew after changes to the selection, the name or the path.
 */
import type {
  FileDialogRequest,
  FileFilter,
  FolderEntry,
  FolderListing,
  FolderQuestions,
} from '../../shared/wire/file-dialog.ts';
import { element } from './element.ts';
import { EntryList } from './entry-list.ts';
import { FolderPath } from './folder-path.ts';
import { type IconName, icon } from './icons.ts';
import { askQuestion } from './question.ts';
import { type ListOrder, shownEntries, withExtension } from './shown-entries.ts';
import { STYLES } from './styles.ts';
import { WORDS, type Words } from './words.ts';

/** A folder that answers sooner is simply there; "Loading…" would only flicker. */
const LOADING_AFTER_MS = 300;

// What happens in the dialog is none of the page's business: its shortcuts would fire, its own menus and dialogs would
// take a click in here for one outside of them.
const OWN_EVENTS = ['keydown', 'keyup', 'pointerdown', 'mousedown', 'click', 'focusin', 'focusout', 'paste'];

/** Shows the dialog over the page; resolves with full paths, or null when it was cancelled. */
export function showFileDialog(request: FileDialogRequest, folders: FolderQuestions): Promise<string[] | null> {
  // The constructor does all the work; the object lives on through its listeners until the promise
  // settles.
  return new FileDialog(request, folders).result;
}

class FileDialog {
  readonly result: Promise<string[] | null>;
  readonly #request: FileDialogRequest;
  readonly #folders: FolderQuestions;
  readonly #words: Words;
  readonly #host = element('div');
  readonly #dialog: HTMLDialogElement;
  readonly #path: FolderPath;
  readonly #list: EntryList;
  readonly #heads: HTMLElement;
  readonly #state = element('p', { className: 'state' });
  readonly #problem = element('p', { className: 'problem', role: 'alert' });
  readonly #name: HTMLInputElement;
  readonly #confirm: HTMLButtonElement;
  /**
   * Undefined until the first listing has arrived, though buttons and keys work before that.
   */
  #folder: FolderListing | undefined;
  #filter: FileFilter | undefined;
  #showsHidden = false;
  #order: ListOrder = { by: 'name', isDescending: false };
  /**
   * Counts the visits begun, so that a late answer can be told from the latest.
   */
  #visits = 0;
  /**
   * Set in the constructor, while the promise is made. Each way out of the dialog goes through it,
   * with null for cancelling.
   */
  #end!: (paths: string[] | null) => void;

  constructor(request: FileDialogRequest, folders: FolderQuestions) {
    this.#request = request;
    this.#folders = folders;
    this.#words = WORDS[request.language];
    this.#filter = request.filters[0];
    const words = this.#words;

    this.#path = new FolderPath({
      label: words.folderPath,
      onFolder: (path) => this.#visit(path),
      onTyping: () => this.#offerConfirm(),
      onTyped: (text) => this.#goTo(text),
      onLeft: () => this.#list.element.focus(),
    });
    this.#list = new EntryList({
      label: words.name,
      language: request.language,
      multiple: request.multiple,
      onSelected: () => this.#selected(),
      onOpened: (entry) => this.#open(entry),
    });
    this.#heads = element('div', { className: 'heads' });
    this.#name = element('input', { type: 'text', value: request.name, spellcheck: false });
    this.#name.addEventListener('input', () => this.#offerConfirm());
    this.#confirm = element('button', { type: 'submit', className: 'button primary' }, words.confirm[request.kind]);
    // A path that is being typed would be gone with the focus, before the click.
    this.#confirm.addEventListener('mousedown', (event) => this.#path.isTyped && event.preventDefault());

    // The form takes in the path, the list, the name field and the confirm button, so all of them
    // have to exist by now.
    this.#dialog = this.#build();
    this.result = new Promise((resolve) => {
      this.#end = (paths) => {
        this.#dialog.close(); // gives the focus back
        this.#host.remove();
        resolve(paths);
      };
    });
    this.#showHeads();
    // The shadow root keeps the page's styles out and these in. It is open because the host's
    // shadowRoot is read later, for the focus and for questions, and would be null if closed.
    const root = this.#host.attachShadow({ mode: 'open' });
    root.append(element('style', {}, STYLES), this.#dialog);
    // The host is the last stop on the way up, so listeners inside the dialog have had the event
    // before it ends here.
    for (const type of OWN_EVENTS) this.#host.addEventListener(type, (event) => event.stopPropagation());
    document.body.append(this.#host);
    // showModal throws for a dialog that isn't in the document, so the host is appended first.
    this.#dialog.showModal();
    // Comes before the visit, which moves the focus to the list only if nothing in the dialog has
    // it.
    this.#focusFirst();
    void this.#visit(request.folder);
  }

  #build(): HTMLDialogElement {
    const { kind, title, places } = this.#request;
    const words = this.#words;
    // The type matters: a button in a form submits it unless told otherwise, and would confirm the
    // dialog.
    const button = (label: string, iconName: IconName, onClick: () => void) => {
      const created = element('button', { type: 'button', className: 'square', title: label }, icon(iconName));
      created.setAttribute('aria-label', label);
      created.addEventListener('click', onClick);
      return created;
    };
    const cancel = element('button', { type: 'button', className: 'button outline' }, words.cancel);
    cancel.addEventListener('click', () => this.#end(null));

    const form = element(
      'form',
      { noValidate: true },
      element(
        'header',
        {},
        element('h2', { id: 'title' }, title ?? words.titles[kind]),
        button(words.close, 'close', () => this.#end(null)),
      ),
      element(
        'div',
        { className: 'place' },
        button(words.folderUp, 'up', () => this.#visitParent()),
        this.#path.element,
        kind === 'open' ? undefined : button(words.newFolder, 'newFolder', () => this.#createFolder()),
      ),
      element(
        'div',
        { className: 'folders' },
        element('nav', {}, ...places.map((place) => this.#placeButton(place))),
        element('section', {}, this.#heads, this.#list.element, this.#state),
      ),
      kind === 'save'
        ? element('label', { className: 'file-name' }, element('b', {}, words.fileName), this.#name)
        : undefined,
      this.#problem,
      element('footer', {}, this.#filterField(), this.#hiddenSwitch(), cancel, this.#confirm),
    );
    // The confirm button and Enter in the name field both arrive here. Left to itself, the browser
    // would submit the form and load a page.
    form.addEventListener('submit', (event) => {
      event.preventDefault();
      void this.#confirmed();
    });

    const dialog = element('dialog', { className: 'files', tabIndex: -1, aria: { labelledby: 'title' } }, form);
    dialog.dataset.kind = kind;
    // Escape would close the element but leave the promise open and the host in the page, so the
    // browser's closing is replaced by the dialog's own end.
    dialog.addEventListener('cancel', (event) => {
      event.preventDefault();
      if (event.target === dialog) this.#end(null);
    });
    dialog.addEventListener('keydown', (event) => this.#press(event));
    return dialog;
  }

  #placeButton({ kind, name, path }: FileDialogRequest['places'][number]): HTMLElement {
    const iconName = kind === 'computer' ? 'drive' : kind;
    const label = this.#words.places[kind] ?? name;
    const button = element('button', { type: 'button', title: path }, icon(iconName), element('span', {}, label));
    // Compared with the folder's path after each visit, to mark the place that is open.
    button.dataset.path = path;
    button.addEventListener('click', () => {
      void this.#visit(path);
      // What is typed next means an entry there, or the file's name.
      (this.#request.kind === 'save' ? this.#name : this.#list.element).focus();
    });
    return button;
  }

  #filterField(): HTMLElement | undefined {
    const { filters } = this.#request;
    if (filters.length === 0) return undefined;
    // Each option carries the index of its filter, which the change listener turns back into the
    // filter itself.
    const field = element(
      'select',
      { aria: { label: this.#words.fileType } },
      ...filters.map(({ name, extensions }, index) =>
        element('option', { value: String(index) }, `${name} (${extensions.map((one) => `.${one}`).join(', ')})`),
      ),
    );
    field.addEventListener('change', () => {
      this.#filter = filters[Number(field.value)];
      this.#showEntries();
    });
    return element('span', { className: 'type' }, field, icon('choose'));
  }

  #hiddenSwitch(): HTMLElement {
    const box = element('input', { type: 'checkbox' });
    box.addEventListener('change', () => {
      this.#showsHidden = box.checked;
      this.#showEntries();
    });
    return element('label', { className: 'hidden-files' }, box, this.#words.showHidden);
  }

  #showHeads(): void {
    const columns = [
      ['name', this.#words.name],
      ['size', this.#words.size],
      ['modifiedAt', this.#words.changed],
    ] as const;
    const { by, isDescending } = this.#order;
    this.#heads.replaceChildren(
      ...columns.map(([column, label]) => {
        const isOrder = by === column;
        const head = element('button', { type: 'button', className: column }, label);
        if (isOrder) head.append(icon(isDescending ? 'down' : 'up'));
        head.addEventListener('click', () => {
          // The newest and the biggest are looked for more often than the oldest and the smallest.
          this.#order = { by: column, isDescending: isOrder ? !isDescending : column !== 'name' };
          // Each head remembers the order it was drawn with. Without new heads, a second click on
          // the size would set descending again instead of turning it round.
          this.#showHeads();
          this.#showEntries();
        });
        return head;
      }),
    );
  }

  #focusFirst(): void {
    if (this.#request.kind !== 'save') {
      this.#list.element.focus();
      return;
    }
    this.#name.focus();
    // For "report.pdf" this selects "report", so typing keeps the extension. A name without a dot,
    // or with its only dot in front like ".profile", is selected whole.
    const dot = this.#name.value.lastIndexOf('.');
    this.#name.setSelectionRange(0, dot > 0 ? dot : this.#name.value.length);
  }

  async #visit(path: string, selectedPath?: string): Promise<void> {
    // If visit 3 is still waiting when visit 4 begins, the answer to 3 finds the count at 4 and is
    // dropped, however late it comes.
    const visit = ++this.#visits;
    const loading = setTimeout(() => {
      this.#state.textContent = this.#words.loading;
    }, LOADING_AFTER_MS);
    try {
      const folder = await this.#folders.list(path);
      // Another folder was chosen meanwhile.
      if (visit !== this.#visits) return;
      this.#folder = folder;
    } finally {
      // Runs for an overtaken or failed visit too; otherwise its timer could write "Loading…" over
      // a folder already shown.
      clearTimeout(loading);
    }
    this.#problem.textContent = '';
    this.#path.show(this.#folder);
    for (const button of this.#dialog.querySelectorAll<HTMLElement>('nav button')) {
      button.setAttribute('aria-current', String(button.dataset.path === this.#folder.path));
    }
    this.#showEntries(selectedPath);
    // The button that led here is gone: keys would go to the page.
    if (!this.#host.shadowRoot?.activeElement) this.#list.element.focus();
  }

  /**
   * The trail ends with the folder itself, so its parent is the last but one. At the top, or
   * before the first listing, there is none and nothing happens. The folder just left is passed
   * on, to be selected in its parent.
   */
  #visitParent(): void {
    const { trail = [], path } = this.#folder ?? {};
    const parent = trail.at(-2);
    if (parent) void this.#visit(parent.path, path);
  }

  #showEntries(selectedPath?: string): void {
    if (!this.#folder) return;
    const { entries, isUnreadable } = this.#folder;
    const shown = shownEntries(entries, {
      filter: this.#filter,
      onlyFolders: this.#request.kind === 'folder',
      showsHidden: this.#showsHidden,
      order: this.#order,
      language: this.#request.language,
    });
    // The list reports its new selection from within show, which also brings the confirm button up
    // to date.
    this.#list.show(shown, selectedPath);
    // Also takes away "Loading…", which shares this element.
    this.#state.textContent = shown.length > 0 ? '' : this.#emptyText(entries, isUnreadable);
    this.#state.classList.toggle('is-failure', isUnreadable);
  }

  /**
   * The order counts: an unreadable folder may have no entries, yet isn't called empty. A folder
   * with nothing but hidden files is called empty, while one with a visible file that the filter
   * leaves out has nothing of the type.
   */
  #emptyText(entries: FolderEntry[], isUnreadable: boolean): string {
    const words = this.#words;
    if (isUnreadable) return words.unreadable;
    if (this.#request.kind === 'folder') return words.noFolders;
    return entries.some(({ isHidden }) => !isHidden) ? words.nothingOfType : words.emptyFolder;
  }

  #selected(): void {
    const [entry] = this.#list.selected;
    // Typing a name takes the place of the file that was clicked.
    if (entry && !entry.isFolder && !this.#name.matches(':focus')) this.#name.value = entry.name;
    this.#offerConfirm();
  }

  #offerConfirm(): void {
    const hasSelected = this.#list.selected.length > 0;
    // A folder can be confirmed with nothing selected, since the one that is open is then the
    // answer.
    const canConfirm = {
      open: hasSelected,
      save: hasSelected || this.#name.value.trim() !== '',
      folder: this.#folder !== undefined && !this.#folder.isUnreadable,
    };
    // With a path typed, the button follows that path, so it is enabled whatever the list holds.
    this.#confirm.disabled = !this.#path.isTyped && !canConfirm[this.#request.kind];
  }

  /**
   * A file is not passed on: it is selected by the time it is opened, and confirming reads the
   * selection.
   */
  #open(entry: FolderEntry): void {
    if (entry.isFolder) void this.#visit(entry.path);
    else void this.#confirmed();
  }

  async #confirmed(): Promise<void> {
    const { kind } = this.#request;
    const shownBefore = this.#folder;
    if (this.#path.isTyped) {
      // Following a path to a folder puts a new listing in place, even for the same folder. If the
      // listing is still the same object, the text led nowhere or named a file, which has been
      // dealt with on the way.
      await this.#path.follow();
      // A folder that is to be chosen, or saved in, may be typed; one with files to open only leads to them.
      if (kind === 'open' || this.#folder === shownBefore) return;
    }
    const { selected } = this.#list;
    // Opening an entry from the list gets here without the button, so its state is checked again.
    if (!this.#folder || this.#confirm.disabled) return;
    if (kind === 'folder') return this.#end([selected[0]?.path ?? this.#folder.path]);
    const [first] = selected;
    // A single selected folder is entered, not confirmed. While the name field has the focus when
    // saving, the typed name counts instead.
    if (first?.isFolder && selected.length === 1 && !(kind === 'save' && this.#name.matches(':focus'))) {
      return this.#visit(first.path);
    }
    if (kind === 'save') return this.#save(this.#name.value.trim());
    // Folders in a mixed selection are left out; if there is nothing else, the dialog stays.
    const files = selected.filter(({ isFolder }) => !isFolder);
    if (files.length > 0) this.#end(files.map(({ path }) => path));
  }

  async #save(typed: string): Promise<void> {
    const folder = this.#folder!.path;
    // Asked first without an extension: a name that is already a folder leads into it. Only then
    // is the name completed for the chosen filter and looked up again.
    const asTyped = await this.#folders.find(folder, typed);
    if (asTyped.is === 'folder') {
      // The text has served as the way to the folder and shouldn't become the file's name there.
      this.#name.value = '';
      return this.#visit(asTyped.path);
    }
    const name = withExtension(typed, this.#filter);
    const found = await this.#folders.find(folder, name);
    if (found.is === 'bad-name') {
      this.#problem.textContent = this.#words.badFileName;
      return;
    }
    if (found.is === 'nowhere' || found.is === 'folder') {
      this.#problem.textContent = this.#words.missing(typed);
      return;
    }
    // Only a file that exists needs the question. After a no, the dialog stays open with the name
    // as it was.
    if (found.is === 'file' && !(await this.#mayReplace(name))) return;
    this.#end([found.path]);
  }

  #mayReplace(name: string): Promise<boolean> {
    const words = this.#words;
    return askQuestion(this.#host.shadowRoot!, {
      title: words.replaceTitle(name),
      content: element('p', {}, words.replaceText),
      confirm: words.replace,
      cancel: words.cancel,
      onConfirm: async () => undefined,
    });
  }

  async #createFolder(): Promise<void> {
    const words = this.#words;
    // Kept from the start, so the folder is created where it was asked for.
    const parent = this.#folder?.path;
    if (parent === undefined) return;
    const name = element('input', { type: 'text', value: words.newFolder, spellcheck: false });
    let created = '';
    const asked = askQuestion(this.#host.shadowRoot!, {
      title: words.newFolder,
      content: element('label', {}, element('b', {}, words.folderName), name),
      confirm: words.createFolder,
      cancel: words.cancel,
      // A refusal gives back its words and leaves no path; success notes the path for the visit
      // below and gives back undefined.
      onConfirm: async () => {
        const result = await this.#folders.create(parent, name.value.trim());
        if ('refused' in result) return words.refused[result.refused];
        created = result.path;
        return undefined;
      },
    });
    // Not after the await: that ends only with the answer, and the name has to be typed before.
    name.focus();
    name.select();
    if (await asked) await this.#visit(created);
  }

  /** A typed path leads to a folder, or names the file itself. */
  async #goTo(text: string): Promise<boolean> {
    // Nothing typed counts as done, so the field closes without a complaint.
    if (text === '') return true;
    // A relative text starts from the open folder, or from the requested one while no listing has
    // arrived.
    const found = await this.#folders.find(this.#folder?.path ?? this.#request.folder, text);
    if (found.is === 'folder') {
      await this.#visit(found.path);
      return true;
    }
    if (this.#request.kind === 'open' && found.is === 'file') {
      this.#end([found.path]);
      return true;
    }
    if (this.#request.kind === 'save' && found.is !== 'nowhere') {
      await this.#save(found.path);
      return true;
    }
    this.#problem.textContent = this.#words.missing(text);
    // Tells the path field to stay open with its text, so that it can be corrected.
    return false;
  }

  /**
   * Gets the keys that the list and the path field haven't kept for themselves. Backspace in a
   * text field goes on deleting, while Alt with the up arrow leads to the parent from there too.
   */
  #press(event: KeyboardEvent): void {
    const { key, ctrlKey, metaKey, altKey, target, repeat } = event;
    const isTyping = target instanceof HTMLInputElement && target.type === 'text';
    const isCommand = ctrlKey || metaKey;
    if ((altKey && key === 'ArrowUp') || (key === 'Backspace' && !isTyping)) this.#visitParent();
    else if (isCommand && key.toLowerCase() === 'l') this.#path.type();
    else if (isCommand && key.toLowerCase() === 'h') this.#dialog.querySelector<HTMLElement>('.hidden-files')?.click();
    else if ((key === '/' || key === '~') && !isTyping) this.#path.type(key);
    // With one entry selected, the list opens that. A key still held has led here from another folder.
    else if (key === 'Enter' && target === this.#list.element && !repeat) this.#confirm.click();
    else return;
    // Without this, a slash would be written a second time into the path field, which has just got
    // the focus and already holds it.
    event.preventDefault();
  }
}
