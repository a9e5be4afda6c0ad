/*
 * Drives the command bus against a fake window that records what it is sent and lets the tests
 * fire its events. Replies are handed in through takeReply, matched by the recorded request ids.
 * Fake timers make the long timeouts pass at once, and after each test the window must have no
 * listeners left.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { PageCommand } from '../../shared/page-commands.ts';
import { provideDesktop } from '../desktop.ts';
import type { Shell } from '../shell/shell.ts';
import type { ShellWindow, WindowEvent } from '../shell/window.ts';
import { sendRendererCommand, takeReply } from './command-bus.ts';

const sent: PageCommand[] = [];
const listeners = new Map<WindowEvent, Set<() => void>>();
const window: Partial<ShellWindow> = {
  send: (_event, command) => void sent.push(command as PageCommand),
  // Runs the task at once, so a command is recorded before sendRendererCommand first gives up
  // control.
  whileAwake: (task) => task(),
  on(event, listener) {
    const all = listeners.get(event) ?? new Set();
    // Set.add returns the set itself, so a new set is stored and filled in one step.
    listeners.set(event, all.add(listener));
    return () => all.delete(listener);
  },
};

beforeEach(() => {
  vi.useFakeTimers();
  sent.length = 0;
  provideDesktop({ windows: () => [window] } as Shell);
});
afterEach(() => {
  // The two zeros stand for the two events the bus listens to, pageLeft and closed; each test must
  // therefore send at least one command, or the map would be empty.
  vi.useRealTimers();
  // Whatever became of a command, nothing of it is left.
  expect([...listeners.values()].map(({ size }) => size)).toEqual([0, 0]);
});

it('gives each caller its own answer', async () => {
  const answers = Promise.allSettled([
    sendRendererCommand('ui.getState', {}),
    sendRendererCommand('ui.closeTab', { tabId: 't' }),
    sendRendererCommand('ui.closeTab', {}),
  ]);
  // All three requests are already recorded here, though none has been answered.
  const [state, close, failing] = sent.map(({ requestId }) => requestId);
  expect(sent[1]).toEqual({ requestId: close, kind: 'ui.closeTab', params: { tabId: 't' } });
  // An id that nobody waits for is ignored. The others are answered in reverse order, which shows
  // that the id decides and not the sequence; the one without an error text gets the general
  // message.
  takeReply({ requestId: 'unknown', ok: true });
  takeReply({ requestId: failing!, ok: false });
  takeReply({ requestId: close!, ok: false, error: 'The tab was kept open.' });
  takeReply({ requestId: state!, ok: true, data: { page: 'home' } });
  expect(await answers).toMatchObject([
    { value: { page: 'home' } },
    { reason: { message: 'The tab was kept open.' } },
    { reason: { message: 'Renderer command failed' } },
  ]);
});

it.each([
  ['ui.getState', 20_000],
  ['export.mainRegion', 30_000],
  ['batch.delete', 1_800_000],
] as const)('waits for %s so long: %d ms', async (kind, timeoutMs) => {
  const settled = vi.fn();
  // Both outcomes are caught from the start, so the rejection is never unhandled while the clock
  // is moved.
  const answer = sendRendererCommand(kind, {} as never).then(settled, settled);
  // One millisecond before the limit, for example at 19,999 of 20,000, the command must still be
  // waiting.
  await vi.advanceTimersByTimeAsync(timeoutMs - 1);
  expect(settled).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  await answer;
  expect(settled).toHaveBeenCalledWith(new Error(`Renderer command '${kind}' timed out after ${timeoutMs}ms.`));
  // The timeout has already removed the request, so this late reply must pass without effect.
  takeReply({ requestId: sent[0]!.requestId, ok: true });
});

it.each(['pageLeft', 'closed'] as const)('tells at once that the page has gone: %s', async (event) => {
  const answer = sendRendererCommand('import.file', {} as never);
  // Fires the event by hand; the command must reject without the clock moving, although an import
  // may take 30 minutes.
  for (const listener of listeners.get(event)!) listener();
  await expect(answer).rejects.toThrow(/closed or loaded again while 'import.file' ran/);
});
