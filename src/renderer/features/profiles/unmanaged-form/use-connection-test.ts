/*
 * Tests the connection in the form and remembers which values each outcome belongs to. Run checks
 * the fields, asks for a secret that is lacking, calls the bridge and keeps the answer with a
 * fingerprint of the tested values. Each render compares that fingerprint with the typed one, so
 * an edit needs no reset to make a result stale.
 */
import { useState } from 'react';
import type { UseFormReturn } from 'react-hook-form';
import type { UnmanagedTestResult } from '../../../../shared/external-state.ts';
import type { UnmanagedProfile } from '../../../../shared/ipc-contracts/self-run-profiles.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { ipcErrorMessage } from '../../../lib/ipc-error-message.ts';
import {
  CONNECTION_FIELDS,
  connectionFingerprint,
  formValues,
  lacksSecret,
  type UnmanagedFormValues,
} from './unmanaged-form-values.ts';

type FoundInstance = Extract<UnmanagedTestResult, { ok: true }>;

export type ConnectionTest = ReturnType<typeof useConnectionTest>;

/** Whether the connection on screen is known to work: each result holds for the values that it was got with. */
export function useConnectionTest(
  form: UseFormReturn<UnmanagedFormValues>,
  { profile, onFound }: { profile: UnmanagedProfile | undefined; onFound: (instance: FoundInstance) => void },
) {
  // What is stored worked when it was saved.
  const [testedFingerprint, setTestedFingerprint] = useState(profile && connectionFingerprint(formValues(profile)));
  // Kept apart from the fingerprint that passed. If A passes, B fails and the user types A again,
  // isTested is true, but there is no result to show, since the last one was about B.
  const [probe, setProbe] = useState<{ fingerprint: string; result: UnmanagedTestResult }>();
  const [isTesting, setIsTesting] = useState(false);
  const fingerprint = connectionFingerprint(form.watch());

  const run = async () => {
    // Stops before isTesting is set, so the button stays usable when a field is wrong.
    if (!(await form.trigger(CONNECTION_FIELDS, { shouldFocus: true }))) return;
    // Both fingerprints below come from these values, so what is typed during the test isn't taken
    // for tested.
    const values = form.getValues();
    if (lacksSecret(values, profile)) {
      const message = 'profiles.unmanagedForm.clientSecretRequired';
      form.setError('clientSecret', { message }, { shouldFocus: true });
      return;
    }
    setIsTesting(true);
    setProbe(undefined);
    const result = await testConnection(values, profile?.id);
    setProbe({ fingerprint: connectionFingerprint(values), result });
    if (result.ok) {
      onFound(result);
      setTestedFingerprint(connectionFingerprint(values));
    }
    setIsTesting(false);
  };

  return {
    run,
    isTesting,
    isTested: testedFingerprint === fingerprint,
    wasRun: probe !== undefined,
    /** Of the last test, while it is about what is on screen. */
    result: probe?.fingerprint === fingerprint ? probe.result : undefined,
  };
}

async function testConnection(
  { apiUrl, tokenUrl, clientId, clientSecret }: UnmanagedFormValues,
  profileId: string | undefined,
): Promise<UnmanagedTestResult> {
  try {
    // Without await here, a rejection would pass by the catch.
    return await vandrelBridge().external.unmanaged.test({
      apiUrl,
      ...(tokenUrl && { tokenUrl }),
      ...(clientId && { clientId }),
      ...(clientSecret && { clientSecret }),
      ...(profileId && { profileId }),
    });
  } catch (error) {
    // A rejected call becomes a failed result, so run goes on to end isTesting.
    return { ok: false, code: 'unknown', detail: ipcErrorMessage(error) };
  }
}
