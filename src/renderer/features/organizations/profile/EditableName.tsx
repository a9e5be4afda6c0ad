/*
 * Shows a name as a button that turns into a text field when clicked. Each keystroke goes straight
 * to the parent, which holds the value; only whether the field is open is kept here. Leaving the
 * field tidies the name and closes it.
 */
import { Pencil } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Input } from '../../../components/ui/Input.tsx';
import './EditableName.css';

/**
 * Limits what can be typed, but doesn't shorten a longer name that is passed in.
 */
const MAX_LENGTH = 80;

export interface EditableNameProps {
  value: string;
  /** Comes back when the field is left empty. */
  storedName: string;
  onChange: (name: string) => void;
}

/** A name that turns into a field to be changed, and saves nothing by itself. */
export function EditableName({ value, storedName, onChange }: EditableNameProps) {
  const { t } = useTranslation();
  const [isEditing, setIsEditing] = useState(false);
  if (!isEditing) {
    return (
      <button
        type="button"
        title={t('organizations.profilePage.rename')}
        className="vr-editable-name"
        onClick={() => setIsEditing(true)}
      >
        <b className="vr-cut">{value}</b>
        <Pencil aria-hidden />
      </button>
    );
  }
  // Focused as soon as it appears, because only losing the focus closes it again.
  return (
    <Input
      autoFocus
      className="vr-editable-name-field"
      aria-label={t('organizations.profilePage.name')}
      maxLength={MAX_LENGTH}
      value={value}
      onChange={({ target }) => onChange(target.value)}
      onBlur={() => {
        // "  Nord " becomes "Nord", and a field with nothing but spaces goes back to the stored
        // name.
        onChange(value.trim() || storedName);
        setIsEditing(false);
      }}
      onKeyDown={({ key, currentTarget }) => {
        // Goes through blur so that trimming and closing happen in one place.
        if (key === 'Enter') currentTarget.blur();
      }}
    />
  );
}
