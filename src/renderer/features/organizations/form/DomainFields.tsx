/*
 * Draws one input for each domain and leaves the texts to the parent: typing, adding and removing
 * each hand a whole new list to onChange. Fields are told apart by id rather than by text, so that
 * two empty or equal ones stay separate and keep their focus while being typed in. The only state
 * held here is which field was added last.
 */
import { Lock, Plus, X } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../../components/ui/Button.tsx';
import { Input } from '../../../components/ui/Input.tsx';
import { labelVariants } from '../../../components/ui/Label.tsx';
import { type DomainField, domainField } from './organization-draft.ts';

export interface DomainFieldsProps {
  fields: readonly DomainField[];
  /**
   * Takes away the buttons for adding and removing and shows a hint instead, whereas isSaving
   * leaves them in place but disabled.
   */
  locked: boolean;
  isSaving: boolean;
  /** Otherwise the last field stays. */
  canBeEmpty: boolean;
  /**
   * Gets the complete next list, not the change; the list passed in is not altered.
   */
  onChange: (fields: DomainField[]) => void;
}

/**
 * With canBeEmpty false, two fields both have a remove button; after one is removed, 1 > 1 fails
 * and the remaining field has none.
 */
export function DomainFields({ fields, locked, isSaving, canBeEmpty, onChange }: DomainFieldsProps) {
  const { t } = useTranslation();
  const label = t('organizations.form.domainsLabel');
  // Undefined at first, so no field takes the focus when the form opens. Later only a newly added
  // one does, as React applies autoFocus when an input is mounted.
  const [addedId, setAddedId] = useState<string>();
  const add = () => {
    // Made before onChange is called, because its random id is needed both here and in the list.
    const field = domainField();
    setAddedId(field.id);
    onChange([...fields, field]);
  };
  return (
    <fieldset className="vr-domain-fields">
      <legend className={labelVariants({ variant: 'field' })}>{label}</legend>
      {fields.length === 0 && <p className="vr-field-note">{t('organizations.form.noDomains')}</p>}
      {fields.map(({ id, text }) => (
        <div key={id} className="vr-domain-field">
          <Input
            value={text}
            aria-label={label}
            placeholder={t('organizations.form.domainPlaceholder')}
            locked={locked}
            readOnly={isSaving}
            autoFocus={id === addedId}
            spellCheck={false}
            onChange={({ target }) =>
              onChange(fields.map((field) => (field.id === id ? { id, text: target.value } : field)))
            }
          />
          {!locked && (canBeEmpty || fields.length > 1) && (
            <Button
              variant="ghost"
              size="sm"
              className="vr-button-square"
              disabled={isSaving}
              aria-label={t('organizations.form.removeDomain')}
              title={t('organizations.form.removeDomain')}
              onClick={() => onChange(fields.filter((field) => field.id !== id))}
            >
              <X aria-hidden />
            </Button>
          )}
        </div>
      ))}
      {locked ? (
        <>
          <p className="vr-field-note">{t('organizations.form.domainsLockedHint')}</p>
          <p className="vr-field-note vr-domains-locked">
            <Lock aria-hidden />
            {t('organizations.form.domainsLocked')}
          </p>
        </>
      ) : (
        <Button variant="outline" size="sm" disabled={isSaving} onClick={add}>
          <Plus aria-hidden />
          {t('organizations.form.addDomain')}
        </Button>
      )}
    </fieldset>
  );
}
