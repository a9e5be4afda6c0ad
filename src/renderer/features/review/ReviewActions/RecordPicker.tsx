/*
 * Offers the records for one side of a link in a popover: by search, from a short menu, or by
 * handing the choice over to the graph. `RecordPicker` owns the popover and wraps both callbacks
 * so that it closes before they run. `RecordChoices` is mounted only while the popover is open, so
 * each opening starts with an empty search.
 */
import { ChevronDown, Crosshair } from 'lucide-react';
import { type ReactNode, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Record as EntityRecord } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { FilterInput } from '../../../components/FilterInput.tsx';
import { moveThroughMenu } from '../../../components/menu/menu-keys.ts';
import { RecordHeader } from '../../../components/record-header/RecordHeader.tsx';
import { usePlacement } from '../../../lib/use-placement.ts';
import { triggerOf, usePopover } from '../../../lib/use-popover.ts';
import { useCountText } from '../../../providers/use-count-text.ts';
import { PartBadge, useRecordPartLabels } from '../../../review/split.tsx';
import { recordName } from '../record-name.ts';
import './RecordPicker.css';
import { recordSearch } from './record-search.ts';

/**
 * Limits the rows, not the search: with 13 found, 10 are shown and a line below counts the other
 * 3.
 */
const MOST_SHOWN = 10;

export interface RecordChoice {
  records: readonly EntityRecord[];
  config: SchemaConfig;
  onPick: (recordId: string) => void;
  onPickInGraph: () => void;
}

/** A button that shows the record of one side of a link, and offers others. */
export function RecordPicker({
  children,
  disabled,
  ...choice
}: RecordChoice & { disabled: boolean; children: ReactNode }) {
  // Goes to the search field, so that one can type without a click into it.
  const popover = usePopover((panel) => panel.querySelector('input')?.focus());
  usePlacement(popover.panelRef, popover.isOpen, triggerOf, 'left');
  // Generic in its arguments, since one callback takes a record id and the other takes nothing.
  const closingFirst =
    <Arguments extends unknown[]>(pick: (...values: Arguments) => void) =>
    (...values: Arguments) => {
      popover.close(); // it gives the focus back, which a pick may then move
      pick(...values);
    };
  return (
    <>
      <button
        {...popover.trigger}
        aria-haspopup="dialog"
        type="button"
        className="vr-record-picker-button"
        disabled={disabled}
      >
        {children}
        <ChevronDown aria-hidden />
      </button>
      <div {...popover.panel} className="vr-popup vr-record-picker">
        {popover.isOpen && (
          <RecordChoices
            {...choice}
            onPick={closingFirst(choice.onPick)}
            onPickInGraph={closingFirst(choice.onPickInGraph)}
          />
        )}
      </div>
    </>
  );
}

function RecordChoices({ records, config, onPick, onPickInGraph }: RecordChoice) {
  const { t } = useTranslation();
  const countText = useCountText();
  const partLabels = useRecordPartLabels();
  const [text, setText] = useState('');
  // Prepared once for a list of records. Typing changes only the state in here, so `records` stays
  // the same array and a letter costs no more than the search itself.
  const search = useMemo(() => recordSearch(records), [records]);
  // Kept whole, as the count of the rows left out and the message for no match need its full
  // length.
  const found = search(text);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps keys from what lies under the panel
    <div onKeyDown={(event) => event.stopPropagation()}>
      <button type="button" className="vr-menu-row" onClick={onPickInGraph}>
        <Crosshair aria-hidden />
        {t('review.draft.pickInGraph')}
      </button>
      <FilterInput
        value={text}
        onChange={setText}
        placeholder={t('review.draft.search')}
        onKeyDown={(event) => {
          // Enter takes the first match, but only after something was typed: on a freshly opened
          // panel it would otherwise choose whichever record happens to come first. Blanks don't
          // count as typed.
          if (event.key !== 'Enter' || text.trim() === '' || !found[0]) return;
          event.preventDefault(); // or it would press the button that gets the focus
          onPick(found[0].id);
        }}
      />
      <div
        role="menu"
        aria-label={t('review.draft.pickerLabel')}
        tabIndex={-1}
        className="vr-menu"
        onKeyDown={moveThroughMenu}
      >
        {found.slice(0, MOST_SHOWN).map((record) => {
          // Records without a part label get no badge.
          const part = partLabels.get(record.id);
          return (
            <button
              key={record.id}
              type="button"
              role="menuitem"
              className="vr-menu-row"
              onClick={() => onPick(record.id)}
            >
              <RecordHeader
                lead={part && <PartBadge label={part} />}
                title={recordName(record, config) || record.id}
                id={record.id}
              />
            </button>
          );
        })}
      </div>
      {found.length === 0 && <p>{t('review.draft.noMatch')}</p>}
      {found.length > MOST_SHOWN && <p>{countText('review.draft.otherEntries', found.length - MOST_SHOWN)}</p>}
    </div>
  );
}
