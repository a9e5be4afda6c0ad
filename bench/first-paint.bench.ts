import { once } from 'node:events';
import { rmSync } from 'node:fs';
import type { Benchmark } from '../scripts/bench.ts';
import { build } from '../scripts/build.ts';
import { mainFile, newUserData, Program } from '../test/app/program.ts';

const FIRST_LINE = 'first line: ';
const fromFirstLine = [
  process.execPath,
  '--import',
  `data:text/javascript,console.log('${FIRST_LINE}' + Date.now())`,
  mainFile,
];

/** Starts the program and answers when a click on the sidebar's second entry has changed the page. */
async function usableAt(userData: string, command: string[]): Promise<{ usable: number; output: string[] }> {
  const { page, process, output } = await Program.start({ userData, command });
  // In the page itself: a click from outside comes some hundred milliseconds after it could.
  const usable = await page.evaluate(async () => {
    const nextFrame = () => new Promise(requestAnimationFrame);
    let entry: HTMLElement | undefined;
    while (!entry) {
      await nextFrame();
      entry = document.querySelectorAll<HTMLElement>('nav .vr-sidebar-entry')[1];
    }
    entry.click();
    while (!document.querySelector('main .vr-page-header')) await nextFrame(); // the home page has none
    return Date.now();
  });
  const ended = once(process, 'exit');
  await page.close(); // as people end it: a signal to npm would not reach the program
  await ended;
  return { usable, output };
}

/** As people have it every morning: the window's browser knows the program, and a profile's engine starts along. */
async function everydayStart(userData: string): Promise<void> {
  const program = await Program.start({ userData });
  await program.page.evaluate(async () => {
    const { id } = await window.vandrel!.profiles.upsert({ name: 'Customers', useCaseId: 'person' });
    await window.vandrel!.runtime.activate(id);
  });
  await program.quit();
}

export async function* benchmarks(): AsyncGenerator<Benchmark> {
  await build('e2e');
  const userData = newUserData();
  await everydayStart(userData);
  try {
    yield {
      name: 'usable after the main process’s first line',
      limitMs: 1500,
      async measureMs() {
        const { usable, output } = await usableAt(userData, fromFirstLine);
        const firstLine = output.find((line) => line.startsWith(FIRST_LINE))!;
        return usable - Number(firstLine.slice(FIRST_LINE.length));
      },
    };
    yield {
      name: 'usable after npm start',
      limitMs: 2000,
      async measureMs() {
        const start = Date.now();
        return (await usableAt(userData, ['npm', 'start', 'e2e'])).usable - start;
      },
    };
  } finally {
    rmSync(userData, { recursive: true, force: true });
  }
}
