import { EventEmitter } from 'node:events';
import { chmod } from 'node:fs/promises';
import { endpointForPort, portFromEndpoint } from '../../shared/endpoint.ts';
import { messageOf } from '../../shared/error-message.ts';
import type { FailureKind, Profile, RuntimeState } from '../../shared/ipc-contracts/profiles.ts';
import { log } from '../logger.ts';
import { serialQueue } from '../serial-queue.ts';
import { keepDataFolder, openDataFolder } from './data-folder.ts';
import { EngineProcess, type Exit } from './engine-process.ts';
import { resolveLaunchPaths } from './launch-paths.ts';
import { becomesFree, findFreePort, isAskable } from './ports.ts';
import { resolveConfigForProfile } from './profile-rules.ts';
import { waitUntilReady } from './readiness.ts';

interface Launch {
  profile: Profile;
  /** Live records of all other local profiles; the engine is told. */
  otherInstanceRecords: number;
  freshPort: boolean;
}

type Outcome = Extract<RuntimeState, { status: 'ready' | 'failed' }>;

/**
 * Runs the engine of one local profile at a time. Requests are carried out one after the other: a newer one cuts a
 * start short, the last one decides, and all of them resolve with the state that it led to.
 */
export class VandrelRuntime extends EventEmitter<{ change: [state: RuntimeState] }> {
  #state: RuntimeState = { status: 'idle' };
  #proc: EngineProcess | null = null;
  #configPath: string | null = null;
  #latest = new AbortController();
  #hasShutDown = false;
  readonly #inTurn = serialQueue();
  readonly #resolvePaths: typeof resolveLaunchPaths;

  constructor(resolvePaths = resolveLaunchPaths) {
    super();
    this.#resolvePaths = resolvePaths;
  }

  getState(): RuntimeState {
    return this.#state;
  }

  /** The rules that the running engine was started with. */
  getConfigPath(): string | null {
    return this.#state.status === 'ready' ? this.#configPath : null;
  }

  /** An engine that doesn't start is a state, not a rejection. */
  activate(profile: Profile, otherInstanceRecords = 0, { freshPort = false } = {}): Promise<RuntimeState> {
    return this.#request({ profile, otherInstanceRecords, freshPort });
  }

  async deactivate(): Promise<void> {
    await this.#request(null);
  }

  /** For the end of the program: an engine that something under way still asks for would outlive it. */
  async shutdown(): Promise<void> {
    this.#hasShutDown = true;
    await this.deactivate();
    this.removeAllListeners('change');
  }

