import { isDeepStrictEqual } from 'node:util';
import { ASSEMBLY_STATUS_QUERY_STRING, type AssemblyStatus } from '../../shared/assembly-wait.ts';
import type {
  DatasetsStatus,
  EntityListMatches,
  EntityListPage,
  ExternalSourceOverlap,
} from '../../shared/external-datasets.ts';
import { sourceQueryField } from '../../shared/external-schema/field-roles.ts';
import { applyGoldenFieldSelection } from '../../shared/external-schema/golden.ts';
import type { ExternalInstanceRef, ExternalState } from '../../shared/external-state.ts';
import type { OverlapRegion } from '../../shared/ipc-contracts/external.ts';
import { shownAddress } from '../../shared/shown-address.ts';
import { broadcast } from '../broadcast.ts';
import { log } from '../logger.ts';
import { persistence } from '../persistence/index.ts';
import { classifyExternalError } from './classify-error.ts';
import { type ConfigChange, type RuleInfo, watchInstanceConfig } from './config-sync.ts';
import { datasetsJob } from './datasets/job.ts';
import { findCloudInstance, findUnmanaged } from './instance-ref.ts';
import { type IntrospectedInstance, introspectInstance, schemaOf } from './introspection.ts';
import { targetFor } from './target.ts';
import { type InstanceTarget, instanceGraphql } from './transport.ts';

let state: ExternalState = { status: 'idle' };
/** Each connect and disconnect ends the one before, with the requests that it still waits for. */
let attempt = new AbortController();
/** Of the connection that is ready. */
let reached: { target: InstanceTarget; introspected: IntrospectedInstance; rules?: RuleInfo } | undefined;
const listeners = new Set<(state: ExternalState) => void>();

function publish(next: ExternalState): ExternalState {
  state = next;
  broadcast('external.onChanged', next);
  for (const listener of listeners) listener(next);
  return next;
}

function beginAttempt(): AbortSignal {
  datasetsJob.cancel();
  attempt.abort();
  attempt = new AbortController();
  reached = undefined;
  return attempt.signal;
}

/** The account's analytics know only the instances that the account manages. */
function unsupportedStatus({ instanceId }: ExternalInstanceRef): DatasetsStatus {
  const detail = "the dataset list is built from Brannick's analytics API, which only covers instances it manages";
  return { instanceId, phase: 'failed', totalCount: null, error: { code: 'unsupported', detail } };
}

/** Says whether the connected instance still answers. It stays connected all the same: the next call may get through. */
function noteCall(target: InstanceTarget, failure: unknown): void {
  const error = failure === undefined ? undefined : classifyExternalError(failure);
  if (reached?.target !== target || isDeepStrictEqual(error, state.error)) return;
  const { error: _, ...answering } = state;
  publish({ ...answering, ...(error && { error }) });
}

/** What has been introspected, with the user's choices as they are stored now. */
function readyState(instance: ExternalInstanceRef, introspected: IntrospectedInstance): ExternalState {
  const { instanceId, name } = instance;
  const schema = schemaOf(introspected, name, persistence.getExternalFieldRoles(instanceId));
  const record = applyGoldenFieldSelection(schema.record, persistence.getExternalGoldenFields(instanceId));
  return { status: 'ready', instance, schema: { ...schema, record } };
}

const connectedId = () => externalConnection.connected().instance.instanceId;

