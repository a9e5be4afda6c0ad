import { once } from 'node:events';
import { copyFile, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { readRuleFiles, ruleBookOf } from './matching/read-rule-book.ts';
import { configFile, listFolder, person } from './matching/test-records.ts';
import { readingThread } from './reading-thread.ts';

it('reads by the rules that the engine has, whatever has become of their files', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'rules-'));
  const file = join(folder, 'person.json');
  await copyFile(configFile('person'), file);
  const rules = await readRuleFiles(file, listFolder);
  await rm(folder, { recursive: true });

  const { port, start } = readingThread(new URL('main.ts', import.meta.url), rules);
  start();
  const record = person('Bill | Berger | 1980-03-04 | bill@example.com');
  port.postMessage([JSON.stringify(record)]);
  const book = ruleBookOf(rules);
  expect(await once(port, 'message')).toEqual([[book.textOf(book.values(record))]]);
  port.close();
});
