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

/**
 * From now on the page sends the local engine only so many records: an import waits with the others, however fast the
 * machine is, until `releaseRecords`.
 */
export const holdRecordsAfter = (program: Program, count: number) => holdRequests(program, 'SubmitInput', count);
export const releaseRecords = ({ page }: Program) => page.evaluate('releaseRequests()');

/** The same for an import that has sent all records, and would ask whether the engine has joined them. */
export const holdSettling = (program: Program) => holdRequests(program, 'AssemblyStatus', 0);
export const releaseSettling = releaseRecords;

const holdRequests = ({ page }: Program, words: string, after: number): Promise<void> =>
  page.evaluate(
    ({ words, after }) => {
      const { send } = WebSocket.prototype;
      const held: (() => void)[] = [];
      let sent = 0;
      WebSocket.prototype.send = function (data) {
        const isHeld = String(data).includes(words) && ++sent > after;
        if (isHeld) held.push(() => send.call(this, data));
        else send.call(this, data);
      };
      const release = () => {
        WebSocket.prototype.send = send;
        for (const sendNow of held) sendNow();
      };
      Object.assign(window, { releaseRequests: release });
    },
    { words, after },
  );

/** Where agents find the program, from a moment after its window is there. */
export async function endpointOf({ page }: Program): Promise<string> {
  const endpoint = await page.waitForFunction(async () => (await window.vandrel!.mcp.getState()).endpoint);
  return (await endpoint.jsonValue())!;
}