/** The one connection to an engine that runs elsewhere. */
export const externalConnection = {
  getState: (): ExternalState => state,

  /** Gives back how to stop listening. */
  onStateChange(listener: (state: ExternalState) => void): () => void {
    listeners.add(listener);
    return () => listeners.delete(listener);
  },

  /** Never fails: what went wrong is a state. When something newer came meanwhile, the answer is the state of that. */
  async connect(id: string): Promise<ExternalState> {
    // Before the instance can fail: the next start tries again. Where it can't be stored, what was connected stays so.
    persistence.setActiveExternalInstanceId(id);
    const signal = beginAttempt();
    const known = findUnmanaged(id);
    if (!known) publish({ status: 'connecting' });
    const { instance, error } = known ?? (await findCloudInstance(id));
    if (signal.aborted) return state;
    if (error || !instance)
      return publish({ status: 'failed', ...(instance && { instance }), ...(error && { error }) });

    publish({ status: 'connecting', instance });
    try {
      const target: InstanceTarget = { ...targetFor(instance), onCall: (failure) => noteCall(target, failure) };
      const introspected = await introspectInstance(target, { signal });
      if (signal.aborted) return state;
      // A profile may have been renamed or removed meanwhile.
      const { instance: current = instance, error: gone } = findUnmanaged(id) ?? state;
      if (gone) return publish({ status: 'failed', error: gone });
      const ready = readyState(current, introspected);
      reached = { target, introspected };
      log.info(`[external] connected to ${instance.name} (${shownAddress(instance.apiUrl)})`);
      publish(ready);
      // The configuration of a deployment that the user runs isn't with the account.
      if (instance.origin !== 'unmanaged') {
        void watchInstanceConfig(id, (change) => externalConnection.applyConfig(id, change), signal);
      }
      return ready;
    } catch (cause) {
      if (signal.aborted) return state;
      const failure = classifyExternalError(cause);
      log.warn(`[external] connecting to ${instance.name} (${failure.code}): ${failure.detail}`);
      return publish({ ...state, status: 'failed', error: failure });
    }
  },

  /** Harmless when nothing is connected. */
  disconnect(): ExternalState {
    persistence.setActiveExternalInstanceId(null);
    beginAttempt();
    if (state.status === 'idle') return state;
    log.info('[external] disconnected');
    return publish({ status: 'idle' });
  },

  /**
   * What requests are made with. Who means one instance names it, and fails when another one has taken its place. A job
   * that goes on after the connection has changed keeps this, and stays with its instance.
   */
  connected(instanceId?: string) {
    const { status, instance, schema } = state;
    const isMeant = instanceId === undefined || instanceId === instance?.instanceId;
    if (status !== 'ready' || !instance || !schema || !reached || !isMeant) {
      throw new Error('no external instance is connected');
    }
    return { instance, schema, ...reached };
  },

  /** Takes over field roles and golden fields that were just stored. */
  refreshSchema(instanceId: string): void {
    if (state.status !== 'ready' || state.instance?.instanceId !== instanceId || !reached) return;
    publish({ ...state, ...readyState(state.instance, reached.introspected) });
  },

  /** Takes over what was read of an instance's configuration. Does nothing for another instance. */
  applyConfig(instanceId: string, { rules, sync }: ConfigChange): void {
    if (state.status !== 'ready' || state.instance?.instanceId !== instanceId || !reached) return;
    if (rules) reached = { ...reached, rules };
    const known = reached.rules?.rules;
    if (isDeepStrictEqual([known, sync], [state.rules, state.configSync ?? {}])) return;
    publish({ ...state, ...(known && { rules: known }), configSync: sync });
  },

  /** Does nothing for another instance. */
  rename(instanceId: string, name: string): void {
    if (state.instance?.instanceId === instanceId) publish({ ...state, instance: { ...state.instance, name } });
  },

  /** Of the list of all entities. It needs no connection, unlike the calls that follow. */
  datasetsStatus(): DatasetsStatus {
    const { instance } = state;
    return instance?.origin === 'unmanaged' ? unsupportedStatus(instance) : datasetsJob.getStatus();
  },

  async datasetsRun(force: boolean): Promise<DatasetsStatus> {
    const { instance, schema } = externalConnection.connected();
    if (instance.origin === 'unmanaged') return unsupportedStatus(instance);
    return datasetsJob.run(instance.instanceId, force, sourceQueryField(schema.record));
  },

  async datasetsPage(offset: number, limit: number, dir: EntityListPage['dir']): Promise<EntityListPage> {
    return datasetsJob.page(connectedId(), offset, limit, dir);
  },

  async datasetsFilter(query: string, region?: OverlapRegion): Promise<EntityListMatches> {
    return datasetsJob.filter(connectedId(), query, region);
  },

  async datasetsRegionPage(region: OverlapRegion, offset: number, limit: number): Promise<EntityListPage> {
    return datasetsJob.regionPage(connectedId(), region, offset, limit);
  },

  async datasetsOverlap(): Promise<ExternalSourceOverlap> {
    return datasetsJob.overlap(connectedId());
  },

  async assemblyStatus(): Promise<AssemblyStatus> {
    const { target } = externalConnection.connected();
    type Answer = { metrics: { assemblyStatus: AssemblyStatus } };
    return (await instanceGraphql<Answer>(target, ASSEMBLY_STATUS_QUERY_STRING)).metrics.assemblyStatus;
  },
};
