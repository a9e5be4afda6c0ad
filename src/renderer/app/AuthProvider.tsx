/*
 * Shares the sign-in state with the views below it. The state arrives over the bridge in two ways,
 * by a first read and by pushed changes. The operations only send requests and return no state, so
 * their effect shows when a change is pushed.
 */
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import type { AuthState } from '../../shared/auth-state.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { createRequiredContext } from '../lib/required-context.ts';

interface AuthContext extends AuthState {
  /** False until the first answer: "signed out" may not be true yet. */
  resolved: boolean;
  signIn(): Promise<void>;
  cancelSignIn(): Promise<void>;
  signOut(): Promise<void>;
}

const [AuthContextProvider, useAuth] = createRequiredContext<AuthContext>('useAuth', 'AuthProvider');

export { useAuth };

const SIGNED_OUT: AuthState = { account: null, status: 'signed-out', available: false };

export function AuthProvider({ children }: { children: ReactNode }) {
  const [bridge] = useState(vandrelBridge);
  const [known, setKnown] = useState<AuthState | null>(null);

  useEffect(() => {
    // Follows before it reads, so that a change between the two is not missed.
    const stopFollowing = bridge.auth.onChanged(setKnown);
    let isMounted = true;
    // When the read fails, a state pushed meanwhile stays; without one the user counts as signed
    // out, and `resolved` turns true either way.
    bridge.auth.getState().then(
      (state) => isMounted && setKnown(state),
      () => isMounted && setKnown((pushed) => pushed ?? SIGNED_OUT),
    );
    return () => {
      isMounted = false;
      stopFollowing();
    };
  }, [bridge]);

  const operations = useMemo(
    () => ({
      signIn: async () => void (await bridge.auth.signIn()),
      cancelSignIn: async () => void (await bridge.auth.cancelSignIn()),
      signOut: async () => void (await bridge.auth.signOut()),
    }),
    [bridge],
  );
  const value = useMemo(
    () => ({ ...(known ?? SIGNED_OUT), resolved: known !== null, ...operations }),
    [known, operations],
  );
  return <AuthContextProvider value={value}>{children}</AuthContextProvider>;
}
