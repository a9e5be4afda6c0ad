// @vitest-environment jsdom
import { act, cleanup, render } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { AuthProvider } from '../../account/AuthProvider.tsx';
import { LogoBlock } from '../../app/sidebar/LogoBlock.tsx';
import { startTranslations } from '../../lib/i18n.ts';
import { eggName, script } from './egg-script.ts';
import { addresses, canPlayAgain, spendEgg } from './egg-state.ts';
import { followPointer } from './follow.ts';
import { showMatrix } from './matrix-store.ts';
import { StatusBarEgg } from './StatusBarEgg.tsx';

// The tests look for elements and roles, but LogoBlock needs the translations started before it
// renders.
beforeAll(() => startTranslations('en'));
beforeEach(() => {
  vi.useFakeTimers();
  // jsdom has no matchMedia, which MatrixMark calls on its first render.
  vi.stubGlobal('matchMedia', () => ({ matches: false }));
  const state = { account: { name: 'Ida Hallgren', email: 'ida@nordhaf.example' }, status: 'signed-in' };
  vi.stubGlobal('vandrel', { auth: { getState: async () => state, onChanged: () => () => {} } });
});
// Unmounting comes first: the components must clear their timers while the fake clock that issued
// them is still installed.
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

it.each([
  [null, 'Steward'],
  ['  ', 'Steward'],
  ['ida@nordhaf.example', 'Steward'],
  [' Ida \t Hallgren ', 'Ida'],
])('calls the account "%s" %s', (name, called) => {
  expect(eggName(name === null ? null : { name })).toBe(called);
});

// The anchor is the pointer's leftmost x so far inside the bar. From 10, reaching 109 is 99 pixels
// and changes nothing, while 110 is 100 and counts as followed.
it.each([
  ['enters', null, 40, 40],
  ['goes left', 40, 10, 10],
  ['goes right', 10, 109, 10],
  ['has gone 100 pixels to the right of its leftmost place', 10, 110, 'followed'],
  ['leaves', 10, 301, null],
] as const)('a pointer that %s', (_case, anchor, clientX, next) => {
  const bar = { left: 0, right: 300, top: 700, bottom: 732 };
  // The bottom edge, 732, still belongs to the bar; 699 is just above it and gives null.
  expect(followPointer(anchor, { clientX, clientY: 732 }, bar)).toBe(next);
  expect(followPointer(anchor, { clientX, clientY: 699 }, bar)).toBeNull();
});

it('lets the accounts play again that the build names', () => {
  // Spaces and capitals don't matter, and the empty entries after the commas are dropped, so an
  // account with an empty address isn't let in.
  const allowed = addresses(' Ida@Nordhaf.example,,');
  const account = (email: string) => ({ name: 'Ida', email });
  expect(canPlayAgain(account('ida@nordhaf.EXAMPLE'), allowed)).toBe(true);
  expect(canPlayAgain(account('ole@nordhaf.example'), allowed)).toBe(false);
  expect(canPlayAgain(account(''), allowed)).toBe(false);
  expect(canPlayAgain(null, allowed)).toBe(false);
});

it('types its lines once, however often the logo is pressed, and leaves nothing behind when the bar goes', async () => {
  const view = render(
    <AuthProvider>
      <LogoBlock />
      <StatusBarEgg />
    </AuthProvider>,
  );
  // Lets the promise of getState settle, so that the script is typed with the account's name.
  await act(async () => {});
  const press = () => act(() => view.getByRole('button').click());
  const after = (ms: number) => act(() => vi.advanceTimersByTime(ms));
  const typed = () => view.container.querySelector('.vr-status-overlay .vr-cut')?.textContent;
  const [first = '', second = ''] = script('Ida');

  press();
  after(0);
  expect(typed()).toBe(first.slice(0, 1));
  after(55);
  // A press during the run must not restart it: the text goes on to its second character.
  press();
  after(0);
  expect(typed()).toBe(first.slice(0, 2));
  // With the 55 ms already passed, this stops 1 ms before the second line starts at 55 * length +
  // 2200.
  after(55 * (first.length - 1) + 2200 - 1);
  expect(typed()).toBe(first);
  after(1);
  expect(typed()).toBe(second.slice(0, 1));

  // The four lines have 15, 21, 24 and 18 characters with this name: 78 * 55 = 4290 ms of typing.
  // The holds add 3 * 2200 + 2800 = 9400, so the rabbit starts at 13,690 ms.
  after(13_690 - (55 * first.length + 2200) - 1);
  expect(view.container.querySelector('[data-pixel-rabbit]')).toBeNull();
  after(1);
  expect(view.container.querySelector('[data-pixel-rabbit]')).not.toBeNull();
  after(7000);
  // The rabbit has gone, but its empty layer remains for the time in which it can still be
  // followed.
  expect(view.container.querySelector('[data-rabbit-trail]')?.childElementCount).toBe(0);
  after(10_000);
  expect(view.container.querySelector('[data-rabbit-trail]')).toBeNull();

  // Unmounting in the middle of a run must clear the timers still pending.
  press();
  after(500);
  view.unmount();
  expect(vi.getTimerCount()).toBe(0);
});

it('shows the matrix mark while any match matrix is on screen, until something was caught', () => {
  const view = render(<LogoBlock />);
  const hasMark = () => view.container.querySelector('[data-matrix-mark]') !== null;
  const releases: (() => void)[] = [];
  act(() => void releases.push(showMatrix(), showMatrix()));
  expect(hasMark()).toBe(true);
  act(releases[0]!);
  // Two matrices were shown, so the mark stays until both are released.
  expect(hasMark()).toBe(true);
  act(releases[1]!);
  expect(hasMark()).toBe(false);
  act(() => void showMatrix());
  expect(hasMark()).toBe(true);
  // The spent egg is kept in a module-level store that nothing here resets. A test that needs the
  // egg must therefore run before this one.
  act(spendEgg);
  expect(hasMark()).toBe(false);
});
