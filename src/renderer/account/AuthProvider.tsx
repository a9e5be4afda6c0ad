/*
 * Shares the sign-in state and its operations with the components below the provider.
 * `signInState` tells `usePushedState` how to read the state and follow its changes; the provider
 * joins the result with `operations`, which return no state themselves.
 */
import { type ReactNode, useMemo } from 'react';
import type { AuthState } from '../../shared/auth-state.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { createRequiredContext } from '../lib/required-context.ts';
import { usePushedState } from '../lib/use-pushed-state.ts';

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

const signInState = {
  name: 'sign-in state',
  // A failed read counts as signed out and unavailable instead of surfacing as an error.
  read: () =>
    vandrelBridge()
      .auth.getState()
      .catch(() => SIGNED_OUT),
  follow: (onChange: (state: AuthState) => void) => vandrelBridge().auth.onChanged(onChange),
};

/** What they bring about arrives as a state. */
const operations = {
  signIn: async () => void (await vandrelBridge().auth.signIn()),
  cancelSignIn: async () => void (await vandrelBridge().auth.cancelSignIn()),
  signOut: async () => void (await vandrelBridge().auth.signOut()),
};

export function AuthProvider({ children }: { children: ReactNode }) {
  const known = usePushedState<AuthState | null>(signInState, null);
  // Null means that nothing is known yet: readers get the signed-out fields with `resolved` false.
  // The memo keeps one object per state, so a render of the provider alone doesn't update its
  // readers.
  const value = useMemo(() => ({ ...(known ?? SIGNED_OUT), resolved: known !== null, ...operations }), [known]);
  return <AuthContextProvider value={value}>{children}</AuthContextProvider>;
}
