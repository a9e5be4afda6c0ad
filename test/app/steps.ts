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
export async function chooseImportFile({ page }: Program, file: string): Promise<void> {
  await page.keyboard.press('5');
  await page.getByRole('button', { name: 'Choose File' }).click();
  await page.getByRole('listbox').press('/');
  await page.keyboard.type(file.slice(1));
  await page.keyboard.press('Enter');
  await page.getByText('Field Mapping for').waitFor();
}
