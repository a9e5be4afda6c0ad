import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { freePort } from '../../test/free-port.ts';
import { PATIENCE_MS } from '../../test/patience.ts';
import { engineResources } from '../build-lists.ts';

export const engineEnvironment = {
  ...process.env,
  ROROVOZ_LOCAL_PATH: join(engineResources, 'configs', 'reflists'),
};

export interface EngineOptions {
  useCase?: 'person' | 'company';
  dataDir: string;
  port?: number;
  otherRecords?: number;
  configFile?: string;
}

export function executableOf(useCase: 'person' | 'company'): string {
  const extension = process.platform === 'win32' ? '.exe' : '';
  return join(engineResources, 'bin', process.platform, `vandrel-${useCase}${extension}`);
}

/** Starts the real executable, as the workbench does. `buildEngine` has to have run. */
export function spawnEngine(args: readonly string[], { useCase = 'person' }: Pick<EngineOptions, 'useCase'> = {}) {
  return spawn(executableOf(useCase), args, {
    stdio: ['ignore', 'ignore', 'pipe'],
    env: engineEnvironment,
  });
}

/** An engine of its own process that has answered its first probe. */
export class RunningEngine {
  readonly port: number;
  readonly process: ChildProcess;
  errorOutput = '';

  private constructor(port: number, child: ChildProcess) {
    this.port = port;
    this.process = child;
    child.stderr?.on('data', (chunk) => {
      this.errorOutput += chunk;
    });
  }

  static async start(options: EngineOptions): Promise<RunningEngine> {
    const { useCase = 'person', dataDir, port = await freePort(), otherRecords = 0 } = options;
    const configFile = options.configFile ?? join(engineResources, 'configs', `${useCase}.json`);
    const child = spawnEngine([String(port), configFile, dataDir, String(otherRecords)], { useCase });
    const engine = new RunningEngine(port, child);
    const giveUp = AbortSignal.timeout(PATIENCE_MS);
    for (;;) {
      try {
        await engine.ask('{ __typename }', {}, giveUp);
        return engine;
      } catch (cause) {
        if (child.exitCode !== null || child.signalCode !== null)
          throw new Error(`the engine ended with ${child.signalCode ?? child.exitCode}: ${engine.errorOutput}`);
        await sleep(10);
        if (!giveUp.aborted) continue;
        await engine.stop('SIGKILL');
        throw new Error(`the engine has not answered on port ${port}: ${engine.errorOutput}`, { cause });
      }
    }
  }

  get url(): string {
    return `http://localhost:${this.port}/graphql`;
  }

  /** The answer as it stands: `data`, `errors` or both. */
  async ask(
    query: string,
    variables: object = {},
    signal: AbortSignal | null = null,
    // biome-ignore lint/suspicious/noExplicitAny: tests and benchmarks name the members that they selected
  ): Promise<{ data?: any; errors?: { message: string }[] }> {
    const response = await fetch(this.url, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ query, variables }),
      signal,
    });
    if (response.status !== 200) throw new Error(`status ${response.status}`);
    return (await response.json()) as Awaited<ReturnType<RunningEngine['ask']>>;
  }

  /** The data of an answer; an error of the engine is thrown. */
  // biome-ignore lint/suspicious/noExplicitAny: as above
  async query(query: string, variables: object = {}): Promise<any> {
    const { data, errors } = await this.ask(query, variables);
    if (errors) throw new Error(errors.map((error) => error.message).join('\n'));
    return data;
  }

  /** Waits until all submitted records are linked. */
  async assembled(): Promise<void> {
    while ((await this.query('{ metrics { assemblyStatus { state } } }')).metrics.assemblyStatus.state !== 'READY') {
      await new Promise((resolve) => setTimeout(resolve, 10));
    }
  }

  /** Ends the process and gives its exit code; null after a kill. */
  async stop(signal: 'SIGTERM' | 'SIGINT' | 'SIGKILL' = 'SIGTERM'): Promise<number | null> {
    if (this.process.exitCode === null && this.process.signalCode === null) {
      const ended = once(this.process, 'exit');
      this.process.kill(signal);
      await ended;
    }
    return this.process.exitCode;
  }
}
