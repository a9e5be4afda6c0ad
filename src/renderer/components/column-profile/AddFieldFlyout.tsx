/*
 * Lists the fields that can be added, with a filter box above a longer list, and reports the pick
 * by its key. It holds nothing but the filter text: adding the column and closing the panel are up
 * to the caller.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { FilterInput } from '../FilterInput.tsx';
import { moveThroughMenu } from '../menu/menu-keys.ts';

export interface ColumnChoice {
  key: string;
  label: string;
}

/**
 * In px. The caller draws the panel this wide and also reckons with it to find the side that has
 * room.
 */
export const FLYOUT_WIDTH = 260;
/** More fields than this are searched. */
const FLYOUT_FILTER_FROM = 8;

export interface AddFieldFlyoutProps {
  fields: readonly ColumnChoice[];
  onPick: (key: string) => void;
  onClose: () => void;
}

/** The fields that can become columns. */
export function AddFieldFlyout({ fields, onPick, onClose }: AddFieldFlyoutProps) {
  const { t } = useTranslation();
  const [filter, setFilter] = useState('');
  // Goes by all fields, not by those that match, so the box doesn't vanish while the user types.
  const hasFilter = fields.length > FLYOUT_FILTER_FROM;
  // Each word has to occur somewhere in the label, in any order: "date order" finds "Order date".
  const words = filter.toLowerCase().split(/\s+/);
  const left = fields.filter(({ label }) => words.every((word) => label.toLowerCase().includes(word)));
  return (
    <>
      <p className="vr-overline">{t('columnProfile.selector.addField')}</p>
      {hasFilter && (
        <FilterInput
          value={filter}
          onChange={setFilter}
          placeholder={t('columnProfile.selector.fieldFilterPlaceholder')}
          onKeyDown={(event) => {
            // Enter picks the topmost match, and does nothing special when there is none.
            if (event.key !== 'Enter' || !left[0]) return;
            event.preventDefault(); // or it would press the row that gets the focus
            onPick(left[0].key);
          }}
        />
      )}
      <div
        role="menu"
        aria-label={t('columnProfile.selector.addField')}
        tabIndex={-1}
        className="vr-menu"
        onKeyDown={(event) => {
          event.stopPropagation(); // the menu round it has keys of its own
          // With a filter box, the left arrow goes to `moveThroughMenu` like the other keys.
          if (event.key === 'ArrowLeft' && !hasFilter) onClose();
          else moveThroughMenu(event);
        }}
      >
        {left.map(({ key, label }) => (
          <button key={key} type="button" role="menuitem" className="vr-menu-row" onClick={() => onPick(key)}>
            <span className="vr-cut">{label}</span>
          </button>
        ))}
      </div>
      {left.length === 0 && <p className="vr-add-field-none">{t('columnProfile.selector.noFieldMatch')}</p>}
    </>
  );
}
