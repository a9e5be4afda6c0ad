/*
 * Asks for a new owner and for the profile's name before handing the profile over. ConfirmDialog
 * gets both conditions, the choice and the typed text, and runs the transfer on confirmation. If
 * the app is connected to that very profile, the connection is ended afterwards. The chosen target
 * is kept here rather than in the picker, whose panel content comes and goes.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ConfirmDialog } from '../../../components/ConfirmDialog.tsx';
import { useActiveConnection } from '../../../connection/active-connection.ts';
import { useExternalConnection } from '../../../connection/ExternalConnectionProvider.tsx';
import { useTransferInstance } from '../mutations.ts';
import { matchesShownName } from '../shown-name.ts';
import { OwnerPicker } from './OwnerPicker.tsx';
import type { TransferSource, TransferTarget } from './transfer-targets.ts';

export interface TransferProfileDialogProps {
  open: boolean;
  profile: { id: string; name: string };
  source: TransferSource;
  onClose: () => void;
  onTransferred: () => void;
}

/** Gives a cloud profile to another organization or user. */
export function TransferProfileDialog({ open, profile, source, onClose, onTransferred }: TransferProfileDialogProps) {
  const { t } = useTranslation();
  const [target, setTarget] = useState<TransferTarget | null>(null);
  const { mutateAsync: transfer } = useTransferInstance();
  const connection = useActiveConnection();
  const { disconnect } = useExternalConnection();
  // An external connection may have no instance; undefined then equals no profile id, and nothing
  // is disconnected later.
  const isConnected = connection.kind === 'external' && connection.instance?.instanceId === profile.id;
  const { name } = profile;
  return (
    <ConfirmDialog
      open={open}
      title={t('organizations.transfer.title', { name })}
      body={t('organizations.transfer.body')}
      choice={{
        control: <OwnerPicker source={source} value={target} onChange={setTarget} />,
        isMade: target !== null,
      }}
      typed={{
        label: t('organizations.transfer.confirmLabel', { name }),
        // Forgives differences in white space but not in case: "nordhaf group" doesn't confirm
        // "Nordhaf Group".
        isRight: (text) => matchesShownName(text, name),
      }}
      labels={{
        cancel: t('organizations.form.cancel'),
        confirm: t('organizations.transfer.confirm'),
        running: t('organizations.transfer.transferring'),
      }}
      onConfirm={async () => {
        if (!target) return;
        // Has to succeed before the connection is touched. A rejection leaves the handler here, so
        // a failed transfer keeps the user connected.
        await transfer({ instanceId: profile.id, targetId: target.id });
        // The user may not reach it any more. It is given away even when the connection can't be ended.
        if (isConnected)
          await disconnect().catch((error) => console.error('Failed to leave a transferred profile:', error));
      }}
      onDone={onTransferred}
      failureText={(detail) => t('organizations.transfer.error', { detail })}
      onClose={() => {
        // The component can stay mounted while open is false. Without this, the next opening would
        // start with the owner picked last time.
        setTarget(null);
        onClose();
      }}
    />
  );
}
