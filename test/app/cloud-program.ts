/*
 * Starts the app against a local account service and a cloud instance, signs a person in through
 * the address that the app prints, and connects to `claimsdb`. The handle that comes back also
 * takes all of it down again.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startAccountService } from '../account-service/account-service.ts';
import { choosePerson } from '../account-service/choose-person.ts';
import { startCloudInstance } from '../deployments/cloud-instance.ts';
import { freePort } from '../free-port.ts';
import { Program } from './program.ts';

/** Signs in without a browser, by the person's id. */
export async function signInAs({ page, output }: Program, person: string): Promise<void> {
  // Lines printed before this call don't count, so the address of an earlier sign-in is not taken
  // for this one.
  const from = output.length;
  let isOver = false;
  const signingIn = page
    .evaluate(() => window.vandrel!.auth.signIn())
    .finally(() => {
      // Ends the wait below also when signing in settles without opening an address; the loop
      // would otherwise run forever.
      isOver = true;
    });
  const OPENED = 'opened outside: ';
  let opened: string | undefined;
  while (!opened && !isOver) {
    await new Promise((resolve) => setTimeout(resolve, 20));
    opened = output.slice(from).find((line) => line.startsWith(OPENED));
  }
  if (opened) await choosePerson(opened.slice(OPENED.length), person);
  const { status, error } = await signingIn;
  if (status !== 'signed-in') throw new Error(`${person} could not sign in: ${JSON.stringify(error)}`);
}

/** A program that is signed in and connected to a cloud instance: "Claims Archive", with some thousand records. */
export async function startCloudProgram({ person = 'u-tomas' } = {}) {
  const dataDir = mkdtempSync(join(tmpdir(), 'cloud-instance-'));
  const service = await startAccountService({ redirectPorts: [await freePort()] });
  const instance = await startCloudInstance(service, { dataDir });
  // Nobody is there to open a keyring.
  const program = await Program.start({ env: { ...service.env, DBUS_SESSION_BUS_ADDRESS: 'unix:path=/nowhere' } });
  await signInAs(program, person);
  await program.page.evaluate(() => window.vandrel!.external.connect('claimsdb'));
  return {
    program,
    service,
    instance,
    async close(): Promise<void> {
      // The program goes first, while the services it talks to still run. The directory goes last,
      // once the instance that was given it has closed.
      await program.remove();
      service.close();
      await instance.close();
      rmSync(dataDir, { recursive: true, force: true });
    },
  };
}
