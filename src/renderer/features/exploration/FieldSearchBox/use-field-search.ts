/*
 * Turns typing, keys and clicks into two results for the caller: search parameters made of chips,
 * and free text. The draft holds what is being typed, either free text or the value of one pending
 * field, while the chips are derived from params at each render and change only through
 * onParamsChange. Keys go through press, whose answer decides whether the browser's own action is
 * prevented. Free text leaves through useReportedText, after a pause or at once when it is chosen
 * or submitted.
 */
import { type KeyboardEvent, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { SearchParams } from '../../../../shared/entity-engine.ts';
import { useLatestCallback } from '../../../lib/use-latest-callback.ts';
import { type Chips, chipsOf, paramsOf, withChip } from './search-chips.ts';
import {
  type Draft,
  defaultOption,
  fieldExpression,
  mayNameField,
  type OfferedField,
  type SearchOption,
  searchOptions,
} from './search-options.ts';

const TEXT_DELAY_MS = 500;

export interface FieldSearch {
  fields: readonly OfferedField[];
  params: SearchParams | null;
  text: string;
  /** Null when no chip is left. */
  onParamsChange: (params: SearchParams | null) => void;
  onTextChange: (text: string) => void;
}

const EMPTY: Draft = { text: '', pending: null };

/** What the search box holds and what its keys do. */
export function useFieldSearch({ fields, params, text, onParamsChange, onTextChange }: FieldSearch) {
  const [draft, setDraft] = useState<Draft>({ text, pending: null });
  const [isOpen, setIsOpen] = useState(false);
  // Null leaves the choice to defaultOption. Each change of the draft resets it, because an index
  // into the old list could point at another line of the new one.
  const [picked, setPicked] = useState<number | null>(null);

  const chips = chipsOf(params, fields);
  const options = searchOptions(draft, fields);
  const { pending } = draft;
  const typed = draft.text.trim();
  // An index beyond the end of the list falls back to the default. That may be -1, for which
  // options has no entry, so active is undefined and Enter submits the text instead.
  const activeAt = picked !== null && picked < options.length ? picked : defaultOption(options, draft);
  const active = isOpen ? options[activeAt] : undefined;

  // The value of a pending field isn't free text, so an empty text is wanted meanwhile. A text
  // that may name a field is kept from the timer, but choosing or submitting it still reports it.
  const reportText = useReportedText({
    given: text,
    wanted: pending ? '' : typed,
    isHeldBack: mayNameField(draft, options),
    onReport: onTextChange,
    onGiven: (given) => setDraft({ text: given, pending: null }),
  });

  const change = (next: Draft) => {
    setDraft(next);
    setPicked(null);
  };
  const setChips = (next: Chips) => onParamsChange(paramsOf(next, fields));
  const setChip = (fieldId: string, value: string) => {
    // A missing chip compares as an empty text, so confirming an unchanged value or removing an
    // absent one tells the caller nothing.
    if ((chips.get(fieldId) ?? '') !== value) setChips(withChip(chips, fieldId, value));
  };
  // In an open list the active line is the value of a pending boolean; otherwise the trimmed text
  // is. An argument overrides both, as the empty text from removeBefore does.
  const commit = (value = pending?.type === 'boolean' && active?.kind === 'set' ? active.value : typed) => {
    if (pending) setChip(pending.id, value);
    change(EMPTY);
  };
  const takeValue = (field: OfferedField) => change({ pending: field, text: chips.get(field.id) ?? '' });
  const edit = (fieldId: string) => {
    const field = fields.find(({ id }) => id === fieldId);
    if (!field || field === pending) return;
    // The field being left keeps its value. This comes before takeValue, since commit empties the
    // draft and the last draft set is the one that stays.
    commit();
    takeValue(field);
    setIsOpen(true);
  };

  const choose = (option: SearchOption) => {
    if (option.kind === 'pick') takeValue(option.field);
    else {
      setIsOpen(false);
      if (option.kind === 'text') return reportText(option.value);
      setChip(option.field.id, option.value);
      change(EMPTY);
    }
  };
  const submit = () => {
    if (!pending) reportText(typed);
    else if (typed) choose({ kind: 'set', field: pending, value: typed });
  };

  /** Whether the focus stays in the box. */
  const step = (by: 1 | -1): boolean => {
    const ids = [...chips.keys()];
    // A pending field without a chip, or none at all, stands behind the last chip. With chips A
    // and B, a step forward from B finds ids[2] undefined: B is committed and the focus stays. A
    // step back from A finds ids[-1] undefined, and the focus may leave.
    const at = pending && chips.has(pending.id) ? ids.indexOf(pending.id) : ids.length;
    const next = ids[at + by];
    if (next !== undefined) edit(next);
    else commit();
    return next !== undefined || (by === 1 && pending !== null);
  };

  const moveTo = (by: 1 | -1) => {
    setIsOpen(true);
    // The list wraps round: with three options, down from 2 gives (2 + 1 + 3) % 3 = 0 and up from
    // 0 gives 2. The check for an empty list avoids a remainder by zero.
    const from = isOpen ? activeAt : -1;
    if (options.length > 0) setPicked((from + by + options.length) % options.length);
  };

  const goBack = () => {
    if (!pending && !isOpen && draft.text === '') return false;
    // An open list over free text only closes and the text stays; a second Escape empties it. A
    // pending field is dropped at the first, without being committed.
    if (pending || !isOpen) change(EMPTY);
    setIsOpen(false);
    return true;
  };
  const removeBefore = () => {
    if (draft.text !== '') return false;
    const last = [...chips.keys()].at(-1);
    // A pending field that has a chip loses it; one without turns back into its label as free
    // text, to be edited. With nothing pending, the last chip goes.
    if (pending && chips.has(pending.id)) commit('');
    else if (pending) change({ pending: null, text: pending.label });
    else if (last !== undefined) setChip(last, '');
    return pending !== null;
  };

  /** Whether the key has done its work here. */
  const press = ({ key, shiftKey }: KeyboardEvent): boolean => {
    switch (key) {
      case 'ArrowDown':
      case 'ArrowUp':
        moveTo(key === 'ArrowDown' ? 1 : -1);
        return true;
      case 'Tab':
        if (!shiftKey && active?.kind === 'pick') choose(active);
        else if (pending || (shiftKey && draft.text === '')) return step(shiftKey ? -1 : 1);
        else return false;
        return true;
      case 'Enter':
        if (active) choose(active);
        else submit();
        return true;
      case 'Escape':
        return goBack();
      case 'Backspace':
        return removeBefore();
      default:
        return false;
    }
  };

  return {
    chips,
    draft,
    options,
    active,
    isOpen,
    open: useCallback(() => setIsOpen(true), []),
    close: useCallback(() => setIsOpen(false), []),
    type(value: string) {
      // An equals sign is read as "field = value" only while no field is pending, so a value may
      // contain one itself.
      change((!pending && fieldExpression(value, fields)) || { pending, text: value });
      setIsOpen(true);
    },
    pick: setPicked,
    choose,
    submit,
    edit,
    remove: (fieldId: string) => setChip(fieldId, ''),
    onKeyDown(event: KeyboardEvent) {
      // While a word is composed, its keys are the input method's.
      if (!event.nativeEvent.isComposing && press(event)) event.preventDefault();
    },
  };
}

/** Tells of free text once it has rested, never twice of the same; takes over what is set from outside. */
function useReportedText({
  given,
  wanted,
  isHeldBack,
  onReport,
  onGiven,
}: {
  given: string;
  wanted: string;
  isHeldBack: boolean;
  onReport: (text: string) => void;
  onGiven: (text: string) => void;
}): (text: string) => void {
  // The text both sides last agreed on. It is set before onReport, so that the same text coming
  // back as given isn't taken over, which would replace the draft and lose a space just typed at
  // its end.
  const last = useRef(given);
  const report = useLatestCallback((text: string) => {
    if (text === last.current) return;
    last.current = text;
    onReport(text);
  });
  const takeOver = useLatestCallback(onGiven);
  // A text from outside is noted before it is taken over, so the timer that follows finds it
  // unchanged and doesn't report it back.
  useLayoutEffect(() => {
    if (given === last.current) return;
    last.current = given;
    takeOver(given);
  }, [given, takeOver]);
  // Each change of the wanted text cancels the timer before it, so only a text that rests for the
  // whole delay is reported.
  useEffect(() => {
    if (isHeldBack) return;
    const timer = setTimeout(() => report(wanted), TEXT_DELAY_MS);
    return () => clearTimeout(timer);
  }, [wanted, isHeldBack, report]);
  return report;
}
