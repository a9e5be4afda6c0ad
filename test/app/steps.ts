import type { UseCaseId } from '../../src/shared/use-cases.ts';
import type { Program } from './program.ts';

/** Gives the program a profile whose engine is ready. */
export async function startProfile({ page }: Program, useCaseId: UseCaseId = 'person'): Promise<void> {
  await page.evaluate(async (useCase) => {
    const { profile } = await window.vandrel!.profiles.apply({ name: 'Customers', useCaseId: useCase });
    await window.vandrel!.runtime.activate(profile.id);
  }, useCaseId);
  await page.getByText('http://localhost').waitFor();
}

/** Opens an import and chooses its file, up to the mapping of its columns. */
export async function chooseImportFile(program: Program, file: string): Promise<void> {
  await program.page.keyboard.press('5');
  await chooseFile(program, file);
}

/** Chooses the file that the page asks for, up to what it shows then: the mapping of its columns. */
export async function chooseFile({ page }: Program, file: string, shown = 'Field Mapping for'): Promise<void> {
  await page.getByRole('button', { name: 'Choose File' }).click();
  await page.getByRole('listbox').press('/');
  await page.keyboard.type(file.slice(1));
  await page.keyboard.press('Enter');
  await page.getByRole('tabpanel').getByText(shown).waitFor(); // other tabs may show the same, hidden
}

/** Where agents find the program, from a moment after its window is there. */
export async function endpointOf({ page }: Program): Promise<string> {
  const endpoint = await page.waitForFunction(async () => (await window.vandrel!.mcp.getState()).endpoint);
  return (await endpoint.jsonValue())!;
}
