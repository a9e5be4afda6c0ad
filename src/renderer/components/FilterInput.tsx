import { Search, X } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { classNames } from '../lib/class-names.ts';
import './FilterInput.css';

export type FilterInputProps = {
  value: string;
  onChange: (value: string) => void;
  placeholder?: string;
  label?: string;
  title?: string;
  /** Fills the free width of its row. */
  grow?: boolean;
  /** Stands in place of the button that empties the box. */
  trailing?: ReactNode;
  className?: string;
  /** Runs first: prevents the default to keep Escape from emptying the box. */
  onKeyDown?: (event: KeyboardEvent<HTMLInputElement>) => void;
  autoFocus?: boolean;
};

/** The search box of a list or a table. */
export function FilterInput({
  value,
  onChange,
  placeholder,
  label = placeholder,
  title,
  grow = false,
  trailing,
  className,
  onKeyDown,
  autoFocus,
}: FilterInputProps) {
  const { t } = useTranslation();
  const box = useRef<HTMLInputElement>(null);
  return (
    <label className={classNames('vr-filter', className)} data-grow={grow || undefined} title={title}>
      <Search aria-hidden />
      <input
        ref={box}
        type="text"
        value={value}
        placeholder={placeholder}
        aria-label={label}
        autoComplete="off"
        spellCheck={false}
        // biome-ignore lint/a11y/noAutofocus: for a search that the user has just opened
        autoFocus={autoFocus}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={(event) => {
          onKeyDown?.(event);
          if (event.key !== 'Escape' || event.defaultPrevented || value === '') return;
          event.preventDefault(); // the dialog or popup round it stays open
          onChange('');
        }}
      />
      {trailing ??
        (value !== '' && (
          <button
            type="button"
            aria-label={t('ui.filterInput.clear')}
            title={t('ui.filterInput.clear')}
            onClick={() => {
              onChange('');
              box.current?.focus();
            }}
          >
            <X aria-hidden />
          </button>
        ))}
    </label>
  );
}
