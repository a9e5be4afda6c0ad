/*
 * Copies a value on click and shows a check mark and another label for as long as useCopied
 * reports it as copied.
 */
import { Check, Copy } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { useCopied } from '../../../lib/use-copied.ts';
import './CopyButton.css';

export function CopyButton({ value }: { value: string }) {
  const { t } = useTranslation();
  const { copied, copy } = useCopied();
  // Serves as tooltip and accessible name alike, as the icon itself is hidden from screen readers.
  const label = t(copied ? 'organizations.profilePage.copied' : 'organizations.profilePage.copyId');
  const Icon = copied ? Check : Copy;
  return (
    <button type="button" title={label} aria-label={label} className="vr-copy-button" onClick={() => copy(value)}>
      <Icon aria-hidden />
    </button>
  );
}
