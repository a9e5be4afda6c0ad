/*
 * Gives the table layout settings a reading and a writing channel each, all bound directly to
 * persistence. Nothing is checked or reshaped in between, and whatever persistence returns becomes
 * the handler's result.
 */
import { persistence } from '../persistence/index.ts';
import type { Registry } from './registry.ts';

export function registerTableColumnsHandlers({ handle }: Registry): void {
  handle('tableColumns.get', persistence.getTableColumnsHidden);
  handle('tableColumns.set', persistence.setTableColumnsHidden);
  handle('tableColumnWidths.get', persistence.getTableColumnWidths);
  handle('tableColumnWidths.set', persistence.setTableColumnWidths);
  handle('tableColumnOrder.get', persistence.getTableColumnOrder);
  handle('tableColumnOrder.set', persistence.setTableColumnOrder);
  handle('tableAddedColumns.get', persistence.getTableAddedColumns);
  handle('tableAddedColumns.set', persistence.setTableAddedColumns);
}
