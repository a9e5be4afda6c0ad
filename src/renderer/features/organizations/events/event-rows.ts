import type { TFunction } from 'i18next';
import type { OrganizationEventPage } from '../../../../shared/saas-organization.ts';

type AccountEvent = OrganizationEventPage['events'][number];

export type EventCategory = 'organization' | 'members' | 'profiles' | 'other';
export type EventDetail = AccountEvent['context'][number];

/** Whom or what an event names: it may be gone by now. */
export interface EventReference {
  id: string;
  label: string;
  type: string;
}

export interface EventRow {
  id: string;
  time: string;
  /** As the service calls it. */
  action: string;
  category: EventCategory;
  actor: EventReference;
  targets: EventReference[];
  details: EventDetail[];
}

export function buildEventRows(events: readonly AccountEvent[], t: TFunction): EventRow[] {
  return events.map(({ id, time, action, actor, targets, context }) => ({
    id,
    time,
    action,
    category: actionCategory(action),
    actor: labelled(actor, t),
    targets: targets.map((target) => labelled(target, t)),
    details: context,
  }));
}

function labelled({ id, name, type }: AccountEvent['actor'], t: TFunction): EventReference {
  const isSystem = type === 'SYSTEM' || id === 'system';
  return { id, type, label: name || (isSystem ? t('organizations.events.system') : id) };
}

/** By what the code begins with, so that actions of later services mostly find their place too. */
export function actionCategory(action: string): EventCategory {
  if (/^(ORGANIZATION|DOMAIN)_/.test(action)) return 'organization';
  if (/^(MEMBER|INVITATION)_/.test(action)) return 'members';
  if (/^(INSTANCE|CLIENT|INTEGRATION)_/.test(action)) return 'profiles';
  return 'other';
}

export function actionLabel(action: string, t: TFunction): string {
  return t(`organizations.events.actions.${action}`, { defaultValue: humanizeAction(action) });
}

/** Makes words of the code of an action that this version has no text for. */
export function humanizeAction(action: string): string {
  if (action === '') return '—';
  const words = action.toLowerCase().split('_').filter(Boolean).join(' ');
  return words === '' ? action : words.charAt(0).toUpperCase() + words.slice(1);
}

/** What a detail was before; empty when it had no value. */
export function previousText({ previousValue }: EventDetail, t: TFunction): string {
  return previousValue ? `(${t('organizations.events.previousValue', { value: previousValue })})` : '';
}

export function detailText(detail: EventDetail, t: TFunction): string {
  return `${detail.field}: ${detail.value} ${previousText(detail, t)}`.trimEnd();
}
