/*
 * Fails as soon as the engine's page origin and the app's own differ.
 */
import { expect, it } from 'vitest';
import { PAGE_ORIGIN } from '../engine/src/server/callers.ts';
import { APP_ORIGIN } from '../src/main/shell/page-serving.ts';

it("the engine answers the workbench's own page", () => {
  expect(PAGE_ORIGIN).toBe(APP_ORIGIN);
});
