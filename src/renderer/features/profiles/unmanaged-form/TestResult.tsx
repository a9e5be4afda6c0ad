/*
 * Shows how a connection test ended: the counts of fields it found, or the text for its error code
 * with the detail, if there is one.
 */
import { Check } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { UnmanagedTestResult } from '../../../../shared/external-state.ts';
import { externalErrorText } from '../../../lib/external-error-text.ts';

export function TestResult({ result }: { result: UnmanagedTestResult }) {
  const { t } = useTranslation();
  if (result.ok) {
    return (
      <div role="status" className="vr-connection-test-result">
        <p>
          <Check aria-hidden />
          {t('profiles.unmanagedForm.testOk', { search: result.searchFieldCount, record: result.recordFieldCount })}
        </p>
      </div>
    );
  }
  // Only a failed result gets here, so it has a code. An alert is read out at once by screen
  // readers, while the status above waits its turn.
  return (
    <div role="alert" className="vr-connection-test-result">
      <p className="vr-tone-destructive">{externalErrorText(t, result.code)}</p>
      {result.detail && (
        <p className="vr-mono vr-cut" title={result.detail}>
          {result.detail}
        </p>
      )}
    </div>
  );
}
