// @vitest-environment jsdom
import { act, renderHook, waitFor } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import type { AuthState } from '../../../../shared/auth-state.ts';
import { getUseCaseConfig } from '../../../../shared/use-cases.ts';
import { AuthProvider } from '../../../account/AuthProvider.tsx';
import { startTranslations } from '../../../lib/i18n.ts';
import { LocaleProvider } from '../../../providers/LocaleProvider.tsx';
import { NO_REVIEW, ReviewedLinksContext } from '../../../review/decisions/context.ts';
import { ReviewSplitProvider } from '../../../review/split.tsx';
import { useDiagramAttributes } from './use-diagram-attributes.ts';

// The translations have to be loaded before the test compares labels such as "Coherence".
await startTranslations('en');
afterEach(() => vi.unstubAllGlobals());

const account = (role?: string): AuthState => ({
  account: { name: 'Ida', email: 'ida@example.org', ...(role && { role }) },
  status: 'signed-in',
  available: true,
});

// The phone number tells the records apart best, the city the two parts.
const record = (id: string, phone: string, city: string) => ({ id, source: 'crm', phone, address: { city } });
/**
 * With a, b and d in one part and c in the other, each city keeps to one part and the larger part
 * agrees on Ulm, so the city scores 1. Phone 1 occurs in both parts, which brings the purity of
 * the phone down to the 0.75 expected by chance, and its score to 0.
 */
const entity = {
  id: 'e1',
  records: [record('a', '1', 'Ulm'), record('b', '2', 'Ulm'), record('c', '1', 'Kiel'), record('d', '2', 'Ulm')],
  edges: [],
};

it('colours a review by what tells its parts apart, and for administrators by who agrees with whom', async () => {
  // Keeps the listener that the provider registers, so that the test can send it another account
  // later.
  let push = (_state: AuthState) => {};
  const onChanged = (follow: typeof push) => {
    push = follow;
    return () => {};
  };
  vi.stubGlobal('vandrel', { auth: { getState: async () => account('ADMIN'), onChanged } });
  const review = { ...NO_REVIEW, reviewing: true };
  const wrapper = ({ children }: { children: ReactNode }) => (
    <LocaleProvider start={{ preference: 'en', resolved: 'en' }}>
      <AuthProvider>
        <ReviewedLinksContext value={review}>
          <ReviewSplitProvider value={{ parts: [['a', 'b', 'd'], ['c']] }}>{children}</ReviewSplitProvider>
        </ReviewedLinksContext>
      </AuthProvider>
    </LocaleProvider>
  );
  const config = getUseCaseConfig('person');
  const { result } = renderHook(
    () => useDiagramAttributes({ entity, config, mode: 'detailed', steeredAs: undefined }),
    { wrapper },
  );
  const chosen = () => [result.current.grouping.value, result.current.coloring.value];
  // Nobody has picked a field yet, so both values are the automatic one.
  expect(chosen()).toEqual(['address.city', 'address.city']);

  const offered = () => result.current.coloring.options.at(-1)!;
  // The account arrives asynchronously, and the coherence option is offered only once it is known
  // to be an administrator's. It is added after the fields, so it is the last one.
  await waitFor(() => expect(offered().label).toBe('Coherence'));
  act(() => result.current.coloring.onChange(offered().id));
  expect(chosen()).toEqual(['address.city', '__coherence']);
  // Without the role the option goes away, and the hook drops the colour that was picked. The
  // colour returns to the automatic field, while the grouping was not picked and stays as it was.
  act(() => push(account()));
  expect(chosen()).toEqual(['address.city', 'address.city']);
  expect(offered().label).not.toBe('Coherence');
});
