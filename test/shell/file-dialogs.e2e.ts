/*
 * Drives the open, save and folder dialogs by mouse and keyboard as a user would, and compares the
 * paths they resolve to. A test starts a dialog without awaiting it, works on it in the page, and
 * awaits the promise at the end. One shell and page serve all tests, while the folder with its
 * sample files is made anew before each. Waiting for a row or text between steps matters, since
 * keys pressed before a folder is listed would meet the old list.
 */
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { openTestShell, type TestShell } from './test-shell.ts';

const csv = { name: 'CSV', extensions: ['csv'] };
const excel = { name: 'Excel', extensions: ['xlsx'] };

let test: TestShell;
/**
 * The shell gets a function that reads this variable, so a test can switch the language while the
 * shell is running.
 */
let language: 'en' | 'de' = 'en';
let folder: string;
const inFolder = (...names: string[]) => names.map((name) => join(folder, name));

beforeAll(async () => {
  test = await openTestShell({ language: () => language });
});
afterAll(() => test.close());

beforeEach(() => {
  // Before the first test there is no folder yet to remove.
  if (folder) rmSync(folder, { recursive: true });
  language = 'en';
  folder = mkdtempSync(join(tmpdir(), 'file-dialog-'));
  // The names cover both filters, a hidden file and, below, a subfolder with a file of its own.
  for (const name of ['a.csv', 'b.csv', 'c.csv', 'd.xlsx', '.hidden.csv']) writeFileSync(join(folder, name), 'x');
  mkdirSync(join(folder, 'inner'));
  writeFileSync(join(folder, 'inner', 'deep.csv'), 'x');
});
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * Matches part of the accessible name, so a row is found even if it shows more than its file name.
 * Buttons are matched exactly.
 */
const row = (name: string) => test.page.getByRole('option', { name });
const button = (name: string) => test.page.getByRole('button', { name, exact: true });
const shownNames = () => test.page.locator('.row .name').allTextContents();

it('opens several files, by mouse', async () => {
  const chosen = test.shell.dialogs.open({ startPath: folder, filters: [csv, excel], multiple: true });
  await row('a.csv').click();
  // The first filter is in force, so d.xlsx is missing; the hidden file is missing too, and the
  // folder comes first.
  expect(await shownNames()).toEqual(['inner', 'a.csv', 'b.csv', 'c.csv']);
  // Shift extends the selection from a.csv to c.csv, and the next click takes b.csv out again,
  // which leaves a and c.
  await row('c.csv').click({ modifiers: ['Shift'] });
  await row('b.csv').click({ modifiers: ['ControlOrMeta'] });
  await button('Open').click();
  expect(await chosen).toEqual(inFolder('a.csv', 'c.csv'));
});

it('opens a file by keyboard, and the page hears none of the keys', async () => {
  const { page, shell } = test;
  // The listener sets the mark to 1 at any key that reaches the page's document, so 0 at the end
  // means that none did.
  await page.evaluate(() => {
    Object.assign(globalThis, { keys: 0 });
    document.addEventListener('keydown', () => Object.assign(globalThis, { keys: 1 }));
  });
  const chosen = shell.dialogs.open({ startPath: folder, filters: [csv, excel] });
  await row('inner').waitFor();
  // Typing a letter selects the entry that starts with it; Enter then opens the folder.
  await page.keyboard.press('i');
  await page.keyboard.press('Enter');
  await row('deep.csv').waitFor();
  await page.keyboard.press('Backspace');
  await row('a.csv').waitFor();
  // Back in the parent, the folder just left is the selected entry.
  expect(await page.locator('[aria-selected=true]').allTextContents()).toEqual([expect.stringContaining('inner')]);
  // Index 1 is the Excel filter, without which d.xlsx wouldn't be listed.
  await page.getByLabel('File type').selectOption({ index: 1 });
  await page.getByRole('listbox').press('d');
  await page.keyboard.press('Enter');
  expect(await chosen).toEqual(inFolder('d.xlsx'));
  expect(await page.evaluate('globalThis.keys')).toBe(0);
});

