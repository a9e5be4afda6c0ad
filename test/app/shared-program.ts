import { afterAll } from 'vitest';
import { Program } from './program.ts';

/** Gives each test of a file the same program, without what the one before has left in it: starting takes longest. */
export function shareProgram(): () => Promise<Program> {
  let program: Program | undefined;
  afterAll(() => program?.remove());
  return async () => {
    if (program) await startOver(program);
    program ??= await Program.start();
    return program;
  };
}

async function startOver({ page, pageErrors }: Program): Promise<void> {
  await page.evaluate(async () => {
    const { profiles } = window.vandrel!;
    for (const { id } of await profiles.list()) await profiles.remove(id);
    localStorage.clear();
    location.hash = '#/';
  });
  await page.reload();
  pageErrors.length = 0;
}
