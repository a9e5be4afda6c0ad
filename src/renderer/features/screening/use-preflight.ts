import { keepPreviousData, useQuery } from '@tanstack/react-query';
import type { BatchSearchIssue } from '../../../shared/batch-search-preflight.ts';
import type { ColumnMapping } from '../../../shared/ipc-contracts/common.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { ipcErrorMessage } from '../../lib/ipc-error-message.ts';
import { EACH_VISIT } from '../../lib/query-options.ts';
import { useSettled } from '../../lib/use-settled.ts';

/** Several changes in a row are checked once. */
const QUIET_MS = 150;
const NONE: readonly BatchSearchIssue[] = [];

/** What there is to say about a file and its mapping before it is searched. It stays until the next answer is there. */
export function usePreflight(filePath: string, columnMapping: ColumnMapping, searchRules: string) {
  const request = JSON.stringify({ filePath, columnMapping, searchRules });
  const settled = useSettled(request, QUIET_MS);
  const { data, error, isFetching } = useQuery({
    queryKey: ['screening-preflight', settled],
    queryFn: () => vandrelBridge().batchSearch.preflight(JSON.parse(settled)),
    placeholderData: keepPreviousData,
    ...EACH_VISIT,
    gcTime: 0, // the file may have changed since
  });
  return {
    issues: data?.issues ?? NONE,
    error: error && ipcErrorMessage(error),
    isCurrent: settled === request && !isFetching,
  };
}
