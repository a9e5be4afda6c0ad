/** The page's end of the way to the main process; everything above it is derived from the bridge's table. */
export interface Transport {
  /** Rejects with the message alone of what the main process threw. */
  call(channel: string, args: unknown[]): Promise<unknown>;
  send(channel: string, payload: unknown): void;
  on(event: string, listener: (payload: unknown) => void): () => void;
  /** Empty for a file that was not dropped from a folder of this machine. */
  pathForFile(file: File): string;
}
