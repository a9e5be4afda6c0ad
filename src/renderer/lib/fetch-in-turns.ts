import { Turns } from '../../shared/turns.ts';

/** `fetch`, but the text of an answer is put together in turns: one of 10 MB would hold up the page. */
export async function fetchInTurns(...request: Parameters<typeof fetch>): Promise<Response> {
  const response = await fetch(...request);
  const { body } = response;
  if (body) response.text = () => textInTurns(body);
  return response;
}

async function textInTurns(body: ReadableStream<Uint8Array>): Promise<string> {
  const decoder = new TextDecoder();
  const turns = new Turns();
  let text = '';
  for await (const piece of body) {
    if (turns.isOver) await turns.next();
    text += decoder.decode(piece, { stream: true });
  }
  return text + decoder.decode();
}
