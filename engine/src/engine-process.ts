/*
 * Takes the engine's process from its command line to its exit. The steps of the start go through
 * `attempt` one after another, and the first that fails ends the process by `fail`: with code 2
 * for the command line and the rules, with 1 for the store and the server. Signals and the loss of
 * the parent share `end`, which exits at once until the server listens and closes everything in
 * order from then on.
 */
import { writeSync } from 'node:fs';
import { EngineError } from './engine.ts';
import { ConfigurationError } from './matching/configuration.ts';
import { readRuleFiles, ruleBookOf } from './matching/read-rule-book.ts';
import { readingThread } from './reading-thread.ts';
import { openEngine } from './resolution/open-engine.ts';
import { StoreError } from './resolution/store.ts';
import { readCommandLine } from './server/command-line.ts';
import { withoutValues } from './server/log.ts';
import { watchParent } from './server/parent-watch.ts';
import type { Server } from './server/server.ts';

/** Callers kill an engine that has not ended 5 s after its signal, and expect it to take one. */
const MAX_END_MS = 900;

/** From the command line to the last commit. */
export async function runEngine(server: Server, program: URL): Promise<void> {
  // Nobody may be reading any more: records matter more than last words.
  for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {});
  process.on('uncaughtException', (error) => fail(error, 1));

  let end: () => void = () => process.exit(0);
  // Calls `end` through a function, so that the handler finds the one assigned last.
  for (const signal of ['SIGTERM', 'SIGINT'] as const) process.on(signal, () => end());
  watchParent(() => end());

  const commandLine = await attempt(() => readCommandLine(process.argv.slice(2), process.env), {
    exitCode: 2,
    hint: '\nusage: vandrel-person PORT CONFIG DATA OTHERS',
  });
  const { configFile, referenceLists } = commandLine;
  const rules = await attempt(() => readRuleFiles(configFile, referenceLists), { exitCode: 2 });
  const ruleBook = await attempt(() => ruleBookOf(rules), { exitCode: 2 });
  // Whatever can fail fails before the first answer; the records are loaded after it.
  const reading = readingThread(program, rules);
  const options = { ...commandLine, ruleBook, isCalled: () => server.isCalling, reading: reading.port };
  const engine = await attempt(() => openEngine({ ...options, onFailure: (error) => fail(error, 1) }), { exitCode: 1 });
  await attempt(() => server.listen(engine, { ...commandLine, useCase: ruleBook.useCase }), { exitCode: 1 });
  reading.start();

  end = async () => {
    // A second signal must not close everything again.
    end = () => {};
    // Ends the process even if closing hangs; `unref` keeps the timer itself from holding it open.
    setTimeout(() => process.exit(0), MAX_END_MS).unref();
    // Awaited only after the engine has closed, so that slow callers don't delay the last commit.
    const answered = server.close();
    await engine.close();
    await answered;
    process.exit(0);
  };
}

async function attempt<Result>(
  step: () => Result | Promise<Result>,
  { exitCode, hint = '' }: { exitCode: number; hint?: string },
): Promise<Result> {
  try {
    // Without `await` a rejected promise would leave this `try` uncaught.
    return await step();
  } catch (error) {
    return fail(error, exitCode, hint);
  }
}

function fail(error: unknown, exitCode: number, hint = ''): never {
  const isForPeople = [EngineError, ConfigurationError, StoreError].some((type) => error instanceof type);
  try {
    // Written synchronously, since `process.exit` doesn't wait for pending output. If stderr is
    // gone, the exit code still has to be delivered.
    writeSync(2, `${isForPeople ? (error as Error).message : withoutValues(error)}${hint}\n`);
  } catch {}
  process.exit(exitCode);
}
