import type { AuthState } from '../../../shared/auth-state.ts';
import { KeyedStore, useStored } from '../../lib/keyed-store.ts';

/** Of the page: loading it again hides a new egg. */
const spent = new KeyedStore(false);
const EGG = 'egg';

/** After a catch the logo is only a logo. */
export function spendEgg(): void {
  if (!isEggSpent()) spent.set(EGG, true);
}

export const isEggSpent = (): boolean => spent.get(EGG);
export const useEggSpent = (): boolean => useStored(spent, EGG);

/** Put in by the build from its environment: e-mail addresses, set apart by commas. */
export const PLAY_AGAIN_EMAILS = addresses(import.meta.env.VANDREL_PAGE_PLAY_AGAIN_EMAILS);

/** Whether the account may play another round after a catch. */
export function canPlayAgain(account: AuthState['account'], allowed: ReadonlySet<string> = PLAY_AGAIN_EMAILS): boolean {
  return account !== null && allowed.has(comparable(account.email));
}

export function addresses(list: string | undefined): ReadonlySet<string> {
  return new Set(list?.split(',').map(comparable).filter(Boolean));
}

function comparable(email: string): string {
  return email.trim().toLowerCase();
}
