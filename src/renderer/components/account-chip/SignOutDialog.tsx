import { useTranslation } from 'react-i18next';
import { ConfirmDialog } from '../ConfirmDialog.tsx';

export interface SignOutDialogProps {
  /** The cloud profiles that imports are on their way to. It is open while there are any. */
  imports: readonly string[];
  onSignOut: () => Promise<void>;
  onClose: () => void;
}

/** Asks before an import ends with the session. */
export function SignOutDialog({ imports, onSignOut, onClose }: SignOutDialogProps) {
  const { t } = useTranslation();
  return (
    <ConfirmDialog
      open={imports.length > 0}
      title={t('nav.account.endImport.title')}
      body={t('nav.account.endImport.body', { profiles: imports.join(', ') })}
      labels={{
        cancel: t('nav.account.endImport.cancel'),
        confirm: t('nav.account.signOut'),
        running: t('nav.account.endImport.running'),
      }}
      onConfirm={async () => {
        await onSignOut();
        onClose();
      }}
      failureText={(detail) => detail}
      onClose={onClose}
    />
  );
}
