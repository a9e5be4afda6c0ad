/*
 * Checks how event codes become categories and labels, how references get their names and how
 * details read, using the app's own English texts rather than made-up ones.
 */
import i18next from 'i18next';
import { expect, it } from 'vitest';
import texts from '../../../../shared/i18n/en.json' with { type: 'json' };
import { actionCategory, actionLabel, buildEventRows, detailText } from './event-rows.ts';

/**
 * A separate instance keeps the shared i18next untouched; without escaping, values come out as
 * they went in.
 */
const t = await i18next.createInstance().init({
  lng: 'en',
  resources: { en: { translation: texts } },
  interpolation: { escapeValue: false },
});

// The last two rows differ: "__" has no words in it and is shown as it stands, while an empty code
// becomes a dash.
it.each([
  ['DOMAIN_ADDED', 'organization', 'Domain added'],
  ['INVITATION_ACCEPTED', 'members', 'Invitation accepted'],
  ['CLIENT_CREATED', 'profiles', 'Client created'],
  ['INSTANCE_PUT__TO_SLEEP', 'profiles', 'Instance put to sleep'],
  ['BILLING_CONTACT_CHANGED', 'other', 'Billing contact changed'],
  ['__', 'other', '__'],
  ['', 'other', '—'],
])('%j is about %s and reads %j', (action, category, label) => {
  expect(actionCategory(action)).toBe(category);
  expect(actionLabel(action, t)).toBe(label);
});

it('names whom an event names, or else the system or the id', () => {
  const event = { id: 'e', time: '', action: '', context: [] };
  const references = [
    { id: 'u-1', name: 'Ida', type: 'USER' },
    { id: 'u-2', name: '', type: 'USER' },
    { id: 'system', name: '', type: '' },
    { id: 'x', name: '', type: 'SYSTEM' },
  ];
  // A name wins over everything; without one, either the id "system" or the type SYSTEM gives
  // "System", and otherwise the id is shown.
  const [row] = buildEventRows([{ ...event, actor: references[0]!, targets: references }], t);
  expect(row?.targets.map(({ label }) => label)).toEqual(['Ida', 'u-2', 'System', 'System']);
});

it('tells what a detail was before, where it was anything', () => {
  const detail = { field: 'name', value: 'Nordhaf AB' };
  expect(detailText({ ...detail, previousValue: 'Nordhaf' }, t)).toBe('name: Nordhaf AB (was Nordhaf)');
  expect(detailText({ ...detail, previousValue: '' }, t)).toBe('name: Nordhaf AB');
});
