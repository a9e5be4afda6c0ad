/*
 * Builds a modal dialog around the caller's content and turns its outcome into a promise. The
 * cancel button and the browser's cancel event settle it with false. Submitting asks `onConfirm`
 * first: undefined settles it with true, while a text appears in `problem` and leaves the form
 * open for another try.
 */
import { element } from './element.ts';

export interface QuestionOptions {
  title: string;
  content: HTMLElement;
  confirm: string;
  cancel: string;
  /** Gives what is wrong, and the question stays; nothing ends it. */
  onConfirm(): Promise<string | undefined>;
}

/** A small dialog over the file dialog; resolves with whether it was confirmed. */
export function askQuestion(parent: ParentNode, options: QuestionOptions): Promise<boolean> {
  const problem = element('p', { className: 'problem', role: 'alert' });
  const cancel = element('button', { type: 'button', className: 'button outline' }, options.cancel);
  const form = element(
    'form',
    {},
    element('h2', { id: 'question-title' }, options.title),
    options.content,
    problem,
    element('footer', {}, cancel, element('button', { type: 'submit', className: 'button primary' }, options.confirm)),
  );
  const dialog = element('dialog', { className: 'question', aria: { labelledby: 'question-title' } }, form);
  return new Promise((resolve) => {
    const end = (isConfirmed: boolean) => {
      dialog.close(); // gives the focus back
      dialog.remove();
      resolve(isConfirmed);
    };
    cancel.addEventListener('click', () => end(false));
    // Escape arrives here. The browser's own closing is held off, as it would neither remove the
    // element nor settle the promise; `end` does both.
    dialog.addEventListener('cancel', (event) => {
      event.preventDefault();
      end(false);
    });
    form.addEventListener('submit', async (event) => {
      event.preventDefault();
      const wrong = await options.onConfirm();
      if (wrong === undefined) end(true);
      else problem.textContent = wrong;
    });
    // `showModal` throws on an element outside the document, so appending comes first.
    parent.append(dialog);
    dialog.showModal();
  });
}
