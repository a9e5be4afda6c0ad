import type { AuthState } from '../../src/shared/auth-state.ts';
import type { Bridge } from '../../src/shared/channels.ts';

/** What the gallery's components ask of the main process: a sign-in that goes through a browser, and files. */
export function galleryBridge(): Bridge {
  const signedOut: AuthState = { account: null, status: 'signed-out', available: true };
  let state: AuthState = signedOut;
  const followers = new Set<(state: AuthState) => void>();
  const become = async (next: AuthState) => {
    state = next;
    for (const follow of followers) follow(state);
    return state;
  };
  let attempts = 0;
  const bridge = {
    ...emptyStore,
    ...layoutsInMemory(),
    auth: {
      getState: async () => state,
      // The first one is declined.
      signIn: () =>
        attempts++ === 0
          ? become({ ...signedOut, error: { code: 'denied', detail: 'access_denied' } })
          : become({ ...signedOut, status: 'signing-in' }),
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
    fs: {
      pickFile: async () => '/data/empty.csv',
      getPathForFile: (file: File) => (file.name === 'no-path.csv' ? '' : `/data/${file.name}`),
      profileFile: async (filePath: string) => {
        if (filePath.endsWith('broken.csv')) throw new Error('Error: "broken.csv" can’t be read.');
        return { filePath, columns: filePath.endsWith('empty.csv') ? [] : ['name', 'city'] };
      },
    },
  };
  return bridge as unknown as Bridge;
}

const never = () => () => {};

/** Nothing is connected. */
const emptyStore = {
  profiles: { list: async () => [], activeId: async () => null, onChanged: never },
  runtime: { status: async () => ({ status: 'idle' }), onChanged: never },
  external: { getState: async () => ({ status: 'idle' }), onChanged: never, unmanaged: { list: async () => [] } },
  analytics: { track: async () => {} },
};

function layoutsInMemory() {
  const layouts = ['tableColumns', 'tableColumnOrder', 'tableColumnWidths', 'tableAddedColumns'].map((name) => {
    const stored: Record<string, Record<string, unknown>> = {};
    const get = async (key: string) => stored[key] ?? {};
    const set = async (key: string, tableType: string, value: unknown) => {
      stored[key] = { ...stored[key], [tableType]: value };
      return stored[key];
    };
    return [name, { get, set }];
  });
  return Object.fromEntries(layouts);
}
