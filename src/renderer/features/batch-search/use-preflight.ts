import { useEffect, useState } from 'react';
import type { BatchSearchIssue } from '../../../shared/batch-search-preflight.ts';
import type { ColumnMapping } from '../../../shared/ipc-contracts/common.ts';
import type { BatchSearchPreflight } from '../../../shared/ipc-contracts/screening.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { ipcErrorMessage } from '../../lib/ipc-error-message.ts';

/** Several changes in a row are checked once. */
const QUIET_MS = 150;

interface Checked {
  /** What the answer is about: it stays until the next one is there. */
  request: BatchSearchPreflight | null;
  issues: readonly BatchSearchIssue[];
  error: string | null;
}

/** What there is to say about a file and its mapping before it is searched. */
export function usePreflight(filePath: string, columnMapping: ColumnMapping, searchRules: string) {
  const [checked, setChecked] = useState<Checked>({ request: null, issues: [], error: null });
  useEffect(() => {
    let isWanted = true;
    const timer = setTimeout(async () => {
      const request = { filePath, columnMapping, searchRules };
      const answer = await vandrelBridge()
        .batchSearch.preflight(request)
        .then(
          ({ issues }) => ({ issues, error: null }),
          (error) => ({ issues: [], error: ipcErrorMessage(error) }),
        );
      if (isWanted) setChecked({ request, ...answer });
    }, QUIET_MS);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [filePath, columnMapping, searchRules]);
  const { request, issues, error } = checked;
  return { issues, error, isCurrent: request?.columnMapping === columnMapping && request.searchRules === searchRules };
}
