import { columnsController } from '../../lib/steering/table-controllers.ts';
import { useRequests } from '../../lib/steering/table-steering.ts';

/**
 * Hears which columns an agent wants to see, or null for all. A list of which the table has none is passed over: it would
 * be empty from then on.
 */
export function useColumnsRequest(
  tableType: string,
  known: readonly string[],
  apply: (shown: readonly string[] | null) => void,
): void {
  useRequests(columnsController, tableType, (shown) => {
    if (shown === null || shown.some((key) => known.includes(key))) apply(shown);
  });
}
