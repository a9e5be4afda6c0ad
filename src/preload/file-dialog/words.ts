/*
 * Holds the texts of the file dialog in English and German, looked up by the language of the
 * request. The keys for request kinds, places and refusals come from the wire types, so a request
 * kind, language or refusal added there fails the type check until it has words here. Texts that
 * mention a file are functions, because each language puts the name into its own sentence and
 * quotation marks.
 */
import type { FileDialogRequest, NewFolderResult, Place } from '../../shared/wire/file-dialog.ts';

/**
 * Both languages must fill in every field; a new one has to be added to each table below.
 */
export interface Words {
  titles: Record<FileDialogRequest['kind'], string>;
  confirm: Record<FileDialogRequest['kind'], string>;
  /**
   * Partial, unlike the records around it: a kind of place may go without a word, so a lookup can
   * give undefined and the reader has to allow for that.
   */
  places: Partial<Record<Place['kind'], string>>;
  cancel: string;
  close: string;
  folderUp: string;
  folderPath: string;
  showHidden: string;
  fileType: string;
  fileName: string;
  name: string;
  size: string;
  changed: string;
  loading: string;
  emptyFolder: string;
  noFolders: string;
  nothingOfType: string;
  unreadable: string;
  missing(name: string): string;
  badFileName: string;
  newFolder: string;
  createFolder: string;
  folderName: string;
  /**
   * `Extract` keeps the results that carry a `refused` code, and their codes become the keys. The
   * code of a refused result can thus index this record directly, as "bad-name" does.
   */
  refused: Record<Extract<NewFolderResult, { refused: string }>['refused'], string>;
  replaceTitle(name: string): string;
  replaceText: string;
  replace: string;
}

/**
 * The annotation makes a missing language or text a compile error, so no fallback language is
 * needed at run time.
 */
export const WORDS: Record<FileDialogRequest['language'], Words> = {
  en: {
    titles: { open: 'Open File', save: 'Save File', folder: 'Choose Folder' },
    confirm: { open: 'Open', save: 'Save', folder: 'Choose Folder' },
    places: { home: 'Home', desktop: 'Desktop', documents: 'Documents', downloads: 'Downloads', computer: 'Computer' },
    cancel: 'Cancel',
    close: 'Close',
    folderUp: 'Parent folder',
    folderPath: 'Folder',
    showHidden: 'Hidden files',
    fileType: 'File type',
    fileName: 'File name',
    name: 'Name',
    size: 'Size',
    changed: 'Changed',
    loading: 'Loading…',
    emptyFolder: 'This folder is empty.',
    noFolders: 'No folders in here.',
    nothingOfType: 'No files of this type in here.',
    unreadable: "This folder can't be read.",
    // The name goes in unchanged: "a.csv" gives `"a.csv" doesn't exist.`
    missing: (name) => `"${name}" doesn't exist.`,
    badFileName: "A file can't have this name.",
    newFolder: 'New Folder',
    createFolder: 'Create Folder',
    folderName: 'Folder name',
    refused: {
      exists: 'This name is taken.',
      'bad-name': "A folder can't have this name.",
      'not-allowed': 'No folder can be created here.',
    },
    replaceTitle: (name) => `Replace "${name}"?`,
    replaceText: 'A file of this name exists. Replacing it overwrites its content, and that cannot be undone.',
    replace: 'Replace File',
  },
  de: {
    titles: { open: 'Datei öffnen', save: 'Datei speichern', folder: 'Ordner wählen' },
    confirm: { open: 'Öffnen', save: 'Speichern', folder: 'Ordner wählen' },
    places: {
      home: 'Benutzerordner',
      desktop: 'Schreibtisch',
      documents: 'Dokumente',
      downloads: 'Downloads',
      computer: 'Computer',
    },
    cancel: 'Abbrechen',
    close: 'Schließen',
    folderUp: 'Übergeordneter Ordner',
    folderPath: 'Ordner',
    showHidden: 'Versteckte Dateien',
    fileType: 'Dateityp',
    fileName: 'Dateiname',
    name: 'Name',
    size: 'Größe',
    changed: 'Geändert',
    loading: 'Wird geladen …',
    emptyFolder: 'Dieser Ordner ist leer.',
    noFolders: 'Hier sind keine Ordner.',
    nothingOfType: 'Hier sind keine Dateien dieses Typs.',
    unreadable: 'Dieser Ordner kann nicht gelesen werden.',
    // German quotation marks open low and close high, so "a.csv" gives `„a.csv“ gibt es nicht.`
    missing: (name) => `„${name}“ gibt es nicht.`,
    badFileName: 'So kann eine Datei nicht heißen.',
    newFolder: 'Neuer Ordner',
    createFolder: 'Ordner anlegen',
    folderName: 'Ordnername',
    refused: {
      exists: 'Dieser Name ist vergeben.',
      'bad-name': 'So kann ein Ordner nicht heißen.',
      'not-allowed': 'Hier kann kein Ordner angelegt werden.',
    },
    replaceTitle: (name) => `„${name}“ ersetzen?`,
    replaceText:
      'Es gibt schon eine Datei mit diesem Namen. Ihr Inhalt wird überschrieben und lässt sich nicht wiederherstellen.',
    replace: 'Datei ersetzen',
  },
};
