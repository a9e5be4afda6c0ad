import { MessageChannel, type MessagePort, Worker, workerData } from 'node:worker_threads';
import { type RuleFiles, ruleBookOf } from './matching/read-rule-book.ts';
import { logUnexpected } from './server/log.ts';

/**
 * A thread that answers lists of contents with their values as texts. What is sent before it has started waits.
 * `program` is the module that runs in every thread. The rules are handed over, since their files may have changed by
 * the time it starts: values read by other rules would be taken for each other.
 */
export function readingThread(program: URL, rules: RuleFiles) {
  const { port1: port, port2: contents } = new MessageChannel();
  return {
    port,
    start() {
      const thread = new Worker(program, {
        workerData: { contents, rules },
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

export function readContents(): void {
  const { contents, rules: files } = workerData as { contents: MessagePort; rules: RuleFiles };
  const rules = ruleBookOf(files);
  contents.on('message', (texts: readonly string[]) => {
    contents.postMessage(texts.map((text) => rules.textOf(rules.values(JSON.parse(text)))));
  });
}
