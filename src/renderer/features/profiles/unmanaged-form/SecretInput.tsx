/*
 * Puts a button beside an input that switches it between hidden and readable text, while the value
 * stays with whoever passes the props.
 */
import { Eye, EyeOff } from 'lucide-react';
import { type ComponentProps, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Input } from '../../../components/ui/Input.tsx';
import './SecretInput.css';

/** A secret that can be read over while it is typed. */
export function SecretInput(props: ComponentProps<'input'>) {
  const { t } = useTranslation();
  // Starts hidden on each mount. The type that follows from it is set after the props, so a
  // caller's own type has no effect.
  const [showSecret, setShowSecret] = useState(false);
  const title = t(`profiles.unmanagedForm.${showSecret ? 'clientSecretHide' : 'clientSecretShow'}`);
  const Icon = showSecret ? EyeOff : Eye;
  return (
    <span className="vr-secret-input">
      <Input {...props} type={showSecret ? 'text' : 'password'} />
      <button type="button" aria-label={title} title={title} onClick={() => setShowSecret(!showSecret)}>
        <Icon aria-hidden />
      </button>
    </span>
  );
}
