/*
 * Attaches an instance through the bridge and turns each way that can end into an `AttachOutcome`,
 * which `AttachProblem` then puts into words. The caller carries the outcome from one to the
 * other; null and success both draw nothing.
 */
import { useTranslation } from 'react-i18next';
import type { ExternalError } from '../../shared/external-state.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { externalErrorText } from '../lib/external-error-text.ts';
import { ipcErrorMessage } from '../lib/ipc-error-message.ts';
import { FailureLine } from './FailureLine.tsx';
import './attach-instance.css';

export type AttachOutcome =
  | { kind: 'connected' }
  /** It is attached all the same. */
  | { kind: 'not-connected'; failure: ExternalError }
  | { kind: 'error'; detail: string };

/** Adds an instance of another account to the profiles, and connects to it. Never rejects. */
export async function attachInstance(id: string): Promise<AttachOutcome> {
  try {
    const { state } = await vandrelBridge().saas.attached.add(id);
    // Only 'failed' counts against it: any other status is reported as connected.
    if (state.status !== 'failed') return { kind: 'connected' };
    // A failure that brings no error gets the code 'unknown', so that `AttachProblem` has a reason
    // to name.
    return { kind: 'not-connected', failure: state.error ?? { code: 'unknown', detail: '' } };
  } catch (error) {
    // Whatever is thrown above ends here, so callers need no catch of their own.
    return { kind: 'error', detail: ipcErrorMessage(error) };
  }
}

/** Why an instance isn't attached, or is attached and can't be used. */
export function AttachProblem({ outcome }: { outcome: AttachOutcome | null }) {
  const { t } = useTranslation();
  if (!outcome || outcome.kind === 'connected') return null;
  if (outcome.kind === 'error') {
    return <FailureLine>{t('profiles.attachedForm.error', { detail: outcome.detail })}</FailureLine>;
  }
  const { code, detail } = outcome.failure;
  return (
    <div className="vr-attach-problem">
      <FailureLine>{t('profiles.attachedForm.connectFailed', { reason: externalErrorText(t, code) })}</FailureLine>
      {detail && (
        <p className="vr-mono vr-cut" title={detail}>
          {detail}
        </p>
      )}
      <p className="vr-field-note">{t('profiles.attachedForm.connectFailedHint')}</p>
    </div>
  );
}
