import type { Shell } from './shell/shell.ts';

let shell: Shell | undefined;

/** Start-up opens the shell and says here which it is. */
export function provideDesktop(opened: Shell): void {
  shell = opened;
}

/** For handlers and services that work with dialogs, the clipboard, the keyring or other programs. */
export function desktop(): Shell {
  if (!shell) throw new Error('The desktop shell is not open yet.');
  return shell;
}
