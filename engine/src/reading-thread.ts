import { MessageChannel, type MessagePort, Worker, workerData } from 'node:worker_threads';
import { readRuleBook } from './matching/read-rule-book.ts';
import { logUnexpected } from './server/log.ts';

/** The files that the rules are in. */
interface RuleFiles {
  configFile: string;
  referenceLists: string;
}

/**
 * A thread that answers lists of contents with their values as texts. What is sent before it has started waits.
 * `program` is the module that runs in every thread.
 */
export function readingThread(program: URL, { configFile, referenceLists }: RuleFiles) {
  const { port1: port, port2: contents } = new MessageChannel();
  return {
    port,
    start() {
      const thread = new Worker(program, {
        workerData: { contents, configFile, referenceLists },
        transferList: [contents],
        // It holds nothing but the lists.
        resourceLimits: { maxYoungGenerationSizeMb: 8 },
      });
      // The engine goes on without it.
      thread.on('error', logUnexpected);
      thread.unref();
    },
  };
}

export async function readContents(): Promise<void> {
  const { contents, ...files } = workerData as RuleFiles & { contents: MessagePort };
  const rules = await readRuleBook(files.configFile, files.referenceLists);
  contents.on('message', (texts: readonly string[]) => {
    contents.postMessage(texts.map((text) => rules.textOf(rules.values(JSON.parse(text)))));
  });
}
