import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../components/ui/Button.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../../components/ui/Dialog.tsx';
import { Notice } from '../../components/ui/Notice.tsx';
import { Spinner } from '../../components/ui/Spinner.tsx';
import { useVandrel } from '../../connection/VandrelStoreProvider.tsx';
import { ipcErrorMessage } from '../../lib/ipc-error-message.ts';

export interface DeleteTarget {
  id: string;
  name: string;
  kind: 'local' | 'unmanaged' | 'attached';
}

const BODY_KEY: Record<DeleteTarget['kind'], string> = {
  local: 'profiles.delete.body',
  unmanaged: 'profiles.delete.bodyUnmanaged',
  attached: 'profiles.delete.bodyAttached',
};

/** Open while there is something to delete. Stays open with the reason when that fails. */
export function DeleteProfileDialog({ target, onClose }: { target: DeleteTarget | null; onClose: () => void }) {
  const { t } = useTranslation();
  const store = useVandrel();
  const [isDeleting, setIsDeleting] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);

  const close = () => {
    if (isDeleting) return;
    setFailure(null);
    onClose();
  };
  const confirm = async ({ id, kind }: DeleteTarget) => {
    const remove = {
      local: store.removeProfile,
      unmanaged: store.removeUnmanagedProfile,
      attached: store.detachInstance,
    }[kind];
    setIsDeleting(true);
    setFailure(null);
    try {
      await remove(id);
      onClose();
    } catch (error) {
      console.error('[profiles] delete failed', error);
      setFailure(ipcErrorMessage(error));
    } finally {
      setIsDeleting(false);
    }
  };

  return (
    <Dialog open={target !== null} onOpenChange={close}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{t('profiles.delete.title')}</DialogTitle>
          <DialogDescription>{target && t(BODY_KEY[target.kind], { name: target.name })}</DialogDescription>
        </DialogHeader>
        {failure && (
          <DialogBody>
            <Notice>{failure}</Notice>
          </DialogBody>
        )}
        <DialogFooter>
          <Button variant="outline" disabled={isDeleting} onClick={close}>
            {t('profiles.delete.cancel')}
          </Button>
          <Button variant="destructive" disabled={isDeleting} onClick={() => target && confirm(target)}>
            {isDeleting && <Spinner size={16} />}
            {t(isDeleting ? 'profiles.delete.deleting' : 'profiles.delete.confirm')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
