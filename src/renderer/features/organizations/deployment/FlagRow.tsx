/*
 * Shows one flag with its control, its description, a note on the default where the value departs
 * from it, and a message for input that can't be accepted. The row keeps no state: value and
 * problem are worked out on each render from the flag and its pending edit, and changes go up
 * through `onEdit`, either as a new value or as 'reset'.
 */
import type { TFunction } from 'i18next';
import { useTranslation } from 'react-i18next';
import type { FeatureFlag } from '../../../../shared/saas-instance-settings.ts';
import { Button } from '../../../components/ui/Button.tsx';
import '../../../components/ui/Field.css';
import { FlagControl } from './FlagControl.tsx';
import './FlagRow.css';
import { differsFromDefault, type FlagEdit, type FlagProblem, flagProblem, shownValue } from './flag-edits.ts';

export interface FlagRowProps {
  flag: FeatureFlag;
  edit: FlagEdit | undefined;
  /** Without it the flag is only there to be read. */
  onEdit?: ((edit: FlagEdit) => void) | undefined;
}

/** One option of a deployment: its control, what it does, and what is wrong with what was typed. */
export function FlagRow({ flag, edit, onEdit }: FlagRowProps) {
  const { t } = useTranslation();
  // The control and the default note share this value, so both follow an edit at once: with 7
  // stored and a default of 4, a 'reset' shows '4' and the note disappears before anything is
  // saved.
  const shown = shownValue(flag, edit);
  const problem = flagProblem(flag, edit);
  return (
    <div className="vr-flag-row">
      <FlagControl
        flag={flag}
        shown={shown}
        isInvalid={problem !== null}
        onChange={onEdit && ((value) => onEdit({ value }))}
      />
      <p className="vr-field-note">{flag.description}</p>
      {differsFromDefault(flag, shown) && (
        <p className="vr-field-note">
          {t('organizations.deployment.default', { value: shownDefault(flag, t) })}
          {onEdit && (
            <Button variant="link" size="sm" onClick={() => onEdit('reset')}>
              {t('organizations.deployment.reset')}
            </Button>
          )}
        </p>
      )}
      {problem && (
        <p className="vr-field-note" data-error>
          {problemText(problem, t)}
        </p>
      )}
    </div>
  );
}

function shownDefault({ defaultValue }: FeatureFlag, t: TFunction): string {
  // Booleans are named as the picker names them; `String` would give 'true' or 'false'.
  if (typeof defaultValue === 'boolean') return t(`organizations.deployment.${defaultValue ? 'on' : 'off'}`);
  // A default of 0 becomes '0', which is truthy, so the wording for empty is used for an empty
  // text alone.
  return String(defaultValue) || t('organizations.deployment.empty');
}

/** Says what is allowed, whatever was wrong. */
function problemText(problem: FlagProblem, t: TFunction): string {
  if (problem.kind === 'pattern') return t('organizations.deployment.invalidPattern', { pattern: problem.pattern });
  const { min, max } = problem;
  // The limits are compared with null because 0 is a real limit: a `min` of 0 with no `max` must
  // reach the `invalidMin` message.
  if (min !== null && max !== null) return t('organizations.deployment.invalidRange', { min, max });
  if (min !== null) return t('organizations.deployment.invalidMin', { min });
  if (max !== null) return t('organizations.deployment.invalidMax', { max });
  return t('organizations.deployment.invalidNumber');
}
