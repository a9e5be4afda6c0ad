import { Link as LinkIcon } from 'lucide-react';
import { createContext, useContext } from 'react';
import { useTranslation } from 'react-i18next';
import './RecordIdCell.css';

/** The records whose neighbours a table is filtered to. A cell reads them here, so that the columns needn't change. */
export const AnchorsContext = createContext<{ anchors: ReadonlySet<string>; toggle: (recordId: string) => void }>({
  anchors: new Set(),
  toggle() {},
});

/** A record's id, and the button that filters its table to the records linked to it. */
export function RecordIdCell({ id }: { id: string }) {
  const { t } = useTranslation();
  const { anchors, toggle } = useContext(AnchorsContext);
  const isAnchor = anchors.has(id);
  const clearText = t('exploration.records.clearLinkedFilter');
  return (
    <span className="vr-record-id">
      <span className="vr-cut" title={id}>
        {id}
      </span>
      <button
        type="button"
        aria-pressed={isAnchor}
        aria-label={isAnchor ? clearText : t('exploration.records.filterToNeighbors', { id })}
        title={isAnchor ? clearText : t('exploration.records.showRecordAndNeighbors')}
        onClick={() => toggle(id)}
      >
        <LinkIcon aria-hidden />
      </button>
    </span>
  );
}
