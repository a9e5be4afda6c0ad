import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';

/** The one key that it takes. */
export const AI_KEY = 'ts-key-0123456789';

interface Question {
  type: 'score' | 'choice';
  criteria: string[] | Record<string, string>;
}

interface Asked {
  path: string;
  // biome-ignore lint/suspicious/noExplicitAny: as it came; each test knows what it looks at
  body: any;
  /** Whoever asked has gone before the answer was there. */
  isAbandoned: boolean;
}

/** A small service over HTTP that speaks as the AI service does, and can fail as it may. */
export class AiService {
  /** For the program's environment. */
  url = '';
  readonly asked: Asked[] = [];
  /** How long it thinks about each question. */
  delayMs = 0;
  /** It answers nobody before. */
  mayAnswer: Promise<void> | undefined;
  /** The likelihood of each level, by the index of the pair; the first is surely different, the last surely the same. */
  levels: (pair: number) => number[] = () => [0, 0, 0, 0, 1];
  /** Token to field id; a token that isn't named gets the first field. */
  fields: Record<string, string> = {};
  /** Answers in place of a good one, one for each request: a status, perhaps with headers, or half of a good answer. */
  failures: ({ status: number; body?: string; headers?: Record<string, string> } | 'half' | 'missing')[] = [];

  readonly #server = createServer((request, response) => void this.#answer(request, response));

  static async start(): Promise<AiService> {
    const service = new AiService();
    await new Promise<void>((listening) => service.#server.listen(0, '127.0.0.1', listening));
    service.url = `http://127.0.0.1:${(service.#server.address() as AddressInfo).port}/v1`;
    return service;
  }

  close(): void {
    this.#server.closeAllConnections();
    this.#server.close();
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const sent = await text(request);
    const asked: Asked = { path: request.url ?? '', body: sent ? JSON.parse(sent) : undefined, isAbandoned: false };
    this.asked.push(asked);
    response.on('close', () => {
      asked.isAbandoned = !response.writableFinished;
    });
    await new Promise((thought) => setTimeout(thought, this.delayMs));
    await this.mayAnswer;
    if (request.headers.authorization !== `Bearer ${AI_KEY}`) {
      response.writeHead(401).end('{"error":"unknown key"}');
      return;
    }
    const failure = this.failures.shift();
    if (typeof failure === 'object') {
      response.writeHead(failure.status, failure.headers).end(failure.body);
      return;
    }
    const answers = Object.entries((asked.body?.questions ?? {}) as Record<string, Question>).map(
      ([id, question], index) => [id, question.type === 'score' ? this.#score(index) : this.#choice(asked, index)],
    );
    if (failure === 'missing') answers.pop();
    const body = JSON.stringify({ model: 'jev-2026-11', answers: Object.fromEntries(answers), usage: { tokens: 12 } });
    response.writeHead(200, {
      'content-type': 'application/json',
      'content-length': Buffer.byteLength(body),
      'x-typesafe-request-id': `req-${this.asked.length}`,
    });
    if (failure === 'half') response.write(body.slice(0, body.length / 2), () => response.destroy());
    else response.end(body);
  }

  #score(pair: number) {
    const levels = this.levels(pair);
    const score = levels.reduce((sum, probability, level) => sum + probability * level, 0);
    return { score, probabilities: { ...levels }, confidence: Math.max(...levels) };
  }

  #choice({ body }: Asked, index: number) {
    const offered = Object.keys(body.questions[`token_${index}`].criteria);
    return { choice: this.fields[body.state.tokens[index].text] ?? offered[0], confidence: 0.9 };
  }
}