it('keeps the keyboard while folders open and wherever it is clicked', async () => {
  const { page, shell } = test;
  // The page still has the listener from the test before, so the mark is set back to 0 first.
  await page.evaluate(() => {
    Object.assign(globalThis, { keys: 0 });
    document.addEventListener('keydown', () => Object.assign(globalThis, { keys: 1 }));
  });
  const chosen = shell.dialogs.open({ startPath: join(folder, 'inner'), filters: [csv] });
  await row('deep.csv').waitFor();
  await page.keyboard.press('/');
  // Moves to the parent while the path field is in use; what is typed next continues the '/'
  // already entered, hence `slice(1)`.
  await page.keyboard.press('Alt+ArrowUp');
  await row('a.csv').waitFor();
  await page.keyboard.type(`${folder.slice(1)}/inner`);
  await page.keyboard.press('Enter');
  await row('deep.csv').waitFor();
  await button('Home').click();
  // The click on Home must hand the focus back to the list, or the next '/' wouldn't open the path
  // field.
  await page.locator('[role="listbox"]:focus').waitFor();
  await page.keyboard.press('/');
  await page.keyboard.type(`${folder.slice(1)}/inner`);
  await page.keyboard.press('Enter');
  await row('deep.csv').waitFor();
  await page.getByTitle(folder, { exact: true }).click();
  await row('a.csv').waitFor();
  await page.keyboard.press('b');
  await page.getByRole('heading', { name: 'Open File' }).click();
  // No entry starts with 5, so b.csv stays selected. The key is pressed after a click on the
  // heading, which must not let it through to the page.
  await page.keyboard.press('5');
  await button('Open').click();
  expect(await chosen).toEqual(inFolder('b.csv'));
  expect(await page.evaluate('globalThis.keys')).toBe(0);
});

it('takes Enter in the list for its button where no single entry is selected', async () => {
  const { page, shell } = test;
  const opened = shell.dialogs.open({ startPath: folder, filters: [csv], multiple: true });
  await row('a.csv').click();
  // Selects b.csv in addition to a.csv. With two entries Enter stands for the Open button.
  await page.keyboard.press('Shift+ArrowDown');
  await page.keyboard.press('Enter');
  expect(await opened).toEqual(inFolder('a.csv', 'b.csv'));

  const chosen = shell.dialogs.folder({ startPath: folder });
  await row('inner').waitFor();
  await page.keyboard.press('i');
  // The first Enter opens the selected folder. In there nothing can be selected, so the second one
  // chooses the folder itself.
  await page.keyboard.press('Enter');
  await page.getByText('No folders in here.').waitFor();
  await page.keyboard.press('Enter');
  expect(await chosen).toBe(join(folder, 'inner'));
});

it('takes a typed path, also of a hidden file', async () => {
  const { page, shell } = test;
  const chosen = shell.dialogs.open({ filters: [csv] });
  await page.getByRole('listbox').press('/');
  await page.keyboard.type(`${folder.slice(1)}/nothing.csv`);
  await page.keyboard.press('Enter');
  await page.getByText("doesn't exist").waitFor();
  // Selects the whole text of the field, so this time the path is typed with its leading slash.
  await page.keyboard.press('ControlOrMeta+a');
  await page.keyboard.type(folder);
  await page.keyboard.press('Enter');
  await row('a.csv').waitFor();
  await page.getByLabel('Hidden files').check();
  await row('.hidden.csv').dblclick();
  expect(await chosen).toEqual(inFolder('.hidden.csv'));
});

it('follows a typed path at a click on its button, too', async () => {
  const { page, shell } = test;
  const typePath = async (path: string) => {
    await page.getByRole('listbox').press('/');
    await page.keyboard.type(path.slice(1));
  };
  const opened = shell.dialogs.open({ startPath: folder, filters: [csv] });
  await row('a.csv').waitFor();
  // Nothing is selected yet; a typed path alone is enough to make the button usable.
  expect(await button('Open').isDisabled()).toBe(true);
  // Typing a folder's path and clicking Open only goes there; a file's path ends the dialog.
  await typePath(join(folder, 'inner'));
  await button('Open').click();
  await row('deep.csv').waitFor();
  await typePath(join(folder, 'b.csv'));
  await button('Open').click();
  expect(await opened).toEqual(inFolder('b.csv'));

  const chosen = shell.dialogs.folder({ startPath: folder });
  await row('inner').waitFor();
  await typePath(join(folder, 'inner'));
  // Here the typed folder is itself the answer, so the click chooses it instead of showing its
  // content.
  await button('Choose Folder').click();
  expect(await chosen).toBe(join(folder, 'inner'));
});

