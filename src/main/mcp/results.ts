import { stat } from 'node:fs/promises';
import { messageOf } from '../../shared/error-message.ts';
import type { CaptureImage } from '../../shared/page-commands.ts';
import { Turns } from '../../shared/turns.ts';
import { requireInlineLength } from '../services/data-export/export-sinks.ts';
import { writeAtomic } from '../write-atomic.ts';
import { resolveSavePath } from './save-path.ts';

type ToolContent = { type: 'text'; text: string } | { type: 'image'; data: string; mimeType: string };

/** What an agent gets for a call: texts and pictures in their order. */
export type ToolResult = { content: ToolContent[]; isError?: true };

/** A long one comes in pieces: while it is written, the process answers others between them. */
export type DocumentText = string | Iterable<string>;

/** One that another thread holds: it gets into a file without passing through here. */
export interface HeldDocument {
  read(): Promise<string>;
  write(path: string): Promise<void>;
}

const text = (content: string): ToolContent => ({ type: 'text', text: content });
/** The note stands apart, always last: a CSV document stays clean. */
const withNote = (note: string | undefined): ToolContent[] => (note === undefined ? [] : [text(note)]);

export const jsonResult = (value: unknown, note?: string): ToolResult => ({
  content: [text(JSON.stringify(value, null, 2)), ...withNote(note)],
});

export const errorResult = (error: unknown): ToolResult => ({ content: [text(messageOf(error))], isError: true });

interface Delivery {
  savePath: string | undefined;
  /** For a `savePath` that is a folder: the name that the page's own download has. */
  fileName: string;
}

interface TextDelivery extends Delivery {
  format: 'csv' | 'json' | 'jsonl';
  note?: string | undefined;
}

export async function deliverText(
  document: DocumentText | HeldDocument,
  { savePath, fileName, format, note }: TextDelivery,
): Promise<ToolResult> {
  const isHeld = typeof document === 'object' && 'read' in document;
  if (savePath === undefined) {
    const whole = isHeld ? await document.read() : typeof document === 'string' ? document : await joined(document);
    return { content: [text(whole), ...withNote(note)] };
  }
  const path = await resolveSavePath(savePath, fileName);
  await (isHeld ? document.write(path) : writeAtomic(path, document));
  const { size } = await stat(path);
  return { content: [text(`Saved ${size}-byte ${format.toUpperCase()} to ${path}`), ...withNote(note)] };
}

async function joined(pieces: Iterable<string>): Promise<string> {
  let whole = '';
  const turns = new Turns();
  for (const piece of pieces) {
    if (turns.isOver) await turns.next();
    whole += piece;
    requireInlineLength(whole.length);
  }
  return whole;
}

export async function deliverCapture(image: CaptureImage, { savePath, fileName }: Delivery): Promise<ToolResult> {
  if (savePath === undefined) return { content: [{ type: 'image', data: image.base64, mimeType: image.mimeType }] };
  const bytes = Buffer.from(image.base64, 'base64');
  const path = await resolveSavePath(savePath, fileName);
  await writeAtomic(path, bytes);
  return { content: [text(`Saved ${bytes.length}-byte PNG to ${path}`)] };
}

/** So many paths are told; the others follow from them. */
const MAX_LISTED_FILES = 10;

/** For exports that write their files themselves. */
export function deliverFiles(files: readonly string[], records: number, note?: string): ToolResult {
  const lines = [`Wrote ${records} record(s) to ${files.length} file(s):`, ...files.slice(0, MAX_LISTED_FILES)];
  if (files.length > MAX_LISTED_FILES) lines.push(`… and ${files.length - MAX_LISTED_FILES} more`);
  return { content: [text(lines.join('\n')), ...withNote(note)] };
}
