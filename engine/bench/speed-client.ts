import { once } from 'node:events';
import { connect, type Socket } from 'node:net';

/**
 * A client on bare sockets, each with one request under way: an HTTP library on this side would take as long as the
 * server on the other and hide what is measured.
 */
export class SpeedClient {
  readonly #port: number;
  readonly #inFlight: number;

  constructor(port: number, inFlight = 16) {
    this.#port = port;
    this.#inFlight = inFlight;
  }

  /** Sends all requests and gives each answer's time in ms, in the order of the requests. */
  async send(requests: readonly Buffer[], onAnswer?: (answer: string, index: number) => void): Promise<Float64Array> {
    const times = new Float64Array(requests.length);
    let next = 0;
    const work = async () => {
      const socket = connect({ port: this.#port, host: '127.0.0.1', noDelay: true });
      await once(socket, 'connect');
      socket.on('error', () => {}); // `exchange` hears of the end
      while (next < requests.length) {
        const index = next++;
        const start = performance.now();
        const answer = await exchange(socket, requests[index]!);
        times[index] = performance.now() - start;
        onAnswer?.(answer, index);
      }
      socket.destroy();
    };
    await Promise.all(Array.from({ length: this.#inFlight }, work));
    return times;
  }
}

export function request(port: number, query: string, variables: object): Buffer {
  const body = JSON.stringify({ query, variables });
  const head = [
    'POST /graphql HTTP/1.1',
    `Host: localhost:${port}`,
    'Content-Type: application/json',
    `Content-Length: ${Buffer.byteLength(body)}`,
  ];
  return Buffer.from(`${head.join('\r\n')}\r\n\r\n${body}`);
}

function exchange(socket: Socket, message: Buffer): Promise<string> {
  return new Promise((resolve, reject) => {
    let answer = '';
    let end = -1;
    const onData = (chunk: Buffer) => {
      answer += chunk.toString('latin1');
      if (end < 0) {
        const bodyStart = answer.indexOf('\r\n\r\n') + 4;
        if (bodyStart < 4) return;
        end = bodyStart + Number(/content-length: (\d+)/i.exec(answer)?.[1]);
      }
      if (answer.length < end) return;
      socket.off('data', onData).off('close', onClose);
      if (answer.startsWith('HTTP/1.1 200') && !answer.includes('"errors":[')) resolve(answer);
      else reject(new Error(`refused: ${answer.slice(0, 500)}`));
    };
    const onClose = () => reject(new Error('the server closed the connection'));
    socket.on('data', onData).once('close', onClose);
    socket.write(message);
  });
}
