/*
 * Draws the contents of the account popup from the sign-in state that `useAuth` holds: who is
 * signed in, a note or an error, and below them the actions that fit the state. The actions begin
 * or cancel a sign-in, open the organizations page, or hand the sign-out to the parent. None of
 * them is awaited here, as the menu redraws whenever the state changes. The badge for pending
 * invitations is exported too, so it can stand outside the menu.
 */
import { useNavigate } from '@tanstack/react-router';
import { ArrowRight, Building2, ChevronRight, LogOut, X } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { AuthErrorCode } from '../../../shared/auth-state.ts';
import { useAuth } from '../../account/AuthProvider.tsx';
import { usePendingInvitations } from '../../account/pending-invitations.ts';
import { moveThroughMenu } from '../menu/menu-keys.ts';
import { Spinner } from '../ui/Spinner.tsx';
import { Avatar } from './Avatar.tsx';
import { MenuItem } from './MenuItem.tsx';
import { PendingCount } from './PendingCount.tsx';

/**
 * `satisfies` checks the keys against `AuthErrorCode`, while the wider declared type allows a
 * lookup with any string.
 */
const ERROR_KEYS: Partial<Record<string, string>> = {
  denied: 'nav.account.error.denied',
  timeout: 'nav.account.error.timeout',
  'port-in-use': 'nav.account.error.portInUse',
  network: 'nav.account.error.network',
  clock: 'nav.account.error.clock',
  'not-configured': 'nav.account.unavailable',
} satisfies Partial<Record<AuthErrorCode, string>>;

/**
 * 'port-in-use' gives 'nav.account.error.portInUse'; a code that the table doesn't list gets the
 * message for an unknown error.
 */
export function errorMessageKey(code: string): string {
  return ERROR_KEYS[code] ?? 'nav.account.error.unknown';
}

export interface AccountMenuProps {
  close: () => void;
  onSignOut: () => Promise<void>;
}

export function AccountMenu({ close, onSignOut }: AccountMenuProps) {
  const { t } = useTranslation();
  // An error is shown only while sign-in is available and none is running. When it isn't
  // available, a signed-out user reads the note instead.
  const { account, status, available, error } = useAuth();
  return (
    <div
      role="menu"
      tabIndex={-1}
      aria-label={t('nav.account.menuLabel')}
      className="vr-account-menu"
      onKeyDown={moveThroughMenu}
    >
      {status === 'signed-in' && account && (
        <div className="vr-account-menu-head">
          <Avatar account={account} size="lg" />
          <span className="vr-account-text">
            <b>{account.name}</b>
            <span>{account.email}</span>
          </span>
        </div>
      )}
      {!available && status === 'signed-out' && <p className="vr-account-menu-note">{t('nav.account.unavailable')}</p>}
      {available && status !== 'signing-in' && error && (
        <div className="vr-account-menu-error" role="alert">
          <p>{t(errorMessageKey(error.code))}</p>
          {error.detail && (
            <p className="vr-mono vr-cut" title={error.detail}>
              {error.detail}
            </p>
          )}
        </div>
      )}
      <AccountActions close={close} onSignOut={onSignOut} />
    </div>
  );
}

function AccountActions({ close, onSignOut }: AccountMenuProps) {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const { status, available, error, signIn, cancelSignIn } = useAuth();
  // Both states are handled before `available` is looked at, so a running sign-in can still be
  // cancelled and a session still ended when no new sign-in could begin.
  if (status === 'signing-in') {
    return (
      <>
        <p className="vr-account-menu-note">
          <Spinner />
          {t('nav.account.waitingForBrowser')}
        </p>
        <MenuItem icon={X} label={t('nav.account.cancelSignIn')} onClick={() => ignoringFailure(cancelSignIn())} />
      </>
    );
  }
  if (status === 'signed-in') {
    return (
      <>
        <MenuItem
          tone="neutral"
          icon={Building2}
          label={t('nav.account.organizations')}
          trailing={
            <>
              <PendingInvitationCount />
              <ChevronRight aria-hidden />
            </>
          }
          onClick={() => {
            close();
            void navigate({ to: '/organizations' });
          }}
        />
        <hr />
        <MenuItem
          icon={LogOut}
          label={t('nav.account.signOut')}
          onClick={() => {
            // Closes at once, or the menu would stay open until the sign-out settles.
            close();
            ignoringFailure(onSignOut());
          }}
        />
      </>
    );
  }
  if (!available) return null;
  return (
    <MenuItem
      icon={ArrowRight}
      label={t(error ? 'nav.account.tryAgain' : 'nav.account.signIn')}
      onClick={() => ignoringFailure(signIn())}
    />
  );
}

/** The sign-in state that is pushed next tells how it went. */
function ignoringFailure(call: Promise<void>): void {
  // Without the handler a rejected call would surface as an unhandled rejection.
  call.catch(() => {});
}

export function PendingInvitationCount({ ring }: { ring?: boolean }) {
  const { t } = useTranslation();
  // Until there is data the count is 0, and no badge is drawn.
  const count = usePendingInvitations().data?.length ?? 0;
  if (count === 0) return null;
  return <PendingCount count={count} label={t('nav.account.pendingInvitations', { count })} ring={ring} />;
}
