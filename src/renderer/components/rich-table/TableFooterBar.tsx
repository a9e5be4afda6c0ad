/*
 * Draws the strip under a table: its text, the error of the last export if there is one, and the
 * export button if an export is given. It keeps no state, so whoever passes `export` must update
 * `busy` and `error`.
 */
import { Download, LoaderCircle } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { ActionButtonView } from '../page/ActionViews.tsx';
import './TableFooterBar.css';

export interface TableFooterBarProps {
  text: string;
  export?: TableExport | undefined;
}

interface TableExport {
  onExport: () => void;
  disabled: boolean;
  busy?: boolean;
  /** Why the last one failed. */
  error?: string | null;
}

/**
 * Renamed on the way in, since `export` is a reserved word and can't name a variable.
 */
export function TableFooterBar({ text, export: csv }: TableFooterBarProps) {
  const { t } = useTranslation();
  return (
    <footer className="vr-table-footer">
      <p>{text}</p>
      {csv?.error && (
        <p role="alert" className="vr-tone-destructive">
          {csv.error}
        </p>
      )}
      {csv && (
        <ActionButtonView
          size="sm"
          variant="secondary"
          button={{
            label: t('ui.richTable.exportCsv'),
            icon: csv.busy ? LoaderCircle : Download,
            busy: csv.busy ?? false,
            disabled: csv.disabled,
            onClick: csv.onExport,
          }}
        />
      )}
    </footer>
  );
}
