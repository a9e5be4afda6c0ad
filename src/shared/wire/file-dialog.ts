/** What the main process and the file dialog in the page tell each other. */

export interface FileFilter {
  name: string;
  /** Without dots, in lower case. */
  extensions: string[];
}

export interface FileDialogRequest {
  kind: 'open' | 'save' | 'folder';
  language: 'en' | 'de';
  /** Left out, the dialog names itself for its kind. */
  title?: string;
  folder: string;
  /** The proposed file name of a save dialog. */
  name: string;
  filters: FileFilter[];
  multiple: boolean;
  places: Place[];
}

/** A folder that people look for first. */
export interface Place {
  kind: 'home' | 'desktop' | 'documents' | 'downloads' | 'computer' | 'drive';
  name: string;
  path: string;
}

export interface FolderEntry {
  name: string;
  path: string;
  isFolder: boolean;
  isHidden: boolean;
  size: number;
  modifiedAt: number;
}

export interface FolderListing {
  path: string;
  /** The folders that lead to this one, the outermost first and this one last. */
  trail: { name: string; path: string }[];
  entries: FolderEntry[];
  isUnreadable: boolean;
}

/** What stands at a place that was typed. */
export interface FoundPath {
  path: string;
  is: 'folder' | 'file' | 'nothing' | 'nowhere' | 'bad-name';
}

export type NewFolderResult = { path: string } | { refused: 'exists' | 'bad-name' | 'not-allowed' };

/** What the dialog may ask while it is open. */
export interface FolderQuestions {
  list(folder: string): Promise<FolderListing>;
  /** `text` is a name, a path or one that begins with "~", seen from `folder`. */
  find(folder: string, text: string): Promise<FoundPath>;
  create(folder: string, name: string): Promise<NewFolderResult>;
}
