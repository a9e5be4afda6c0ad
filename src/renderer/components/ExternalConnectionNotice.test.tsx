/*
 * Renders the notice to static markup under a provider that is given the state to start from, and
 * compares the bare texts with the expected ones. Effects don't run in such a render, so a case
 * sees only the first output.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, it } from 'vitest';
import type { ExternalState } from '../../shared/external-state.ts';
import { ExternalConnectionProvider } from '../connection/ExternalConnectionProvider.tsx';
import { startTranslations } from '../lib/i18n.ts';
import { ExternalConnectionNotice } from './ExternalConnectionNotice.tsx';

// Awaited before the first render, as the expected texts are the English ones.
await startTranslations('en');
const instance = { instanceId: 'north', name: 'North', apiUrl: 'https://north.example', origin: 'saas' } as const;
/**
 * The cast lets a case pass any string as its code, such as one that has no text of its own.
 */
const failed = (code: string): ExternalState =>
  ({ status: 'failed', instance, error: { code, detail: 'timeout after 5 s' } }) as ExternalState;

it.each<[ExternalState, string | undefined, string]>([
  [{ status: 'ready', instance }, 'north', ''],
  [{ status: 'ready', instance }, 'south', 'This tab belongs to another profile. Reconnect it from the Profiles page.'],
  [{ status: 'connecting', instance }, undefined, 'Reading the profile&#x27;s schema…'],
  [failed('unreachable'), undefined, 'Could not reach the profile.|timeout after 5 s|Try Again'],
  [failed('a newer code'), 'north', 'Could not connect to the profile.|timeout after 5 s|Try Again'],
])('tells what keeps a tab of an instance from showing its content: %o for %s', (state, instanceId, expected) => {
  const html = renderToStaticMarkup(
    <ExternalConnectionProvider start={state}>
      <ExternalConnectionNotice {...(instanceId !== undefined && { instanceId })} />
    </ExternalConnectionProvider>,
  );
  // Tags become bars and empty pieces drop out, which leaves message, detail and button as
  // `a|b|c`. Entities stay escaped, hence `&#x27;` above.
  const texts = html.replace(/<[^>]*>/g, '|').split('|');
  expect(texts.filter((text) => text !== '').join('|')).toBe(expected);
});
