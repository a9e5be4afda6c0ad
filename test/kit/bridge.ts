import type { AuthState } from '../../src/shared/auth-state.ts';
import type { Bridge } from '../../src/shared/channels.ts';

/**
 * What the gallery's components ask of the main process: a sign-in that goes through a browser, files and profiles. What
 * they send there of use and of diagrams, the console tells.
 */
export function galleryBridge(): Bridge {
  const signedOut: AuthState = { account: null, status: 'signed-out', available: true };
  let state: AuthState = signedOut;
  const followers = new Set<(state: AuthState) => void>();
  // Stores the state before it tells the followers, so one that calls getState meanwhile gets the
  // new state. The body has no await, so all followers have run before the caller's promise
  // resolves.
  const become = async (next: AuthState) => {
    state = next;
    for (const follow of followers) follow(state);
    return state;
  };
  let attempts = 0;
  const bridge = {
    ...profiles(),
    tableColumns: tableLayouts('hidden'),
    tableColumnOrder: tableLayouts('order'),
    tableColumnWidths: tableLayouts('widths'),
    tableAddedColumns: tableLayouts('added'),
    auth: {
      getState: async () => state,
      // The first one is declined.
      signIn: () =>
        attempts++ === 0
          ? become({ ...signedOut, error: { code: 'denied', detail: 'access_denied' } })
          : become({ ...signedOut, status: 'signing-in' }),
      // This is the step that reaches 'signed-in': signIn itself stops at 'signing-in' from the
      // second attempt on.
      cancelSignIn: () =>
        become({ ...signedOut, status: 'signed-in', account: { name: 'Ida Hallgren', email: 'ida@nordhaf.example' } }),
      signOut: () => become(signedOut),
      onChanged: (follow: (state: AuthState) => void) => {
        followers.add(follow);
        return () => followers.delete(follow);
      },
    },
    saas: {
      organizations: {
        pendingInvitations: async () =>
          Array.from({ length: 12 }, (_, id) => ({
            organizationId: `${id}`,
            name: `No. ${id}`,
            invited: '2026-01-01',
          })),
      },
    },
    analytics: {
      // The values are joined in the order in which the caller wrote the properties, so reordering
      // them there changes the line.
      track: async (event: string, properties: object) =>
        console.debug([event, ...Object.values(properties)].join(' ')),
    },
    useCaseRules: { get: async () => [] },
    fingerprintAxes: { get: async () => null },
    clipboard: {
      writeImage: async (mime: string, image: Uint8Array) => console.debug(`${mime} ${image.length > 1000}`),
    },
    diagramHeights: {
      get: async () => JSON.parse(sessionStorage.getItem('heights') ?? '{}'),
      // Each save replaces the whole record, so the height of one diagram at most is kept, and
      // null leaves none.
      set: async (id: string, height: number | null) => {
        console.debug(`save ${id} ${height}`);
        sessionStorage.setItem('heights', JSON.stringify(height === null ? {} : { [id]: height }));
      },
    },
    fs: {
      // The picked path ends in 'empty.csv', so profiling it gives a file without columns.
      pickFile: async () => '/data/empty.csv',
      getPathForFile: (file: File) => (file.name === 'no-path.csv' ? '' : `/data/${file.name}`),
      profileFile: async (filePath: string) => {
        if (filePath.endsWith('broken.csv')) throw new Error('Error: "broken.csv" can’t be read.');
        return { filePath, columns: filePath.endsWith('empty.csv') ? [] : ['name', 'city'] };
      },
    },
  };
  // The cast turns off the compiler's check against Bridge, so a renamed or missing member shows
  // only when a page calls it.
  return bridge as unknown as Bridge;
}

/** Two profiles, whose engine is ready as soon as one is activated. */
function profiles() {
  const all = ['north', 'south'].map((id) => ({ id, name: id, useCaseId: 'person' }));
  const followers = new Set<(lists: object) => void>();
  let active = 'north';
  const runtime = () => ({ status: 'ready', profileId: active, endpointUrl: 'http://localhost:4017/graphql' });
  return {
    profiles: {
      list: async () => all,
      activeId: async () => active,
      onChanged: (follow: (lists: object) => void) => {
        followers.add(follow);
        return () => followers.delete(follow);
      },
    },
    runtime: {
      status: async () => runtime(),
      onChanged: () => () => {},
      activate: async (id: string) => {
        // Set before the followers run, so a follower that asks for the runtime's status gets the
        // new profile.
        active = id;
        for (const follow of followers) follow({ profiles: all, activeProfileId: id });
        return runtime();
      },
    },
    external: {
      importsOfAccount: async () => [],
      getState: async () => ({ status: 'idle' }),
      onChanged: () => () => {},
      unmanaged: { list: async () => [] },
    },
  };
}

/** Layouts outlive the page, as the settings do. */
function tableLayouts(name: string) {
  const read = (key: string): object => JSON.parse(localStorage.getItem(`${name} ${key}`) ?? '{}');
  return {
    get: async (key: string) => read(key),
    // Merges one table's layout over the others under the same key and returns them all. With the
    // name 'hidden' and the key 'north' the entry is 'hidden north', which keeps the four kinds of
    // layout apart.
    set: async (key: string, tableType: string, value: unknown) => {
      const tables = { ...read(key), [tableType]: value };
      localStorage.setItem(`${name} ${key}`, JSON.stringify(tables));
      return tables;
    },
  };
}
