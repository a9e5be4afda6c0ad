import { once } from 'node:events';
import { MessageChannel, receiveMessageOnPort } from 'node:worker_threads';
import { describe, expect, it } from 'vitest';
import { company, person, shippedRules } from '../matching/test-records.ts';
import { ReadAhead } from './read-ahead.ts';

const people = [
  'María José | García López | 1980-03-04 | maria@example.com;mj@example.org | 030 123456 | Hauptstr. 5, 10115 Berlin',
  'Bill | Berger | 1980',
  '| Berger',
  'Georgi Iwanow | | | | | Sofia',
].map(person);
const companies = ['Berg Bau GmbH & Co. KG | HRB 1234 | Hauptstr. 5, 10115 Berlin | DE', 'Berg |  | Bonn'].map(company);

/** A thread that answers when the test says so, and marks what it has read. */
async function start(useCase: 'person' | 'company' = 'person') {
  const rules = await shippedRules(useCase);
  const { port1, port2 } = new MessageChannel();
  const readHere: string[] = [];
  const values = (content: Parameters<typeof rules.values>[0]) => {
    readHere.push((content as { id: string }).id);
    return rules.values(content);
  };
  return {
    readAhead: new ReadAhead({ ...rules, values }, port1),
    port2,
    readHere,
    /** Whether there was a question. */
    answer() {
      const question = receiveMessageOnPort(port2) as { message: string[] } | undefined;
      if (!question) return false;
      port2.postMessage(question.message.map((text) => rules.textOf(rules.values(JSON.parse(text)))));
      return true;
    },
    direct: (content: string) => rules.values(JSON.parse(content)),
  };
}

describe('values read ahead', () => {
  it.each([
    ['person', people],
    ['company', companies],
  ] as const)('are those of the %s', async (useCase, records) => {
    const { readAhead, answer, direct, readHere } = await start(useCase);
    const contents = records.map((record) => JSON.stringify(record));
    readAhead.announce(contents);
    answer();
    for (const content of contents) expect(readAhead.valuesOf(content)).toEqual(direct(content));
    expect(readHere).toEqual([]);
  });

  it('are read here when they come late, have been passed over, or the thread has ended', async () => {
    const { readAhead, answer, direct, readHere, port2 } = await start();
    const contents = people.map((record) => JSON.stringify(record));
    const ids = people.map(({ id }) => id);
    const ask = (at: number) => expect(readAhead.valuesOf(contents[at]!)).toEqual(direct(contents[at]!));

    readAhead.announce(contents.slice(0, 3));
    ask(0);
    answer();
    ask(2);
    expect(readHere).toEqual([ids[0]]);
    ask(1);
    expect(readHere).toEqual([ids[0], ids[1]]);

    readAhead.announce(contents.slice(3));
    const closed = once(port2, 'close');
    port2.close();
    await closed;
    ask(3);
    expect(readHere).toEqual([ids[0], ids[1], ids[3]]);
  });

  it('are asked for no more while the thread is far behind', async () => {
    const { readAhead, answer, readHere } = await start();
    const contents = Array.from({ length: 10_000 }, (_, at) => JSON.stringify(person(`Anna | Berger${at}`)));
    for (let at = 0; at < contents.length; at += 1000) readAhead.announce(contents.slice(at, at + 1000));
    let lists = 0;
    while (answer()) lists++;
    expect(lists).toBe(5);

    readAhead.announce(contents.slice(-1));
    answer();
    readAhead.valuesOf(contents.at(-1)!);
    expect(readHere).toEqual([]);
  });
});
