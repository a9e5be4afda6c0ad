import { vi } from 'vitest';
import type { Shell } from '../../src/main/shell/shell.ts';
import { testKeyring } from '../test-keyring.ts';
import type { AccountService } from './account-service.ts';
import { choosePerson } from './choose-person.ts';

/** The main process's half of the sign-in, which reads where the service is when it loads, and a browser to answer it. */
export async function signInTo(service: AccountService) {
  Object.assign(process.env, service.env);
  const { provideDesktop } = await import('../../src/main/desktop.ts');
  const { initMainI18n } = await import('../../src/main/i18n.ts');
  const { finishTasks } = await import('../../src/main/quit.ts');
  const session = await import('../../src/main/auth/session.ts');
  await initMainI18n();

  /** Those that were opened in the system's browser. */
  const pages: string[] = [];
  const keyring = testKeyring();
  const focus = vi.fn(async () => {});
  const openExternal = async (address: string) => void pages.push(address);
  provideDesktop({ secrets: keyring, windows: () => [{ focus }], openExternal } as unknown as Shell);

  async function openedPage(): Promise<string> {
    await vi.waitUntil(() => pages.length > 0, 60_000);
    return pages.shift() ?? '';
  }

  /** From the click on "Sign In" to the page that the browser shows at the end. */
  async function signInAs(choice: string) {
    const signingIn = session.signIn();
    const answer = await choosePerson(await openedPage(), choice);
    const state = await signingIn;
    await finishTasks(); // the session file
    return { state, browser: [answer.status, /<h1>(.*)<\/h1>/.exec(await answer.text())?.[1]] };
  }

  return { ...session, pages, keyring, focus, openedPage, signInAs };
}
