/*
 * Tests the registry between page and handlers, and the broadcasts that go the other way. For a
 * call that expects a reply, answer checks the arguments, joins them into one request and passes
 * on what the handler returns or throws. For a one-way message, receive drops what does not fit.
 * Broadcasts go to the windows that exist at the moment of sending.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { members, type RequestName } from '../../shared/channels.ts';
import { broadcast, broadcastTo } from '../broadcast.ts';
import { persistence } from '../persistence/index.ts';
import { notifyProfilesChanged } from '../services/profiles-changed.ts';
import { registerAllIpcHandlers } from './index.ts';
import { HandlerRegistry } from './registry.ts';

// The broadcast target is shared module state; without this reset, mock windows would carry over
// into the next test.
afterEach(() => broadcastTo(() => []));

it('has one handler for every call of the page', () => {
  const registry = new HandlerRegistry();
  registerAllIpcHandlers(registry);
  const requests = [...members].filter(([, { kind }]) => kind === 'request').map(([name]) => name as RequestName);
  // Comparing lists instead of counts makes a failure print the names that have no handler.
  expect(requests.filter((name) => !registry.has(name))).toEqual([]);
  expect(() => registry.handle('theme.get', () => 'dark')).toThrow('theme.get has two handlers');
});

it('gives a handler checked arguments only', async () => {
  const registry = new HandlerRegistry();
  const activate = vi.fn(async () => ({ status: 'idle' as const }));
  registry.handle('runtime.activate', activate);

  const answer = (...args: unknown[]) => registry.answer('vandrel:runtime:activate', args);
  // The positional id and the options are merged into one object, and the undeclared shell field
  // is dropped.
  expect(await answer('p1', { freshPort: true, shell: 'sh' })).toEqual({ status: 'idle' });
  expect(activate).toHaveBeenLastCalledWith({ id: 'p1', freshPort: true });
  await answer('p1');
  expect(activate).toHaveBeenLastCalledWith({ id: 'p1' });

  await expect(answer('')).rejects.toThrow(/^id: /);
  await expect(answer('p1', { freshPort: 1 })).rejects.toThrow(/^freshPort: /);
  // Still the two good calls from above: the refused ones never reached the handler.
  expect(activate).toHaveBeenCalledTimes(2);
});

it('rejects with what the handler threw, and for a call that nobody answers', async () => {
  const registry = new HandlerRegistry();
  registry.handle('profiles.list', () => {
    throw new Error('The disk is gone.');
  });
  // The anchored pattern demands the handler's message as it is, without a prefix.
  await expect(registry.answer('vandrel:profiles:list', [])).rejects.toThrow(/^The disk is gone\.$/);
  await expect(registry.answer('vandrel:profiles:steal', [])).rejects.toThrow('Nothing answers');
});

it('survives a one-way message that makes no sense', async () => {
  const registry = new HandlerRegistry();
  const reply = vi.fn();
  registry.handle('mcpCommand.reply', reply);
  // The text 'yes' is no reply object. The promise must still resolve, and the handler must not
  // run.
  await registry.receive('vandrel:mcpCommand:reply', 'yes');
  expect(reply).not.toHaveBeenCalled();
  await registry.receive('vandrel:mcpCommand:reply', { requestId: 'r1', ok: false });
  expect(reply).toHaveBeenCalledWith({ requestId: 'r1', ok: false });
});

it('tells every window that is open at that moment', () => {
  // With no window yet, this must neither throw nor be delivered later: each window below gets
  // exactly one message.
  notifyProfilesChanged(); // before the first window
  const windows = [{ send: vi.fn() }, { send: vi.fn() }];
  broadcastTo(() => windows);
  persistence.setActiveProfileId('p1');
  notifyProfilesChanged();
  const payload = { profiles: [], unmanagedProfiles: [], attachedInstanceIds: [], activeProfileId: 'p1' };
  for (const { send } of windows) expect(send.mock.calls).toEqual([['vandrel:profiles:onChanged', payload]]);

  // The callback returns this same array, so the removed window is gone for the next broadcast.
  windows.pop();
  broadcast('runtime.onChanged', { status: 'idle' });
  // One message for the profiles and one for the runtime.
  expect(windows[0]?.send).toHaveBeenCalledTimes(2);
});
