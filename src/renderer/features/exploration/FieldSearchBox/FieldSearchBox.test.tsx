// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { SearchParams } from '../../../../shared/entity-engine.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { startTranslations } from '../../../lib/i18n.ts';
import { FieldSearchBox } from './FieldSearchBox.tsx';

/**
 * The dotted ids make nested parameters: "home.port" is written as { home: { port } }. Crew isn't
 * searchable, so it is in none of the option lists expected below.
 */
const config: SchemaConfig = {
  id: 'custom',
  label: 'Ship',
  summaryFields: [],
  fields: [
    { id: 'name', label: 'Name', type: 'text' },
    { id: 'home.port', label: 'Port', type: 'text' },
    { id: 'home.country', label: 'Country', type: 'text' },
    { id: 'afloat', label: 'Afloat', type: 'boolean' },
    { id: 'crew', label: 'Crew', type: 'number', searchable: false },
  ],
};

// Awaited before the tests run, since they compare the English texts of the options.
await startTranslations('en');
beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  // Unmounts while the clock is still fake, so that whatever the box cancels then is cancelled on
  // the clock it was set on.
  cleanup();
  vi.useRealTimers();
});

/** Keeps what the box tells, as a tab does. */
function Owner({ start, told }: { start: SearchParams | null; told: unknown[] }) {
  // The box doesn't own its params and text. Without this state it would be handed the old values
  // again after each change.
  const [params, setParams] = useState(start);
  const [text, setText] = useState('');
  return (
    <FieldSearchBox
      autoFocus
      config={config}
      params={params}
      text={text}
      onParamsChange={(next) => {
        // Params and texts go into the same list, so the tests see the order across both callbacks
        // and also any call too many.
        told.push(next);
        setParams(next);
      }}
      onTextChange={(next) => {
        told.push(next);
        setText(next);
      }}
    />
  );
}

function searchBox(start: SearchParams | null = null) {
  // jsdom doesn't implement scrollIntoView, which the option list calls on its active line.
  Element.prototype.scrollIntoView = () => {};
  const told: unknown[] = [];
  render(<Owner start={start} told={told} />);
  const input = () => screen.getByRole<HTMLInputElement>('combobox');
  return {
    told,
    input,
    // Replaces the whole text of the input and doesn't append to it: "Bremen" typed over "Kiel"
    // leaves "Bremen".
    type: (value: string) => fireEvent.change(input(), { target: { value } }),
    /** Whether the key was left to the browser. */
    press: (key: string, shiftKey = false) => fireEvent.keyDown(input(), { key, shiftKey }),
    // Wrapped in act so that the state set by a timer is rendered before the next expectation.
    wait: (ms: number) => act(() => vi.advanceTimersByTime(ms)),
    options: () => screen.queryAllByRole('option').map(({ textContent }) => textContent),
    active: () => screen.queryByRole('option', { selected: true })?.textContent,
    chips: () => [...document.querySelectorAll('.vr-field-search-chip')].map((chip) => chip.getAttribute('title')),
  };
}

it('takes "Port = Kiel" and Enter for a chip, and offers what the text may mean', () => {
  const { told, type, press, options, active, input, chips } = searchBox();
  type('a');
  expect(options()).toEqual(['Afloat', 'Name', 'Search for “a”']);
  expect(active()).toBe('Afloat');
  type('port =');
  // The equals sign turns the name into the pending field, whatever its case. The input is emptied
  // for the value, and a text field has no values to list.
  expect([input().value, options()]).toEqual(['', []]);
  type('Kiel');
  press('Enter');
  expect(told).toEqual([{ home: { port: 'Kiel' } }]);
  expect([chips(), input().value]).toEqual([['Port = Kiel'], '']);

  // No field is called so: all but the yes-or-no ones could hold it, and it can be searched for as it is.
  type('Elbe');
  expect(options()).toEqual(['Name = Elbe', 'Port = Elbe', 'Country = Elbe', 'Search for “Elbe”']);
  // Goes from the line that searches for the text to the one above it, Country.
  press('ArrowUp');
  press('Enter');
  expect(told.at(-1)).toEqual({ home: { port: 'Kiel', country: 'Elbe' } });
});

it('offers only the two values of a yes-or-no field', () => {
  const { told, type, press, options } = searchBox();
  type('afl');
  // Tab takes the active option, Afloat, as the field; its values follow at once.
  press('Tab');
  expect(options()).toEqual(['Afloat = true', 'Afloat = false']);
  press('ArrowDown');
  press('Enter');
  expect(told).toEqual([{ afloat: 'false' }]);
});

it('searches for free text when it has rested or Enter is pressed, and never twice for the same', () => {
  const { told, type, press, wait } = searchBox();
  type('e-1');
  wait(400);
  type('e-12');
  // 899 ms after the first key, but 499 after the last: each key starts the wait of 500 ms anew.
  wait(499);
  expect(told).toEqual([]);
  wait(1);
  expect(told).toEqual(['e-12']);
  // Adds nothing to the list, because "e-12" has been told already.
  press('Enter');
  type('e-13');
  press('Enter');
  wait(1000);
  expect(told).toEqual(['e-12', 'e-13']);
  // The beginning of a field's name isn't searched for; the value of a field ends the search for a text.
  type('Nam');
  // Twice the usual wait, and still nothing is told for "Nam".
  wait(1000);
  type('Name = ');
  wait(500);
  expect(told).toEqual(['e-12', 'e-13', '']);
});

it('is used by keyboard alone: from chip to chip, back, and out of the box', () => {
  const { told, type, press, input, chips } = searchBox({ name: 'Elbe', home: { port: 'Kiel' } });
  // False means that the box handled the key itself: it went back into the last chip, Port, with
  // its value ready to be changed.
  expect(press('Tab', true)).toBe(false);
  expect([input().value, document.activeElement]).toEqual(['Kiel', input()]);
  type('Bremen');
  // Leaving a chip backwards saves it first, then opens the one before it.
  expect(press('Tab', true)).toBe(false);
  expect(told).toEqual([{ name: 'Elbe', home: { port: 'Bremen' } }]);
  expect([input().value, document.activeElement]).toEqual(['Elbe', input()]);
  // Escape gives up the editing of Name, whose chip returns with its old value.
  press('Escape');
  expect(chips()).toEqual(['Name = Elbe', 'Port = Bremen']);
  // With nothing being edited, Tab is left to the browser and the focus can leave the box.
  expect(press('Tab')).toBe(true);

  type('Country =');
  // In an empty value, Backspace turns the pending field back into typed text.
  press('Backspace');
  expect(input().value).toBe('Country');
  type('');
  // With no text and no pending field, each Backspace removes the last chip: first Port, then
  // Name.
  press('Backspace');
  press('Backspace');
  // None is left: that is no search for nothing.
  expect(told.slice(1)).toEqual([{ name: 'Elbe' }, null]);
});
