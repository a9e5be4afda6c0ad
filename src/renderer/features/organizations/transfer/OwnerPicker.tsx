/*
 * A button shows the chosen owner and opens a panel in which another can be picked. The panel's
 * content is mounted only while the popover is open, so each opening starts with an empty filter.
 * One text drives both the narrowing of the organizations and members at hand and the lookup of an
 * account by e-mail address. A picked row travels back through onSelect, which closes the popover
 * and hands the target to the parent that holds the value.
 */
import { ChevronDown } from 'lucide-react';
import { type KeyboardEvent, useId, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { FilterInput } from '../../../components/FilterInput.tsx';
import { moveThroughMenu } from '../../../components/menu/menu-keys.ts';
import '../../../components/menu/popup.css';
import '../../../components/ui/Field.css';
import { Label } from '../../../components/ui/Label.tsx';
import { Spinner } from '../../../components/ui/Spinner.tsx';
import { usePlacement } from '../../../lib/use-placement.ts';
import { triggerOf, usePopover } from '../../../lib/use-popover.ts';
import './OwnerPicker.css';
import { TargetAvatar, TargetSection } from './TargetSection.tsx';
import {
  buildTransferTargets,
  canTransferToUser,
  foundTargets,
  matchesTarget,
  type TransferSource,
  type TransferTarget,
} from './transfer-targets.ts';
import { useSearchedUser } from './use-searched-user.ts';

export interface OwnerPickerProps {
  source: TransferSource;
  value: TransferTarget | null;
  onChange: (target: TransferTarget) => void;
}

export function OwnerPicker({ source, value, onChange }: OwnerPickerProps) {
  const { t } = useTranslation();
  // The button is labelled by this label and by itself, so that a screen reader reads the field's
  // name followed by the owner chosen so far.
  const labelId = useId();
  // Typing can start without a click into the filter. The field exists only while OwnerChoice is
  // rendered, hence the optional call.
  const popover = usePopover((panel) => panel.querySelector('input')?.focus());
  usePlacement(popover.panelRef, popover.isOpen, triggerOf, 'left');
  return (
    <div className="vr-field">
      <Label variant="field" id={labelId} htmlFor={popover.trigger.id}>
        {t('organizations.transfer.ownerLabel')}
      </Label>
      <button
        {...popover.trigger}
        type="button"
        className="vr-input vr-owner-picker"
        aria-labelledby={`${labelId} ${popover.trigger.id}`}
      >
        {value ? (
          <>
            <TargetAvatar target={value} />
            <b className="vr-cut">{value.label}</b>
            <span className="vr-mono vr-cut">{value.hint}</span>
          </>
        ) : (
          <span className="vr-cut">{t('organizations.transfer.ownerPlaceholder')}</span>
        )}
        <ChevronDown aria-hidden />
      </button>
      <div {...popover.panel} className="vr-popup vr-owner-panel" data-modal>
        {popover.isOpen && (
          <OwnerChoice
            source={source}
            selectedId={value?.id}
            onSelect={(target) => {
              // Closing unmounts OwnerChoice together with its filter text; the choice outlives it
              // because the parent keeps the target.
              popover.close();
              onChange(target);
            }}
          />
        )}
      </div>
    </div>
  );
}

interface OwnerChoiceProps {
  source: TransferSource;
  selectedId: string | undefined;
  onSelect: (target: TransferTarget) => void;
}

function OwnerChoice({ source, selectedId, onSelect }: OwnerChoiceProps) {
  const { t } = useTranslation();
  const [text, setText] = useState('');
  const { users, isSearching } = useSearchedUser(text);
  // Depends on the source alone, so that typing filters lists that are already sorted instead of
  // building them again. This pays off only while the caller keeps the source object the same
  // between renders.
  const targets = useMemo(() => buildTransferTargets(source), [source]);
  const organizations = useMemo(
    () => targets.organizations.filter((target) => matchesTarget(target, text)),
    [targets, text],
  );
  const members = useMemo(() => targets.members.filter((target) => matchesTarget(target, text)), [targets, text]);
  // Compared with the unfiltered lists: an account that is offered as a member must not turn up as
  // a stranger just because the text hides its row. The accounts aren't matched against the text
  // again, as the search for that text brought them.
  const found = foundTargets(users, [...targets.organizations, ...targets.members]);
  // Counts the rows of all three sections. The note about no targets still waits for a running
  // search, which is shown in its place.
  const isEmpty = organizations.length + members.length + found.length === 0;
  const section = { selectedId, onSelect };
  return (
    <>
      <FilterInput
        value={text}
        onChange={setText}
        placeholder={t('organizations.transfer.searchPlaceholder')}
        onKeyDown={goToFirstRow}
      />
      <div
        role="menu"
        tabIndex={-1}
        aria-label={t('organizations.transfer.ownerLabel')}
        className="vr-menu"
        onKeyDown={moveThroughMenu}
      >
        <TargetSection title={t('organizations.transfer.sectionOrganizations')} targets={organizations} {...section} />
        <TargetSection title={t('organizations.transfer.sectionMembers')} targets={members} {...section} />
        <TargetSection
          title={t('organizations.transfer.sectionFound')}
          targets={found}
          refusal={({ id }) => (canTransferToUser(id, source) ? undefined : t('organizations.transfer.notATarget'))}
          {...section}
        />
      </div>
      {isSearching ? (
        <p role="status" className="vr-owner-note">
          <Spinner />
          {t('organizations.transfer.searching')}
        </p>
      ) : (
        isEmpty && <p className="vr-owner-note">{t('organizations.transfer.noTargets')}</p>
      )}
    </>
  );
}

/** Enter would send the form round the picker. */
function goToFirstRow(event: KeyboardEvent<HTMLInputElement>): void {
  // Other keys keep their usual effect in the field, such as typing and moving the caret.
  if (event.key !== 'Enter' && event.key !== 'ArrowDown') return;
  event.preventDefault();
  // The field and the menu are siblings, so the way leads up to the popover element and down
  // again. It needs the panel to carry the popover attribute.
  const panel = event.currentTarget.closest('[popover]');
  // Rows with a refusal are disabled buttons and are passed over. When no row can be chosen, the
  // focus stays in the field.
  panel?.querySelector<HTMLElement>('[role=menuitemradio]:enabled')?.focus();
}
