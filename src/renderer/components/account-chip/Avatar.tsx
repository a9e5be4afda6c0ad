/*
 * Draws an account's picture through `RemoteAvatar`, with the address made from the email and the
 * initials from the name as its fallback.
 */
import { gravatarUrl, initialsOf } from '../../account/avatar-address.ts';
import { RemoteAvatar } from '../RemoteAvatar.tsx';

/** The signed-in user's picture. */
export function Avatar({ account, size }: { account: { name: string; email: string }; size: 'sm' | 'lg' }) {
  return (
    <RemoteAvatar
      src={gravatarUrl(account.email)}
      fallback={initialsOf(account.name)}
      className={size === 'lg' ? 'vr-account-avatar-lg' : undefined}
      fallbackClassName="vr-avatar-brand"
    />
  );
}
