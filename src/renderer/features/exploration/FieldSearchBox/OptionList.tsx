/*
 * Renders the options as a listbox and keeps the active one in view. It holds no state: moving the
 * pointer over a line reports its index, a click reports the option, and the parent decides what
 * becomes active.
 */
import { Search } from 'lucide-react';
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import type { SearchOption } from './search-options.ts';

/**
 * Shared with the search box, whose aria-activedescendant must name exactly the id that the line
 * has here.
 */
export const optionId = (listId: string, index: number) => `${listId}-${index}`;

export interface OptionListProps {
  id: string;
  options: readonly SearchOption[];
  active: SearchOption | undefined;
  onPick: (index: number) => void;
  onChoose: (option: SearchOption) => void;
}

/** Drops below the search box, which keeps the focus and handles the keys. */
export function OptionList({ id, options, active, onPick, onChoose }: OptionListProps) {
  // Found by identity, so `active` has to be one of the objects in `options`. Otherwise this is
  // -1, no line is selected, and the effect finds no element to scroll to.
  const activeAt = active ? options.indexOf(active) : -1;
  useEffect(() => {
    document.getElementById(optionId(id, activeAt))?.scrollIntoView({ block: 'nearest' });
  }, [id, activeAt]);

  // The value is part of the key because a field can appear once per value: "afloattrue" and
  // "afloatfalse".
  const lines = options.map((option, index) => (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the keys are pressed in the box
    <div
      key={option.kind === 'text' ? '\0text' : option.field.id + ('value' in option ? option.value : '')}
      id={optionId(id, index)}
      role="option"
      tabIndex={-1}
      aria-selected={index === activeAt}
      onPointerMove={() => index !== activeAt && onPick(index)}
      onClick={() => onChoose(option)}
    >
      <OptionText option={option} />
    </div>
  ));
  // The line that searches for the text gets a group of its own, which works only while it comes
  // last. An empty list has no such line.
  const hasTextLine = options.at(-1)?.kind === 'text';
  return (
    <div id={id} role="listbox" className="vr-popup vr-field-search-options">
      <div role="presentation">{hasTextLine ? lines.slice(0, -1) : lines}</div>
      {hasTextLine && <div role="presentation">{lines.at(-1)}</div>}
    </div>
  );
}

function OptionText({ option }: { option: SearchOption }) {
  const { t } = useTranslation();
  if (option.kind === 'text') {
    return (
      <>
        <Search aria-hidden />
        <span className="vr-cut">{t('exploration.workspace.fieldSearch.searchText', { value: option.value })}</span>
      </>
    );
  }
  const { field } = option;
  return (
    <>
      <span className="vr-cut">
        <b>{field.label}</b>
        {option.kind === 'set' && ` = ${option.value}`}
      </span>
      {field.group && <small>{field.group}</small>}
    </>
  );
}
