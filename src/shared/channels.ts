import { mcp, mcpCommand, reviewAssessor, searchAssistant, tools } from './bridge/agents.ts';
import { analytics, app, clipboard, legal, releaseLog, updates } from './bridge/application.ts';
import { auth, saas } from './bridge/cloud-account.ts';
import { assembly, batches, entityStream, profileStats, profiles, runtime, useCaseRules } from './bridge/engine.ts';
import { external } from './bridge/external.ts';
import { dataExport, fs, sampleData } from './bridge/files.ts';
import type { Event, Handled, Local, Member, OneWay, Request } from './bridge/members.ts';
import { analyticsDisabled, autoHideUI, demoMode, locale, theme } from './bridge/preferences.ts';
import { batchSearch, screeningLists } from './bridge/screening.ts';
import {
  applyFilterToDiagrams,
  diagramHeights,
  fingerprintAxes,
  gqlConsole,
  openEntities,
  recentEntity,
  recents,
  review,
  tableAddedColumns,
  tableColumnOrder,
  tableColumns,
  tableColumnWidths,
  templates,
  workspaces,
} from './bridge/view-state.ts';
import type { WrittenValue } from './wire/value-slices.ts';

/**
 * Everything that the page and the main process tell each other. The page's `window.vandrel`, the handlers' types and
 * the checks of their arguments all come from here.
 */
export const channels = {
  profiles,
  runtime,
  theme,
  locale,
  autoHideUI,
  analyticsDisabled,
  demoMode,
  auth,
  saas,
  external,
  recents,
  review,
  recentEntity,
  openEntities,
  workspaces,
  fs,
  dataExport,
  batchSearch,
  screeningLists,
  templates,
  profileStats,
  batches,
  entityStream,
  fingerprintAxes,
  tableColumns,
  tableColumnWidths,
  tableColumnOrder,
  tableAddedColumns,
  applyFilterToDiagrams,
  useCaseRules,
  legal,
  releaseLog,
  app,
  gqlConsole,
  diagramHeights,
  clipboard,
  sampleData,
  analytics,
  updates,
  mcp,
  assembly,
  tools,
  reviewAssessor,
  searchAssistant,
  mcpCommand,
};

type Table = typeof channels;

type NameIn<T> = { [K in keyof T & string]: T[K] extends Member ? K : `${K}.${NameIn<T[K]>}` }[keyof T & string];
/** As in "profiles.list" and "saas.attached.add". */
type Name = NameIn<Table>;

type MemberAt<N extends string, T = Table> = N extends `${infer Namespace extends keyof T & string}.${infer Rest}`
  ? MemberAt<Rest, T[Namespace]>
  : N extends keyof T
    ? T[N]
    : never;
type NameOf<Kind> = { [N in Name]: MemberAt<N> extends Kind ? N : never }[Name];

export type RequestName = NameOf<Request>;
export type OneWayName = NameOf<OneWay>;
export type EventName = NameOf<Event>;

export type EventPayload<N extends EventName> = MemberAt<N> extends Event<infer Payload> ? Payload : never;

type Answer<T> = T | WrittenValue<T>;

/** What the main process does for a call: it gets checked arguments and gives the answer, now or later. */
export type Handler<N extends RequestName | OneWayName> =
  MemberAt<N> extends Handled<infer Signature, infer Payload>
    ? (...payload: Payload) => ReturnType<Signature> | Promise<Answer<Awaited<ReturnType<Signature>>>>
    : never;

type Callable<T> = {
  readonly [K in keyof T]: T[K] extends Request<infer Signature>
    ? (...args: Parameters<Signature>) => Promise<Awaited<ReturnType<Signature>>>
    : T[K] extends OneWay<infer Signature>
      ? (...args: Parameters<Signature>) => void
      : T[K] extends Event<infer Payload>
        ? (listener: (payload: Payload) => void) => () => void
        : T[K] extends Local<infer Signature>
          ? Signature
          : Callable<T[K]>;
};

/** `window.vandrel`: what the page may ask of the main process. */
export type Bridge = Callable<Table>;

function* membersOf(table: object, namespace = ''): Generator<[name: string, member: Member]> {
  for (const [key, value] of Object.entries(table)) {
    if ('kind' in value) yield [namespace + key, value];
    else yield* membersOf(value, `${namespace}${key}.`);
  }
}

export const members: ReadonlyMap<string, Member> = new Map(membersOf(channels));

export type BridgeOutline = Record<string, Member['kind']>;

/** All that the preload script needs to know: the schemas would make every page load slower. */
export const bridgeOutline: BridgeOutline = Object.fromEntries([...members].map(([name, { kind }]) => [name, kind]));
