/*
 * Lets the user map the two roles of an instance's fields, `source` and `recordedAt`, to one field
 * each. No choice is kept here: the selected strings come in as props and every change goes out
 * through a callback, as a field's name or as one of the markers AUTO and NONE. The error, loading
 * and empty cases return early, so a RoleRow is only rendered with info that has at least one
 * candidate.
 */
import { useTranslation } from 'react-i18next';
import type { FieldRole, FieldRolesInfo } from '../../../../shared/external-schema/field-roles.ts';
import { Field } from '../../../components/ui/Field.tsx';
import { Select } from '../../../components/ui/Select.tsx';
import { ViewState } from '../../../components/ui/ViewState.tsx';
import '../../../components/ui/field-pair.css';
import { AUTO, NONE } from './role-choice.ts';

export interface RolesSectionProps {
  info: FieldRolesInfo | null;
  error: string | null;
  sourceSel: string;
  recordedAtSel: string;
  onSource: (choice: string) => void;
  onRecordedAt: (choice: string) => void;
}

/** Which fields tell where a record came from, and when. */
export function RolesSection({ info, error, sourceSel, recordedAtSel, onSource, onRecordedAt }: RolesSectionProps) {
  const { t } = useTranslation();
  // Comes before the check for missing info: a read that failed can leave `info` null, and the
  // page would then show the loading state instead of the error.
  if (error !== null) {
    return <p className="vr-tone-destructive">{t('profiles.externalForm.fieldsError', { detail: error })}</p>;
  }
  if (!info) return <ViewState kind="loading">{t('profiles.externalForm.fieldsLoading')}</ViewState>;
  if (info.candidates.length === 0) {
    return <ViewState kind="empty">{t('profiles.externalForm.fieldsNoCandidates')}</ViewState>;
  }
  return (
    <div className="vr-field-pair">
      <RoleRow fieldRole="source" info={info} value={sourceSel} onChange={onSource} />
      <RoleRow fieldRole="recordedAt" info={info} value={recordedAtSel} onChange={onRecordedAt} />
    </div>
  );
}

/**
 * One select for one role. The hint is taken from `resolved` in the info and not from `value`, so
 * it stays the same after a new choice until other info is passed in.
 */
function RoleRow({
  fieldRole,
  info: { candidates, auto, resolved },
  value,
  onChange,
}: {
  fieldRole: FieldRole;
  info: FieldRolesInfo;
  value: string;
  onChange: (choice: string) => void;
}) {
  const { t } = useTranslation();
  // `map` makes a new array, so the `push` below leaves the candidates in the props untouched.
  const names = candidates.map(({ name }) => name);
  // A field that the instance no longer has stays chosen until the user chooses another.
  if (value !== AUTO && value !== NONE && !names.includes(value)) names.push(value);
  return (
    <Field
      label={t(`profiles.externalForm.${fieldRole}Field`)}
      hint={
        resolved[fieldRole]
          ? t('profiles.externalForm.resolvedTo', { field: resolved[fieldRole] })
          : t('profiles.externalForm.resolvedUnavailable')
      }
    >
      <Select value={value} onChange={({ target }) => onChange(target.value)}>
        <option value={AUTO}>
          {auto[fieldRole]
            ? t('profiles.externalForm.autoDetectField', { field: auto[fieldRole] })
            : t('profiles.externalForm.autoDetectNone')}
        </option>
        {names.map((name) => (
          <option key={name} value={name}>
            {name}
          </option>
        ))}
        <option value={NONE}>{t('profiles.externalForm.notMapped')}</option>
      </Select>
    </Field>
  );
}
