/*
 * Draws the button that shows the account's state and opens a menu above which nothing else has to
 * know about signing out. The menu's sign-out first asks the main process for the account's
 * imports. If there are none it goes through at once; otherwise their list is handed to a dialog,
 * which gets the plain sign-out to call.
 */
import { ChevronUp, User } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useAuth } from '../../account/AuthProvider.tsx';
import { vandrelBridge } from '../../lib/bridge.ts';
import { usePopover } from '../../lib/use-popover.ts';
import { focusMenu } from '../menu/menu-keys.ts';
import '../menu/popup.css';
import { Spinner } from '../ui/Spinner.tsx';
import './AccountChip.css';
import { AccountMenu, PendingInvitationCount } from './AccountMenu.tsx';
import { Avatar } from './Avatar.tsx';
import { SignOutDialog } from './SignOutDialog.tsx';

/** Who is signed in, and the way to sign in and out. */
export function AccountChip() {
  const { t } = useTranslation();
  // The signed-in look needs the account as well as the status; until both are there the button
  // says that nobody is signed in.
  const { account, status, signOut } = useAuth();
  const menu = usePopover(focusMenu);
  // Empty until a sign-out finds imports, and emptied again when the dialog closes.
  const [imports, setImports] = useState<readonly string[]>([]);
  const signOutOrAsk = async () => {
    // Asked anew at each attempt, since imports can start or end while the chip is on screen.
    const running = await vandrelBridge().external.importsOfAccount();
    if (running.length === 0) return signOut();
    // Signs nobody out yet: that is left to the dialog, whose `signOut` doesn't come through here
    // and so doesn't ask twice.
    setImports(running);
  };
  return (
    <>
      <button {...menu.trigger} type="button" className="vr-account-chip">
        {status === 'signed-in' && account ? (
          <>
            <span className="vr-account-picture">
              <Avatar account={account} size="sm" />
              <PendingInvitationCount ring />
            </span>
            <span className="vr-account-text">
              <b>{account.name}</b>
              <span>{account.email}</span>
            </span>
          </>
        ) : (
          <>
            <span className="vr-avatar vr-avatar-neutral">
              {status === 'signing-in' ? <Spinner size={16} /> : <User size={16} aria-hidden />}
            </span>
            <span className="vr-account-text">
              {t(status === 'signing-in' ? 'nav.account.signingIn' : 'nav.account.notSignedIn')}
            </span>
          </>
        )}
        <ChevronUp aria-hidden className="vr-account-chevron" />
      </button>
      <div {...menu.panel} className="vr-popup vr-account-popup">
        {menu.isOpen && <AccountMenu close={menu.close} onSignOut={signOutOrAsk} />}
      </div>
      <SignOutDialog imports={imports} onSignOut={signOut} onClose={() => setImports([])} />
    </>
  );
}
