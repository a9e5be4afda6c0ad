/*
 * Draws the search line: chips, an input among them, a submit button and the list of options. What
 * is typed, pending, open or active is held by useFieldSearch, and the handlers here pass events
 * on to it. The focus stays in the input throughout: chips and options are clicked without taking
 * it, and the active option is announced through aria-activedescendant.
 */
import { ArrowRight, Search, X } from 'lucide-react';
import { useEffect, useId, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { SearchParams } from '../../../../shared/entity-engine.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { Button } from '../../../components/ui/Button.tsx';
import './FieldSearchBox.css';
import { OptionList, optionId } from './OptionList.tsx';
import { completion } from './search-options.ts';
import { useFieldSearch } from './use-field-search.ts';
import { useOfferedFields } from './use-offered-fields.ts';

export interface FieldSearchBoxProps {
  config: SchemaConfig | null;
  params: SearchParams | null;
  text: string;
  /** Null when no chip is left. */
  onParamsChange: (params: SearchParams | null) => void;
  /** Told half a second after the last key, or at once on Enter. */
  onTextChange: (text: string) => void;
  autoFocus?: boolean;
}

/** One line that holds a chip for each field searched for, and what is being typed: free text or the next value. */
export function FieldSearchBox({ config, autoFocus = false, ...search }: FieldSearchBoxProps) {
  const { t } = useTranslation();
  const fields = useOfferedFields(config);
  const box = useFieldSearch({ fields, ...search });
  const { chips, draft, options, active, isOpen } = box;
  const { pending, text } = draft;
  const listId = useId();
  const input = useRef<HTMLInputElement>(null);

  // Runs after mounting and again only if autoFocus changes, so a later render doesn't move the
  // caret.
  useEffect(() => {
    const element = input.current;
    if (!autoFocus || !element) return;
    element.focus();
    element.setSelectionRange(element.value.length, element.value.length); // whoever was typing goes on
  }, [autoFocus]);

  // Only an option that picks a field has a completion. It is drawn behind a copy of the typed
  // text and takes the place of the placeholder.
  const hint = active?.kind === 'pick' ? completion(text, active.field) : '';
  const placeholder = t(
    `exploration.workspace.${chips.size > 0 ? 'fieldSearch.morePlaceholder' : 'searchPlaceholder'}`,
  );
  const submitLabel = t(`exploration.workspace.${pending ? 'fieldSearch.add' : 'searchSubmit'}`);

  // Built once and used in one place, either instead of the chip being edited or at the end. While
  // a field is pending the input grows with its text: "Kiel" gets 5ch, an empty value the minimum
  // of 2ch.
  const draftView = (
    <span key="draft" className="vr-field-search-draft" data-pending={pending ? true : undefined}>
      {pending && <b>{pending.label} =</b>}
      <span className="vr-field-search-typed">
        <input
          ref={input}
          type="text"
          value={text}
          placeholder={pending || hint ? undefined : placeholder}
          role="combobox"
          aria-label={pending?.label ?? t('exploration.workspace.searchSubmit')}
          aria-expanded={isOpen && options.length > 0}
          aria-controls={listId}
          aria-autocomplete="list"
          aria-activedescendant={active && optionId(listId, options.indexOf(active))}
          autoComplete="off"
          spellCheck={false}
          style={pending ? { width: `${Math.max(2, text.length + 1)}ch` } : undefined}
          onChange={(event) => box.type(event.target.value)}
          onClick={box.open}
          onBlur={box.close}
          onKeyDown={box.onKeyDown}
        />
        {hint && (
          <span className="vr-field-search-completion" aria-hidden>
            <i>{text}</i>
            {hint}
          </span>
        )}
      </span>
    </span>
  );

  // In one list with the chips: the input keeps the focus when it moves to another place among them.
  const parts = [...chips].map(([fieldId, value]) => {
    // The chip being edited gives its place to the draft, so the order on screen stays the same.
    if (fieldId === pending?.id) return draftView;
    const label = fields.find(({ id }) => id === fieldId)?.label ?? fieldId;
    // Its buttons are kept out of the tab order, because the input handles Tab and moves between
    // the chips itself.
    return (
      <span key={fieldId} className="vr-field-search-chip" title={`${label} = ${value}`}>
        <button
          type="button"
          tabIndex={-1}
          aria-label={t('exploration.workspace.fieldSearch.edit', { field: label })}
          onClick={() => box.edit(fieldId)}
        >
          <b>{label} =</b> <span className="vr-cut">{value}</span>
        </button>
        <button
          type="button"
          tabIndex={-1}
          aria-label={t('exploration.workspace.fieldSearch.remove', { field: label })}
          title={t('exploration.workspace.fieldSearch.remove', { field: label })}
          onClick={() => box.remove(fieldId)}
        >
          <X aria-hidden />
        </button>
      </span>
    );
  });

  // Compares by identity. The draft is missing when no chip gave way to it, as with free text or a
  // field that has no chip yet; it then goes last.
  if (!parts.includes(draftView)) parts.push(draftView);

  return (
    <form
      className="vr-field-search"
      onSubmit={(event) => {
        // Otherwise the browser would send the form and load the page anew.
        event.preventDefault();
        box.submit();
      }}
      onMouseDown={(event) => {
        const target = event.target as Element;
        // A press in the input keeps its default, which places the caret and selects text.
        if (target === input.current) return;
        // Without this, a press on an option would blur the input and call box.close before the
        // click arrives.
        event.preventDefault(); // the focus stays in the input, or comes back to it
        input.current?.focus();
        // Buttons and options act on their own click; a press elsewhere in the form opens the
        // list.
        if (!target.closest('button, [role="listbox"]')) box.open();
      }}
    >
      <Search aria-hidden />
      <div className="vr-field-search-line">{parts}</div>
      <Button
        type="submit"
        variant="outline"
        size="sm"
        className="vr-button-square"
        aria-label={submitLabel}
        title={submitLabel}
      >
        <ArrowRight aria-hidden />
      </Button>
      {isOpen && options.length > 0 && (
        <OptionList id={listId} options={options} active={active} onPick={box.pick} onChoose={box.choose} />
      )}
    </form>
  );
}
