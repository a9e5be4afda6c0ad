/*
 * Draws a button whose menu lists the saved column mappings and ends with a row for saving the
 * current one. A saved mapping's row has no `onSelect`, so the menu draws it as a submenu holding
 * apply and delete. The work itself is done by the caller's callbacks, and the list changes only
 * when the caller passes new `items`. The save form closes the whole menu through the menu's
 * context, so it has that effect only inside a `MenuRoot`.
 */
import { Check, ChevronDown, Database, FileText, Info, ListChecks, Save, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Menu, type MenuEntry, MenuRoot, useMenuClose } from '../menu/Menu.tsx';
import { Button } from '../ui/Button.tsx';
import { Input } from '../ui/Input.tsx';
import { Spinner } from '../ui/Spinner.tsx';

export interface TemplatesBlock {
  items: readonly TemplateItem[];
  /** How many columns are mapped now. */
  mapped: number;
  onApply: (id: string) => void;
  onDelete: (id: string) => void;
  onSave: (name: string) => Promise<unknown>;
}

export interface TemplateItem {
  id: string;
  name: string;
  /** How many columns it maps. */
  fields: number;
  /** The columns are mapped as it says. */
  applied: boolean;
}

/** The menu of saved mappings. */
export function TemplatesMenu({ templates }: { templates: TemplatesBlock }) {
  const { t } = useTranslation('translation', { keyPrefix: 'ui.mappingTable.templates' });
  const { items, mapped, onApply, onDelete, onSave } = templates;
  // Two mappings may share a name: the callbacks get the `id`, and the menu puts the index into
  // its row keys.
  const saved: MenuEntry[] = items.map(({ id, name, fields, applied }) => ({
    icon: applied ? Check : FileText,
    label: name,
    hint: [t('fields', { count: fields }), ...(applied ? [t('applied')] : [])].join(' · '),
    submenu: (
      <Menu
        items={[
          { icon: ListChecks, label: t('apply'), hint: t('applyHint'), onSelect: () => onApply(id) },
          { icon: Trash2, label: t('delete'), hint: t('deleteHint'), onSelect: () => onDelete(id) },
        ]}
      />
    ),
  }));
  // The empty `onSelect` is needed: a row without one is drawn as a submenu row. Being disabled,
  // it is also passed over by the arrow keys.
  const none: MenuEntry = { icon: Info, label: t('none'), hint: t('noneHint'), disabled: true, onSelect: () => {} };
  const save: MenuEntry = {
    icon: Save,
    label: t('save'),
    hint: t('saveHint', { count: mapped }),
    submenu: <SaveTemplate onSave={onSave} />,
  };
  return (
    <MenuRoot
      trigger={
        <Button size="sm" variant="outline">
          <Database aria-hidden />
          {t('button')}
          <ChevronDown aria-hidden />
        </Button>
      }
    >
      <Menu items={[...(saved.length > 0 ? saved : [none]), save]} />
    </MenuRoot>
  );
}

const LONGEST_NAME = 80;

/** Saves the mapping under a name. A save that fails leaves the form as it was. */
export function SaveTemplate({ onSave }: Pick<TemplatesBlock, 'onSave'>) {
  const { t } = useTranslation('translation', { keyPrefix: 'ui.mappingTable.templates' });
  const closeMenu = useMenuClose();
  const [name, setName] = useState('');
  const [isSaving, setIsSaving] = useState(false);
  // A name of spaces alone trims to '' and can't be saved.
  const isReady = name.trim() !== '' && !isSaving;
  const save = async () => {
    // Enter in the field comes here without the button, so the button's `disabled` alone wouldn't
    // stop a second save.
    if (!isReady) return;
    setIsSaving(true);
    // Only success closes the menu. The empty handler takes up a rejection, so the next line still
    // runs and the typed name can be sent again.
    await onSave(name.trim()).then(closeMenu, () => {});
    setIsSaving(false);
  };
  return (
    <div className="vr-save-template">
      <Input
        value={name}
        maxLength={LONGEST_NAME}
        placeholder={t('namePlaceholder')}
        aria-label={t('namePlaceholder')}
        onChange={(event) => setName(event.target.value)}
        onKeyDown={(event) => {
          if (event.key !== 'Escape') event.stopPropagation(); // letters are the name's, not the menu's
          if (event.key === 'Enter') void save();
        }}
      />
      <Button size="sm" disabled={!isReady} onClick={save}>
        {isSaving ? <Spinner /> : <Save aria-hidden />}
        {t('saveButton')}
      </Button>
    </div>
  );
}
