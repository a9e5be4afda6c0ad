// @vitest-environment jsdom
import { renderHook } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import type { EntityStreamPayload } from '../../shared/entity-events.ts';
import { EntityEventBusProvider, isStale, useEntityEvents } from './EntityEventBus.tsx';

it('reaches the other views when one fails', () => {
  // Replaced by the provider's listener once its effect has subscribed.
  let push: (payload: EntityStreamPayload) => void = () => {};
  const onEvent = (listener: typeof push) => {
    push = listener;
    return () => {};
  };
  vi.stubGlobal('vandrel', { entityStream: { onEvent } });
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const follow = vi.fn();
  const views = () => {
    // Subscribes before `follow`, and the bus calls its listeners in the order they were added:
    // `follow` is reached only if the loop goes on after this error.
    useEntityEvents(() => {
      throw new Error('broken view');
    });
    useEntityEvents(follow);
  };
  renderHook(views, { wrapper: EntityEventBusProvider });
  // The payload has no `connected`, so no React state changes and `act` isn't needed.
  push({ stale: true });
  expect(follow).toHaveBeenCalledOnce();
  expect(isStale(follow.mock.calls[0]![0])).toBe(true);
  expect(log).toHaveBeenCalledOnce();
});
