import { createHash, createPublicKey, verify } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { mkdir, rm } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { z } from 'zod';
import { filledText } from '../shared/ipc-contracts/common.ts';
import { request, requestStream } from './internet/request.ts';
import { moveOnto } from './write-atomic.ts';

const releaseSchema = z.object({
  version: z.string().regex(/^\d+\.\d+\.\d+[\w.+-]*$/),
  releaseNotes: z.unknown().optional(),
  /** The installer of each platform, such as "linux-x64"; its address may be relative to the feed's. */
  installers: z.record(z.string(), z.object({ url: filledText, sha512: z.string().regex(/^[0-9a-f]{128}$/) })),
});

export interface Installer {
  url: string;
  /** In hexadecimal digits. */
  sha512: string;
}

export interface Release {
  version: string;
  releaseNotes?: string;
  /** None for a platform that this release doesn't serve. */
  installer?: Installer;
}

/** `ask` takes the answer whole, or as it comes. */
async function get(address: string, ask = request): Promise<Response> {
  const { protocol, hostname } = new URL(address);
  if (protocol !== 'https:' && hostname !== '127.0.0.1') throw new Error(`updates come over https only: ${address}`);
  const response = await ask(address);
  if (!response.ok) throw new Error(`${address} answered with ${response.status}`);
  return response;
}

/** What the feed offers. Whoever can change the feed but doesn't have our key offers nothing. */
export async function readRelease(feedUrl: string, publicKey: string): Promise<Release> {
  const [description, signature] = await Promise.all([
    get(feedUrl).then((response) => response.bytes()),
    get(`${feedUrl}.sig`).then((response) => response.text()),
  ]);
  const key = createPublicKey({ key: Buffer.from(publicKey, 'base64'), format: 'der', type: 'spki' });
  if (!verify(null, description, key, Buffer.from(signature, 'base64'))) {
    throw new Error(`${feedUrl} doesn't carry a valid signature`);
  }
  const { version, releaseNotes, installers } = releaseSchema.parse(JSON.parse(new TextDecoder().decode(description)));
  const notes = typeof releaseNotes === 'string' ? releaseNotes.trim() : '';
  const installer = installers[`${process.platform}-${process.arch}`];
  return {
    version,
    ...(notes && { releaseNotes: notes }),
    ...(installer && { installer: { ...installer, url: new URL(installer.url, feedUrl).href } }),
  };
}

async function digestOf(file: string): Promise<string> {
  const hash = createHash('sha512');
  await pipeline(createReadStream(file), hash);
  return hash.digest('hex');
}

async function* bytesOf(response: Response, onProgress: (percent: number) => void): AsyncGenerator<Uint8Array> {
  const totalBytes = Number(response.headers.get('content-length'));
  let receivedBytes = 0;
  for await (const chunk of response.body ?? []) {
    receivedBytes += chunk.length;
    if (totalBytes > 0) onProgress((receivedBytes / totalBytes) * 100);
    yield chunk;
  }
}

/** Gives the installer's file once it holds what the release promises. One that is there already isn't fetched again. */
export async function downloadInstaller(
  { url, sha512 }: Installer,
  folder: string,
  onProgress: (percent: number) => void,
): Promise<string> {
  const file = join(folder, sha512.slice(0, 16) + extname(new URL(url).pathname));
  if ((await digestOf(file).catch(() => null)) === sha512) return file;
  await rm(folder, { recursive: true, force: true, maxRetries: 3 });
  await mkdir(folder, { recursive: true });

  const part = `${file}.part`;
  await pipeline(bytesOf(await get(url, requestStream), onProgress), createWriteStream(part, { mode: 0o755 }));
  if ((await digestOf(part)) !== sha512) throw new Error(`${url} is not what the release promises`);
  await moveOnto(part, file);
  return file;
}
