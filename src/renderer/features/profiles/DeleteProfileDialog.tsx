/*
 * Asks before a profile is removed and then calls the store. The target's kind selects both the
 * text of the question and the store method, so the two always go together. The parent controls
 * visibility through the target and clears it in onClose.
 */
import { useTranslation } from 'react-i18next';
import { ConfirmDialog } from '../../components/ConfirmDialog.tsx';
import { useVandrel } from '../../connection/VandrelStoreProvider.tsx';

export interface DeleteTarget {
  id: string;
  name: string;
  kind: 'local' | 'unmanaged' | 'attached';
}

/**
 * The Record type makes a new kind a compile error until it has a text here; the lookup of store
 * methods below is indexed by the same kinds.
 */
const BODY_KEY: Record<DeleteTarget['kind'], string> = {
  local: 'profiles.delete.body',
  unmanaged: 'profiles.delete.bodyUnmanaged',
  attached: 'profiles.delete.bodyAttached',
};

/** Open while there is something to delete. Stays open with the reason when that fails. */
export function DeleteProfileDialog({ target, onClose }: { target: DeleteTarget | null; onClose: () => void }) {
  const { t } = useTranslation();
  const store = useVandrel();
  const remove = {
    local: store.removeProfile,
    unmanaged: store.removeUnmanagedProfile,
    attached: store.detachInstance,
  };
  return (
    <ConfirmDialog
      open={target !== null}
      title={t('profiles.delete.title')}
      body={target ? t(BODY_KEY[target.kind], { name: target.name }) : ''}
      labels={{
        cancel: t('profiles.delete.cancel'),
        confirm: t('profiles.delete.confirm'),
        running: t('profiles.delete.deleting'),
      }}
      onConfirm={async () => {
        if (!target) return;
        try {
          await remove[target.kind](target.id);
        } catch (error) {
          console.error('[profiles] delete failed', error);
          // Passed on so that ConfirmDialog learns of the failure. It also skips onClose below,
          // which would take the dialog and its reason away.
          throw error;
        }
        onClose();
      }}
      failureText={(detail) => detail}
      onClose={onClose}
    />
  );
}
