/*
 * Describes how events are shown and searched: the table's columns, two search fields that have no
 * column, and the words that lead to either. A column's getValue gives plain text or a time, while
 * its cell, where there is one, draws the same data with dots, links or pictures. The ids tie the
 * parts together, so an id renamed in a column or field must be renamed among the alias values
 * too.
 */
import type { TFunction } from 'i18next';
import type { RichTableColumn } from '../../../components/rich-table/column.ts';
import type { SearchField } from '../../../components/rich-table/props.ts';
import { CategoryDot, DetailsCell, ReferenceCell, type StillThere, TargetsCell } from './EventCells.tsx';
import { actionLabel, detailText, type EventCategory, type EventRow } from './event-rows.ts';

/**
 * With satisfies, a category without a text fails to compile, while the keys stay literal for t.
 */
export const CATEGORY_LABEL_KEY = {
  organization: 'organizations.events.categoryOrganization',
  members: 'organizations.events.categoryMembers',
  profiles: 'organizations.events.categoryProfiles',
  other: 'organizations.events.categoryOther',
} satisfies Record<EventCategory, string>;

export function buildEventColumns(t: TFunction, stillThere: StillThere): RichTableColumn<EventRow>[] {
  return [
    {
      id: 'time',
      label: t('organizations.events.colTime'),
      kind: 'date',
      width: 184,
      display: 'datetime',
      getValue: ({ time }) => time,
    },
    {
      id: 'action',
      label: t('organizations.events.colAction'),
      kind: 'enum',
      width: 190,
      // The value is the translated label, not the code: DOMAIN_ADDED counts as "Domain added"
      // here, and the raw code can be found through the code field.
      getValue: ({ action }) => actionLabel(action, t),
      cell: ({ action, category }) => (
        <span className="vr-event-action">
          <CategoryDot category={category} label={t(CATEGORY_LABEL_KEY[category])} />
          <span className="vr-cut" title={actionLabel(action, t)}>
            {actionLabel(action, t)}
          </span>
        </span>
      ),
    },
    {
      id: 'actor',
      label: t('organizations.events.colActor'),
      kind: 'string',
      width: 200,
      getValue: ({ actor }) => actor.label,
      cell: ({ actor }) => <ReferenceCell reference={actor} stillThere={stillThere} withPicture />,
    },
    {
      id: 'targets',
      label: t('organizations.events.colTargets'),
      kind: 'string',
      width: 220,
      // Two targets give "Ida, u-2"; an event without targets gives an empty string.
      getValue: ({ targets }) => targets.map(({ label }) => label).join(', '),
      cell: ({ targets }) => <TargetsCell targets={targets} stillThere={stillThere} />,
    },
    {
      id: 'details',
      label: t('organizations.events.colDetails'),
      kind: 'string',
      width: 320,
      // Uses the same wording as detailText, earlier value included, as in "name: Nordhaf AB (was
      // Nordhaf)".
      getValue: ({ details }) => details.map((detail) => detailText(detail, t)).join(' · '),
      cell: ({ details }) => <DetailsCell details={details} />,
    },
  ];
}

/** What an event can be found by without a column of its own. */
export function eventFields(t: TFunction): SearchField<EventRow>[] {
  return [
    { id: 'code', label: t('organizations.events.filterFieldCode'), getValue: ({ action }) => action },
    { id: 'category', label: t('organizations.events.filterFieldCategory'), getValue: ({ category }) => category },
  ];
}

/**
 * Several words may share one id, but "event" and "code" part ways: the first leads to the
 * readable label, the second to the raw code.
 */
export const EVENT_FIELD_ALIASES = {
  time: 'time',
  when: 'time',
  date: 'time',
  action: 'action',
  event: 'action',
  code: 'code',
  actor: 'actor',
  who: 'actor',
  by: 'actor',
  target: 'targets',
  targets: 'targets',
  details: 'details',
  detail: 'details',
  context: 'details',
  category: 'category',
  kind: 'category',
};
