import { Client, StreamableHTTPClientTransport } from '@modelcontextprotocol/client';
import { afterAll, vi } from 'vitest';
import { startListener, stopListener } from '../src/main/mcp/http.ts';
import { getMcpState } from '../src/main/mcp/state.ts';

/** The first call loads the tools, for which a busy machine may need longer than the usual minute. */
const PATIENCE_MS = 300_000;

export interface AgentAnswer {
  isError: boolean;
  texts: string[];
  /** PNGs. */
  images: Buffer[];
}

/** An agent as users have it: an official client that has connected to the program. */
export class Agent {
  readonly client: Client;
  readonly #transport: StreamableHTTPClientTransport;

  private constructor(client: Client, transport: StreamableHTTPClientTransport) {
    this.client = client;
    this.#transport = transport;
  }

  static async connect(endpoint: string, name = 'Test Agent'): Promise<Agent> {
    const client = new Client({ name, version: '1.0.0' });
    const transport = new StreamableHTTPClientTransport(new URL(endpoint));
    await client.connect(transport, { timeout: PATIENCE_MS });
    return new Agent(client, transport);
  }

  async call(
    name: string,
    args: { [name: string]: unknown } = {},
    options: Parameters<Client['callTool']>[1] = {},
  ): Promise<AgentAnswer> {
    const { content, isError = false } = await this.client.callTool(
      { name, arguments: args },
      { timeout: PATIENCE_MS, ...options },
    );
    return {
      isError,
      texts: content.flatMap((part) => (part.type === 'text' ? part.text : [])),
      images: content.flatMap((part) => (part.type === 'image' ? Buffer.from(part.data, 'base64') : [])),
    };
  }

  /** The answer of a tool that gives JSON; a refusal fails the test with its text. */
  // biome-ignore lint/suspicious/noExplicitAny: each tool has its own answer
  async json(name: string, args?: { [name: string]: unknown }): Promise<any> {
    const { isError, texts } = await this.call(name, args);
    if (isError) throw new Error(texts.join('\n'));
    return JSON.parse(texts[0]!);
  }

  /** Tells the program that it goes; an agent that only closes leaves its session open. */
  async endSession(): Promise<void> {
    await this.#transport.terminateSession();
    await this.client.close();
  }
}

/** For tests of tools without the whole program: the server itself, in the test's process. */
export async function startAgentServer(): Promise<string> {
  startListener(0);
  afterAll(stopListener);
  return vi.waitUntil(() => getMcpState().endpoint, 60_000);
}
