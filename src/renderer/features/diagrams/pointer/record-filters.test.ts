// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { TableIndex } from '../../../../shared/column-profile.ts';
import type { Record } from '../../../../shared/record-fields.ts';
import { BASE_FIELD_ALIASES } from '../../../../shared/record-filter-names.ts';
import { getUseCaseConfig } from '../../../../shared/use-cases.ts';
import { withFilterChange } from '../../../components/rich-table/filter-changes.ts';
import type { FilterChange } from '../../../components/rich-table/props.ts';
import { buildAugColumns } from '../../../components/rich-table/record-table-columns.ts';
import { searchNames } from '../../../components/rich-table/search-setup.ts';
import { groupRecords } from '../../../lib/entity-graph.ts';
import { toggleGroupFilter } from './record-filters.ts';

const config = getUseCaseConfig('person');
/**
 * r1 and r2 were delivered differently but share a normalized phone number. r3 and r4 have a text
 * that normalizing gave no value for, once as null and once with no `normalized` at all. r5 has no
 * phone.
 */
const records: Record[] = [
  { id: 'r1', source: 'crm', phone: '0431 5550142', normalized: { phone: '+494315550142' } },
  { id: 'r2', source: 'CRM', phone: '+49 431 5550142', normalized: { phone: '+494315550142' } },
  { id: 'r3', source: 'shop', phone: 'n/a', normalized: { phone: null } },
  { id: 'r4', source: 'shop', phone: 'N/A' },
  { id: 'r5', source: 'shop' },
];

it.each(['phone', 'source'])('a click on a group finds its records: %s', (fieldId) => {
  const columns = buildAugColumns<Record>(config, [], undefined, { includeNormalized: true });
  const names = { columns, ...searchNames(columns, { aliases: BASE_FIELD_ALIASES }) };
  const index = new TableIndex(records);
  let asked: FilterChange | undefined;
  // dispatchEvent calls its listeners before it returns, so `asked` is set as soon as
  // toggleGroupFilter is done.
  document.addEventListener('linkedrecords:add-filter', ({ detail }: CustomEventInit) => (asked = detail));
  for (const { id, records: grouped } of groupRecords(records, fieldId, config).filter((group) => group.id !== '—')) {
    // Filters by the normalized column if one of the records has this id as its normalized value,
    // else by the field as delivered.
    toggleGroupFilter({ id: 'e', records }, config, fieldId, [id]);
    // Starts from no chips for each group, so that the filter of one doesn't narrow the next.
    const passes = index.passing({
      chips: withFilterChange([], asked!, names),
      term: '',
      fields: columns,
      searched: [],
    });
    // `passes` has a 1 at the position of each record that gets through. The records must be
    // exactly those of the group, in the same order.
    expect(records.filter((_, at) => passes?.[at] === 1)).toEqual(grouped);
  }
});
