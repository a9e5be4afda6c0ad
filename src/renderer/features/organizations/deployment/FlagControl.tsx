/*
 * Draws the control for one flag by its type: an on/off picker, a picker over the flag's options,
 * or a text field for the rest. The value comes in through `shown` and each change goes out
 * through `onChange`, so nothing is kept here. Without `onChange` the pickers are disabled and the
 * text field gives way to plain text.
 */
import { useTranslation } from 'react-i18next';
import type { FeatureFlag } from '../../../../shared/saas-instance-settings.ts';
import { OptionPicker } from '../../../components/OptionPicker.tsx';
import { Input } from '../../../components/ui/Input.tsx';
import type { ControlValue } from './flag-edits.ts';

export interface FlagControlProps {
  flag: FeatureFlag;
  shown: ControlValue;
  isInvalid: boolean;
  onChange?: ((value: ControlValue) => void) | undefined;
}

export function FlagControl({ flag, shown, isInvalid, onChange }: FlagControlProps) {
  const { t } = useTranslation();
  const picker = {
    variant: 'inline',
    size: 'sm',
    edge: 'left',
    disabled: !onChange,
    'aria-label': flag.label,
  } as const;
  // Marks the default among the choices; for a bool whose default is false, `!flag.defaultValue`
  // puts the hint on the off item.
  const hintOf = (isDefault: boolean) => (isDefault ? t('organizations.deployment.defaultHint') : '');
  if (flag.type === 'bool') {
    return (
      <OptionPicker
        {...picker}
        items={[
          { id: 'on', label: t('organizations.deployment.on'), hint: hintOf(flag.defaultValue) },
          { id: 'off', label: t('organizations.deployment.off'), hint: hintOf(!flag.defaultValue) },
        ]}
        value={shown ? 'on' : 'off'}
        onChange={(id) => onChange?.(id === 'on')}
      />
    );
  }
  if (flag.type === 'enum') {
    return (
      <OptionPicker
        {...picker}
        items={flag.options.map((id) => ({ id, label: id, hint: hintOf(id === flag.defaultValue) }))}
        value={String(shown)}
        onChange={(id) => onChange?.(id)}
      />
    );
  }
  // An empty text becomes a dash. A number arrives here as text, so zero is '0', which is truthy
  // and stays visible.
  if (!onChange) return <span className="vr-mono">{shown || '—'}</span>;
  return (
    <Input
      aria-label={flag.label}
      aria-invalid={isInvalid}
      inputMode={flag.type === 'int' ? 'numeric' : 'text'}
      spellCheck={false}
      value={String(shown)}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}