it('asks before it saves over a file', async () => {
  const { page, shell } = test;
  const chosen = shell.dialogs.save({ startPath: join(folder, 'a.csv'), filters: [csv] });
  await row('a.csv').waitFor();
  await page.keyboard.press('Enter');
  await page.getByText('Replace "a.csv"?').waitFor();
  // Escape closes just the question; the dialog stays open for another name.
  await page.keyboard.press('Escape');
  // The name is given without an ending. The filter adds .csv, and since b.csv exists, the
  // question comes again.
  await page.getByLabel('File name').fill('b');
  await page.keyboard.press('Enter');
  await button('Replace File').click();
  expect(await chosen).toBe(join(folder, 'b.csv'));
});

it('saves a new file in a new folder', async () => {
  const { page, shell } = test;
  const chosen = shell.dialogs.save({ startPath: join(folder, 'export.csv'), filters: [csv] });
  await button('New Folder').click();
  // 'inner' exists already, so the name is refused and the field stays open for another.
  await page.getByLabel('Folder name').fill('inner');
  await button('Create Folder').click();
  await page.getByText('This name is taken.').waitFor();
  await page.getByLabel('Folder name').fill('new');
  await page.keyboard.press('Enter');
  // The dialog has moved into the folder it created, and the file name from `startPath` is kept.
  await page.getByText('This folder is empty.').waitFor();
  await button('Save').click();
  expect(await chosen).toBe(join(folder, 'new', 'export.csv'));
  expect(existsSync(join(folder, 'new'))).toBe(true);
});

it('chooses a folder, and says when one can no longer be read', async () => {
  const { page, shell } = test;
  const chosen = shell.dialogs.folder({ startPath: folder });
  await row('inner').waitFor();
  expect(await shownNames()).toEqual(['inner']);
  // The folder vanishes while its row is still shown, so the double click leads to one that can't
  // be read.
  rmSync(join(folder, 'inner'), { recursive: true });
  await row('inner').dblclick();
  await page.getByText("This folder can't be read.").waitFor();
  await button('Parent folder').click();
  await page.getByText('No folders in here.').waitFor();
  await button('Choose Folder').click();
  expect(await chosen).toBe(folder);
});

it('saves what the page offers as a download', async () => {
  const { page } = test;
  await page.evaluate(() => {
    const link = document.createElement('a');
    link.href = URL.createObjectURL(new Blob(['Größe;1']));
    // A slash can't be part of a file name; the dialog suggests table-1.csv.
    link.download = 'table/1.csv';
    document.body.append(link);
    link.click();
    link.remove();
    // The address is revoked before the dialog is answered, and the content must still be saved.
    URL.revokeObjectURL(link.href);
  });
  const name = page.getByLabel('File name');
  await name.waitFor();
  expect(await name.inputValue()).toBe('table-1.csv');
  // An absolute path in the name field decides the folder too, and the missing ending is added.
  await name.fill(join(folder, 'saved'));
  await page.keyboard.press('Enter');
  // The test holds no promise for this save, so it polls for the file.
  await expect.poll(() => existsSync(join(folder, 'saved.csv'))).toBe(true);
  expect(readFileSync(join(folder, 'saved.csv'), 'utf8')).toBe('Größe;1');
});

it('speaks German, and gives nothing but the focus back when it is cancelled or its page is loaded again', async () => {
  const { page, shell } = test;
  language = 'de';
  await page.evaluate(() => document.body.append(document.createElement('input')));
  await page.locator('input').focus();
  const cancelled = shell.dialogs.open({ startPath: folder });
  await page.getByText('Datei öffnen').waitFor();
  await page.keyboard.press('Escape');
  expect(await cancelled).toBeNull();
  expect(await page.evaluate(() => document.activeElement?.tagName)).toBe('INPUT');
  const lost = shell.dialogs.save({ startPath: join(folder, 'x.csv') });
  await page.getByText('Datei speichern').waitFor();
  // A reload takes the dialog away unanswered; its promise must still settle, with null as after
  // Escape.
  await page.reload();
  expect(await lost).toBeNull();
});
