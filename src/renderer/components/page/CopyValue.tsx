/*
 * Shows a value as a button that copies it, with a check mark and another title while `copied` is
 * set.
 */
import { Check } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { classNames } from '../../lib/class-names.ts';
import { useCopied } from '../../lib/use-copied.ts';
import './CopyValue.css';

/** A value that a click copies. */
export function CopyValue({ value, mono }: { value: string; mono: boolean }) {
  const { t } = useTranslation();
  const { copied, copy } = useCopied();
  return (
    <button
      type="button"
      title={t(copied ? 'ui.pageHeader.copiedTitle' : 'ui.pageHeader.copyTitle')}
      className={classNames('vr-copy-value', mono && MONO_VALUE)}
      onClick={() => copy(value)}
    >
      {value}
      {copied && <Check aria-hidden />}
    </button>
  );
}

/**
 * Shared with the page header, so that values look the same whether or not they can be copied.
 */
export const MONO_VALUE = 'vr-mono-value';