  async #request(launch: Launch | null): Promise<RuntimeState> {
    this.#latest.abort();
    const request = new AbortController();
    this.#latest = request;
    await this.#inTurn(async () => {
      if (request.signal.aborted) return;
      await this.#stop();
      if (launch && !this.#hasShutDown) await this.#start(launch, request.signal);
    });
    // A newer request may have come meanwhile: then its outcome is the one that holds.
    for (let awaited = request; awaited !== this.#latest; ) {
      awaited = this.#latest;
      await this.#inTurn(() => {});
    }
    return this.#state;
  }

  async #start(launch: Launch, signal: AbortSignal): Promise<void> {
    const profileId = launch.profile.id;
    this.#setState({ status: 'starting', profileId });
    let outcome: Outcome;
    try {
      outcome = await this.#launch(launch, signal);
    } catch (error) {
      outcome = failed(profileId, messageOf(error));
    }
    // Cut short, it stays "starting" until the request that did so stops it.
    if (!signal.aborted) this.#setState(outcome);
  }

  async #launch(launch: Launch, signal: AbortSignal, { isRepeated = false } = {}): Promise<Outcome> {
    const { profile, otherInstanceRecords, freshPort } = launch;
    const label = `[vandrel:${profile.id}]`;
    const paths = this.#resolvePaths(profile.useCaseId);
    if (!paths.binaryExists) {
      const hint = `Drop the platform binary into extra-resources/vandrel/bin/${process.platform}/ and restart.`;
      const message = 'Vandrel binary not bundled yet';
      return { ...failed(profile.id, message, `Expected at: ${paths.binary}. ${hint}`), kind: 'no-engine' };
    }
    if (!paths.configExists) {
      return failed(profile.id, `Vandrel config for "${profile.useCaseId}" not found`, `Expected at: ${paths.config}.`);
    }

    const storedPort = freshPort ? undefined : (profile.port ?? portFromEndpoint(profile.lastEndpoint));
    const port = storedPort ?? (await findFreePort());
    if (!isAskable(port)) {
      return failed(profile.id, `No browser connects to port ${port}. Give the profile another one.`);
    }
    if (!(await becomesFree(port, signal))) {
      log.warn(`${label} port ${port} is already in use`);
      return portConflict(profile.id, port);
    }

    const dataDir = await openDataFolder(profile);
    // An archive may have lost the mode on its way here.
    if (process.platform !== 'win32') await chmod(paths.binary, 0o755).catch(() => {});
    this.#configPath = await resolveConfigForProfile(profile);
    const args = [String(port), this.#configPath, dataDir, String(otherInstanceRecords)];
    signal.throwIfAborted();
    log.info(`[vandrel] spawning ${paths.binary} ${args.join(' ')}`);
    const proc = new EngineProcess(paths.binary, args, {
      env: { ...process.env, ROROVOZ_LOCAL_PATH: paths.rorovozDir, VANDREL_PARENT_PID: String(process.pid) },
      label,
    });
    this.#proc = proc;

    const endpointUrl = endpointForPort(port);
    const probing = new AbortController();
    try {
      const exit = await Promise.race([
        waitUntilReady(endpointUrl, { signal: AbortSignal.any([signal, probing.signal]) }),
        proc.exited,
      ]);
      if (!exit) {
        await keepDataFolder(profile);
        void proc.exited.then((exit) => this.#exitedUnexpectedly(proc, profile.id, exit));
        return { status: 'ready', profileId: profile.id, endpointUrl };
      }
      this.#proc = null;
      if (exit.error) return { ...failed(profile.id, exit.error.message), kind: 'no-engine' };
      if (isPortConflict(proc.errorTail)) {
        // Somebody took a port that was free a moment ago. Nobody has asked for this one, so another will do.
        const mayRepeat = storedPort === undefined && !isRepeated;
        return mayRepeat ? this.#launch(launch, signal, { isRepeated: true }) : portConflict(profile.id, port);
      }
      log.error(`${label} exited during startup (code=${exit.code} signal=${exit.signal})`);
      return failed(profile.id, `Vandrel exited during startup (code ${exit.code ?? exit.signal})`, proc.errorTail);
    } catch (error) {
      signal.throwIfAborted();
      log.error(`${label} ${messageOf(error)}`);
      this.#proc = null;
      await proc.stop();
      return failed(profile.id, messageOf(error), proc.errorTail);
    } finally {
      probing.abort();
    }
  }

  #exitedUnexpectedly(proc: EngineProcess, profileId: string, { code, signal }: Exit): void {
    if (proc !== this.#proc) return;
    log.warn(`[vandrel:${profileId}] exited unexpectedly (code=${code} signal=${signal})`);
    this.#proc = null;
    const message = `Vandrel exited unexpectedly (code ${code ?? signal})`;
    // One that was killed had no time to say why.
    const state = failed(profileId, message, code === null ? undefined : proc.lastWords);
    this.#setState({ ...state, wasReady: true });
  }

  async #stop(): Promise<void> {
    if (this.#state.status === 'idle') return;
    this.#setState({ status: 'stopping', profileId: this.#state.profileId });
    const proc = this.#proc;
    // Forgotten first: an end that was asked for must not look like a crash.
    this.#proc = null;
    await proc?.stop();
    this.#setState({ status: 'idle' });
  }

  #setState(next: RuntimeState): void {
    this.#state = next;
    this.emit('change', next);
  }
}

/** In the words of the operating system, of the engine's database and of `data-folder`. */
const failureWords: [FailureKind, RegExp][] = [
  ['disk-full', /disk is full|no space left|disk quota exceeded/i],
  ['damaged-records', /file is not a database|disk image is malformed/],
  ['missing-records', /records is gone/],
];

function failed(profileId: string, message: string, detail?: string): Extract<Outcome, { status: 'failed' }> {
  const kind = failureWords.find(([, words]) => words.test(detail ?? message))?.[0];
  return { status: 'failed', profileId, message, ...(detail && { detail }), ...(kind && { kind }) };
}

function portConflict(profileId: string, port: number): Outcome {
  const message = `Port ${port} is already in use by another application.`;
  return { status: 'failed', profileId, message, kind: 'port-conflict', port };
}

function isPortConflict(output: string): boolean {
  return /bind:/i.test(output) && /address already in use|only one usage of each socket address/i.test(output);
}

/** The one engine of this program. */
export const vandrelRuntime = new VandrelRuntime();
