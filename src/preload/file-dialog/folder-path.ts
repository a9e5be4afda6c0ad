import type { FolderListing } from '../../shared/wire/file-dialog.ts';
import { element } from './element.ts';

export interface FolderPathOptions {
  label: string;
  onFolder(path: string): void;
  /** There is another text than before, or none any more. */
  onTyping(): void;
  /** A path was typed; gives whether it led anywhere. */
  onTyped(text: string): Promise<boolean>;
  /** Called when the keyboard has to go on elsewhere. */
  onLeft(): void;
}

/** Where the list is: the folders that lead there as buttons, or a field to type a path into. */
export class FolderPath {
  readonly element = element('div', { className: 'path' });
  readonly #trail = element('div', { className: 'trail' });
  readonly #field: HTMLInputElement;
  readonly #options: FolderPathOptions;
  #path = '';

  constructor(options: FolderPathOptions) {
    this.#options = options;
    this.#field = element('input', { type: 'text', spellcheck: false, hidden: true, aria: { label: options.label } });
    this.element.append(this.#trail, this.#field);
    this.#trail.addEventListener('click', (event) => {
      if (event.target === this.#trail) this.type();
    });
    this.#field.addEventListener('input', () => options.onTyping());
    this.#field.addEventListener('keydown', (event) => this.#press(event));
    this.#field.addEventListener('blur', () => this.#showTrail());
  }

  /** Whether a text says where to go that the list hasn't followed yet. */
  get isTyped(): boolean {
    const text = this.#field.value.trim();
    return !this.#field.hidden && text !== '' && text !== this.#path;
  }

  show({ path, trail }: FolderListing): void {
    // A slow folder may arrive when the user is typing where to go instead.
    const isTyping = this.#field.matches(':focus') && this.#field.value !== this.#path;
    this.#path = path;
    this.#trail.replaceChildren(
      ...trail.map((folder) => {
        const isLast = folder.path === path;
        const button = element('button', { type: 'button', title: folder.path }, folder.name);
        if (isLast) button.setAttribute('aria-current', 'true');
        button.addEventListener('click', () => this.#options.onFolder(folder.path));
        return button;
      }),
    );
    this.#trail.scrollLeft = this.#trail.scrollWidth;
    if (!isTyping) this.#showTrail();
  }

  /** Turns into a field that holds the text, or the folder's path to be replaced. */
  type(text?: string): void {
    this.#trail.hidden = true;
    this.#field.hidden = false;
    this.#field.value = text ?? this.#path;
    this.#field.focus();
    if (text === undefined) this.#field.select();
  }

  /** Goes where the text says. */
  async follow(): Promise<void> {
    if (!(await this.#options.onTyped(this.#field.value.trim()))) return;
    this.#leave();
  }

  #showTrail(): void {
    this.#field.hidden = true;
    this.#trail.hidden = false;
    this.#options.onTyping();
  }

  #leave(): void {
    this.#showTrail();
    this.#options.onLeft();
  }

  #press(event: KeyboardEvent): void {
    if (event.key !== 'Enter' && event.key !== 'Escape') return;
    // Escape leaves the field, not the dialog.
    event.preventDefault();
    event.stopPropagation();
    if (event.key === 'Enter') void this.follow();
    else this.#leave();
  }
}
