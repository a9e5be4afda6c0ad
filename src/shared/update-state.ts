/** Where the updater is. Each change goes out whole, and keeps what it doesn't name. */
export interface UpdateState {
  status: 'idle' | 'checking' | 'available' | 'not-available' | 'downloading' | 'downloaded' | 'error';
  currentVersion: string;
  /** The newer release. */
  version?: string;
  /** Of the download, 0 to 100. */
  percent?: number;
  error?: string;
  releaseNotes?: string;
}
