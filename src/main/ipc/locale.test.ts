/*
 * Checks that a chosen language is stored and used for translations at once.
 */
import { expect, it } from 'vitest';
import { channelOf } from '../../shared/bridge/channel-names.ts';
import { initMainI18n, t } from '../i18n.ts';
import { registerLocaleHandlers } from './locale.ts';
import { HandlerRegistry } from './registry.ts';

it('stores the language, speaks it at once and refuses others', async () => {
  const registry = new HandlerRegistry();
  registerLocaleHandlers(registry);
  await initMainI18n();
  const call = (name: 'locale.get' | 'locale.set', ...args: unknown[]) => registry.answer(channelOf(name), args);

  expect(await call('locale.set', 'en')).toBe('en');
  expect(t('main.fileFilter.dataFiles')).toBe('Data Files');
  // An unknown key gives its default value, with & and < left unescaped.
  expect(t('ui.unknown', { defaultValue: 'A & <b>' })).toBe('A & <b>');
  // A refused language must leave the stored one in place, as the next line checks.
  await expect(call('locale.set', 'fr')).rejects.toThrow();
  expect(await call('locale.get')).toBe('en');
});
