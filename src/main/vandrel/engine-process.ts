import { type ChildProcess, spawn } from 'node:child_process';
import { log } from '../logger.ts';

export const SIGKILL_TIMEOUT_MS = 5_000;
const MAX_ERROR_TAIL = 8_192;

/** How a process ended; `error` when the system refused to start it. */
export interface Exit {
  code: number | null;
  signal: NodeJS.Signals | null;
  error?: Error;
}

/** One run of an engine's executable, whose output goes to the log. */
export class EngineProcess {
  readonly exited: Promise<Exit>;
  readonly #child: ChildProcess;
  #errorTail = '';
  #lastWords = '';

  /** `label` opens each line of the log. */
  constructor(binary: string, args: readonly string[], { env, label }: { env: NodeJS.ProcessEnv; label: string }) {
    const child = spawn(binary, args, { env, stdio: ['ignore', 'pipe', 'pipe'], windowsHide: true });
    child.stdout.setEncoding('utf8').on('data', (chunk: string) => log.info(`${label} ${chunk.trimEnd()}`));
    child.stderr.setEncoding('utf8').on('data', (chunk: string) => {
      log.warn(`${label} ${chunk.trimEnd()}`);
      this.#errorTail = (this.#errorTail + chunk).slice(-MAX_ERROR_TAIL);
      this.#lastWords = chunk.slice(-MAX_ERROR_TAIL);
    });
    this.#child = child;
    this.exited = new Promise((resolve) => {
      child.on('error', (error) => resolve({ code: null, signal: null, error }));
      // Not "exit": the last words, which tell why, may still be on their way then.
      child.once('close', (code, signal) => resolve({ code, signal }));
    });
  }

  /** The end of what it wrote to its standard error. */
  get errorTail(): string {
    return this.#errorTail.trim();
  }

  /** What it wrote last: an engine that ends by itself gives the reason in one go. */
  get lastWords(): string {
    return this.#lastWords.trim();
  }

  /** Asks it to end, and insists after a while. */
  async stop(): Promise<void> {
    this.#child.kill('SIGTERM');
    const insist = setTimeout(() => this.#child.kill('SIGKILL'), SIGKILL_TIMEOUT_MS);
    await this.exited;
    clearTimeout(insist);
  }
}
