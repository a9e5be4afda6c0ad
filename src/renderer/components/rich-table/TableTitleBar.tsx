/*
 * Draws a table's title row by handing its header to the card's.
 */
import { CardTitleRow } from '../Card.tsx';
import type { TableHeader } from './props.ts';
import './TableTitleBar.css';

export function TableTitleBar({ header }: { header: TableHeader }) {
  return <CardTitleRow className="vr-table-title" {...header} />;
}
