/*
 * Builds a bridge from the real outline over a fake transport and checks that a member of each
 * kind reaches the right transport method. The faked `call` echoes its channel and arguments, so
 * the resolved value shows both.
 */
import { expect, it, vi } from 'vitest';
import { bridgeOutline } from '../shared/channels.ts';
import { buildBridge } from './bridge.ts';

function openBridge() {
  const transport = {
    call: vi.fn(async (channel: string, args: unknown[]) => [channel, ...args]),
    send: vi.fn(),
    on: vi.fn(() => () => {}),
    pathForFile: () => '/lists/customers.csv',
  };
  return { transport, vandrel: buildBridge(bridgeOutline, transport) };
}

it('turns every kind of member into its message', async () => {
  const { transport, vandrel } = openBridge();
  expect(await vandrel.batches.remove('p1', 'b1')).toEqual(['vandrel:batches:remove', 'p1', 'b1']);
  // A nested namespace keeps its dots in the channel; a colon sets off the member.
  expect(await vandrel.saas.attached.remove('abcdefgh')).toEqual(['vandrel:saas.attached:remove', 'abcdefgh']);

  const listener = vi.fn();
  vandrel.mcp.agentStatus.onChanged(listener);
  expect(transport.on).toHaveBeenCalledWith('vandrel:mcp.agentStatus:onChanged', listener);

  const reply = { requestId: 'r1', ok: true };
  // A one-way message gives the caller nothing to wait for.
  expect(vandrel.mcpCommand.reply(reply)).toBeUndefined();
  expect(transport.send).toHaveBeenCalledWith('vandrel:mcpCommand:reply', reply);

  expect(vandrel.fs.getPathForFile(new File([], 'customers.csv'))).toBe('/lists/customers.csv');
});
