/*
 * Checks that a follower of the engine's events catches up after its connection was cut. The
 * follower connects through a small TCP proxy, while records are submitted and removed directly at
 * the engine, so the data can change while the follower hears nothing. What it pushes to the
 * window is collected in a list, and those messages mark the moments when its index and the saved
 * datasets may be read. A second follower then starts on the same profile with a dataset count
 * that was made wrong on purpose, and has to put it right.
 */
import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import { expect, it, onTestFinished } from 'vitest';
import { broadcastTo } from '../../src/main/broadcast.ts';
import { persistence } from '../../src/main/persistence/index.ts';
import { FollowedProfile } from '../../src/main/vandrel/followed-profile.ts';
import { httpQueryCore } from '../../src/main/vandrel/http-query.ts';
import { entityByRecordId } from '../../src/main/vandrel/reconcile.ts';
import { VandrelRuntime } from '../../src/main/vandrel/runtime.ts';
import { endpointForPort, portFromEndpoint } from '../../src/shared/endpoint.ts';
import type { EntityStreamPayload } from '../../src/shared/entity-events.ts';
import { toRecordInput } from '../../src/shared/vandrel-adapters.ts';
import { DISASSEMBLE_DATASET_STRING, submitMutation } from '../../src/shared/vandrel-documents.ts';

/** A way to the engine that can be cut. The engine answers only who asks for its own port. */
async function openProxy(endpointUrl: string) {
  const enginePort = portFromEndpoint(endpointUrl)!;
  const sockets = new Set<Socket>();
  let isCut = false;
  const server = createServer((socket) => {
    // While the way is cut, new connections are dropped at once, so attempts to reconnect fail
    // too.
    if (isCut) return socket.destroy();
    const engine = connect(enginePort, '127.0.0.1');
    for (const end of [socket, engine]) {
      sockets.add(end);
      // A socket error without a listener is thrown and would end the test run, and cutting
      // connections can cause such errors.
      end.on('error', () => {});
    }
    // Latin1 maps each byte to one character and back, so bodies pass unharmed while the Host
    // header gets the engine's port in place of the proxy's.
    socket.on('data', (part) => {
      engine.write(
        part.toString('latin1').replace(/^host: localhost:\d+/im, `Host: localhost:${enginePort}`),
        'latin1',
      );
    });
    engine.pipe(socket);
  });
  // Port 0 lets the system choose a free port, which can be read only once the server listens.
  server.listen(0, 'localhost');
  await once(server, 'listening');
  onTestFinished(() => void server.close());
  return {
    endpointUrl: endpointForPort((server.address() as AddressInfo).port),
    // The flag is set before the sockets are destroyed, so a client that reconnects at once is
    // turned away.
    cut() {
      isCut = true;
      for (const socket of sockets) socket.destroy();
    },
    mend: () => (isCut = false),
  };
}

it('learns after a lost connection what it has missed', async () => {
  const pushed: EntityStreamPayload[] = [];
  broadcastTo(() => [{ send: (_event, payload) => pushed.push(payload as EntityStreamPayload) }]);
  const runtime = new VandrelRuntime();
  onTestFinished(() => runtime.shutdown());
  const state = await runtime.activate({ id: 'reconnect', name: 'Reconnect', useCaseId: 'person' });
  if (state.status !== 'ready') throw new Error(JSON.stringify(state));
  const { endpointUrl } = state;
  const submit = (id: string, email: string) => {
    // The names are the same throughout, so the email decides: 'missed' has that of 'kept' and
    // joins its entity, the others stay apart.
    const record = toRecordInput({ id, firstName: 'Anna', lastName: 'Berg', email }, 'person');
    return httpQueryCore(endpointUrl, submitMutation('person'), { input: { records: [record] } });
  };

  const proxy = await openProxy(endpointUrl);
  const followed = new FollowedProfile({ profileId: 'reconnect', endpointUrl: proxy.endpointUrl }, Promise.resolve());
  await expect.poll(() => pushed).toEqual([{ connected: true }]);
  // 'unexpected' is left out of this dataset on purpose; it has to turn up in one of its own
  // later.
  followed.index.registerBatchRecords('batch', ['kept', 'gone', 'missed']);
  await submit('kept', 'kept@example.org');
  await submit('gone', 'gone@example.org');
  // The index must know 'gone' before the cut, or its absence afterwards would prove nothing.
  await expect.poll(() => followed.index.lookup('gone')).toBeDefined();

  const direct = () => persistence.listBatches('reconnect').map(({ totalRecords }) => totalRecords);
  proxy.cut();
  // Changes wait until the follower has noticed the loss, so that it surely misses them.
  await expect.poll(() => pushed).toContainEqual({ connected: false });
  await httpQueryCore(endpointUrl, DISASSEMBLE_DATASET_STRING, { input: { recordIDs: ['gone'] } });
  await submit('missed', 'kept@example.org');
  await submit('unexpected', 'unexpected@example.org');
  proxy.mend();
  // By the time this message is pushed the index is up to date, which is why the lookups below
  // don't poll.
  await expect.poll(() => pushed).toContainEqual({ stale: true });
  const entity = await entityByRecordId(endpointUrl, 'kept');
  expect(entity?.recordIds).toEqual(['kept', 'missed']);
  expect(['kept', 'missed', 'gone'].map((id) => followed.index.lookup(id))).toEqual([
    entity?.id,
    entity?.id,
    undefined,
  ]);

  // A record that no dataset lists counts as submitted without an import, also when its event was missed.
  await expect.poll(direct).toEqual([1]);

  await followed.end();
  expect(pushed.findLast(({ connected }) => connected !== undefined)).toEqual({ connected: false });

  // A program that was killed may have saved where all records are, but not what follows for their datasets.
  const [dataset] = persistence.listBatches('reconnect');
  persistence.saveBatch({ ...dataset!, currentRecords: 0 });
  // Emptied so that the message of the first follower can't satisfy the wait for the second.
  pushed.length = 0;
  const next = new FollowedProfile({ profileId: 'reconnect', endpointUrl }, Promise.resolve());
  onTestFinished(() => next.end());
  await expect.poll(() => pushed).toContainEqual({ stale: true });
  expect(persistence.listBatches('reconnect')).toMatchObject([{ currentRecords: 1 }]);
});
