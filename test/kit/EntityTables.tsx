/*
 * Shows one set of made-up parties in three tables that differ in who does the work. OwnTable
 * hands all its rows to RichTable and leaves filtering, sorting and paging to it. RemoteTable
 * keeps the query, sort and chips in its own state, computes the matching rows and passes down a
 * growing slice of them. DualTable gives two blocks of rows to one DualRichTable. The three share
 * PARTIES and COLUMNS, which must therefore not be changed in place, and report events through
 * log.
 */
import { Download, Trash2, TriangleAlert } from 'lucide-react';
import { useMemo, useState } from 'react';
import { peopleRows } from '../../bench/people-rows.ts';
import { CompareSlot } from '../../src/renderer/components/CompareSlot.tsx';
import { DualRichTable } from '../../src/renderer/components/dual-rich-table/DualRichTable.tsx';
import { PageLayout } from '../../src/renderer/components/page/PageLayout.tsx';
import type { RichTableColumn, RowTone } from '../../src/renderer/components/rich-table/column.ts';
import type { TableSorting } from '../../src/renderer/components/rich-table/props.ts';
import { RichTable } from '../../src/renderer/components/rich-table/RichTable.tsx';
import { type FilterChip, rowMatchesChips } from '../../src/shared/column-profile.ts';

/**
 * The row type of all three tables; id serves as the row key, so it has to be unique within a
 * table.
 */
interface Party {
  id: string;
  name: string;
  city: string;
  size: number;
  seen: string;
  tone: RowTone;
}

const TONES: RowTone[] = ['danger', 'warning', 'success'];
/**
 * Sizes fall from 45 to 1 while the tones repeat in threes: the first row has size 45 and danger,
 * the fifth has size 41 and warning. The slices taken below thus have known sizes.
 */
const PARTIES: Party[] = peopleRows(45).map(({ customer, firstName, lastName, city, recordedAt }, i) => ({
  id: customer!,
  name: `${firstName} ${lastName}`,
  city: city!,
  size: 45 - i,
  seen: recordedAt!,
  tone: TONES[i % 3]!,
}));

/**
 * RemoteTable also uses these getters for its own filter and sort, so each returns a string, even
 * for the size. An id here is what a sort or a quick filter refers to.
 */
const COLUMNS: RichTableColumn<Party>[] = [
  {
    id: 'entity',
    label: 'Entity',
    kind: 'string',
    display: 'identity',
    width: 280,
    getValue: ({ name }) => name,
    // Rows with the tone danger get the Weak badge, the same rows that the quick filter Weak
    // selects through the tone column.
    identity: ({ name, id, tone }) => ({
      name,
      secondary: id,
      lead: { kind: 'rail', tone },
      badges: tone === 'danger' ? [{ label: 'Weak', variant: 'warning', icon: TriangleAlert, iconOnly: true }] : [],
    }),
  },
  { id: 'size', label: 'Entity Size', kind: 'int', display: 'number', width: 120, getValue: ({ size }) => `${size}` },
  { id: 'city', label: 'City', kind: 'string', getValue: ({ city }) => city },
  { id: 'seen', label: 'Last Seen', kind: 'date', display: 'date', getValue: ({ seen }) => seen },
  { id: 'tone', label: 'Risk', kind: 'enum', sortable: false, getValue: ({ tone }) => tone },
];

const SEARCH = { placeholder: 'Filter entities…', title: 'Name, city or a filter such as size>10' };

export function TablesPage({ log }: { log: (event: string) => void }) {
  return (
    <PageLayout header={{ overline: 'Kit', title: 'Tables', description: 'One table, used in many ways.' }}>
      <OwnTable log={log} />
      <RemoteTable log={log} />
      <DualTable log={log} />
    </PageLayout>
  );
}

/** Filters, sorts and pages its rows itself. */
function OwnTable({ log }: { log: (event: string) => void }) {
  // Holds the first 20 parties, sizes 45 to 26. Keep Two and Remove replace this array with a new
  // one, so PARTIES keeps all its rows for the other tables.
  const [rows, setRows] = useState(PARTIES.slice(0, 20));
  return (
    <RichTable
      tableType="datasets-matched-entities"
      rows={rows}
      rowKey={({ id }) => id}
      columns={COLUMNS}
      header={{
        title: 'Matched Entities',
        description: `${rows.length} entities`,
        action: { kind: 'default', buttons: [{ label: 'Keep Two', onClick: () => setRows(rows.slice(0, 2)) }] },
      }}
      search={SEARCH}
      quickFilters={[{ id: 'weak', label: 'Weak', icon: TriangleAlert, field: 'tone', value: 'danger' }]}
      defaultSort={{ column: 'size', dir: 'desc' }}
      pageSize={8}
      rowClick={{ label: 'Open this entity', onClick: ({ name }) => log(`open ${name}`) }}
      compare={{
        hint: 'Put two entities side by side',
        rowLabel: ({ name }) => name,
        onCompare: (a, b) => log(`compare ${a.name} with ${b.name}`),
      }}
      actions={{
        items: [
          { id: 'save', label: 'Save', icon: Download, onClick: ({ name }) => log(`save ${name}`) },
          {
            id: 'remove',
            label: 'Remove',
            icon: Trash2,
            destructive: true,
            // Returning a text disables the item and gives the reason; undefined leaves it
            // enabled. Size 41 is refused and size 40 is not, which blocks the first five parties.
            disabled: ({ size }) => (size > 40 ? 'Too large to be removed.' : undefined),
            onClick: ({ id }) => setRows(rows.filter((row) => row.id !== id)),
          },
        ],
      }}
      footer={{ hints: ['click a row to explore its entity'] }}
      csvExport={{ fileName: () => 'entities.csv' }}
      onFilterChange={({ rows: left, active }) => active && log(`left ${left.length}`)}
    />
  );
}

const PAGE = 15;

/** Its owner filters and sorts, as a server would, and hands over a page at a time. */
function RemoteTable({ log }: { log: (event: string) => void }) {
  // The text is what the input shows, the term is what the rows are filtered by. They are kept
  // apart because the table reports them as two values.
  const [text, setText] = useState('');
  const [term, setTerm] = useState('');
  const [sort, setSort] = useState<TableSorting>({ column: 'entity', dir: 'asc' });
  const [chips, setChips] = useState<readonly FilterChip[]>([]);
  const [loaded, setLoaded] = useState(PAGE);
  const [isLoading, setIsLoading] = useState(false);
  // Applies the term, then the chips, then the sort, over all parties and not just the loaded
  // ones, so a match beyond the first page is found too. The sort works in place, but on the array
  // that filter has just made, so PARTIES keeps its order.
  const found = useMemo(() => {
    const cells = (row: Party) => Object.fromEntries(COLUMNS.map(({ id, getValue }) => [id, getValue(row)]));
    // The sort must name a column id from COLUMNS; with another one, find returns undefined and
    // reading getValue throws.
    const getValue = COLUMNS.find(({ id }) => id === sort.column)!.getValue;
    // Multiplying by -1 reverses the comparison for a descending sort. The numeric option below
    // compares digits as numbers, so '9' comes before '10' although both are strings.
    const sign = sort.dir === 'asc' ? 1 : -1;
    return PARTIES.filter((row) => row.name.toLowerCase().includes(term.toLowerCase()))
      .filter((row) => rowMatchesChips(cells(row), chips))
      .sort((a, b) => sign * getValue(a).localeCompare(getValue(b), 'en', { numeric: true }));
  }, [term, chips, sort]);
  // The hook in the rows prop is allowed because this return is reached on each render. It keeps
  // the same array until found or loaded changes.
  return (
    <RichTable
      tableType="external-datasets-entities"
      rows={useMemo(() => found.slice(0, loaded), [found, loaded])}
      rowKey={({ id }) => id}
      columns={COLUMNS}
      header={{ title: 'Entities of the Instance' }}
      search={SEARCH}
      remote={{
        query: text,
        onQueryChange: (next, nextTerm) => {
          setText(next);
          setTerm(nextTerm);
        },
        sort,
        onSortChange: (column, dir) => {
          log(`sort ${column} ${dir}`);
          setSort({ column, dir });
        },
        chips,
        onChipsChange: setChips,
      }}
      scroll="box"
      boxHeight="small"
      loadMore={{
        hasMore: found.length > loaded,
        loading: isLoading,
        label: 'Load more entities',
        // Imitates a slow server: loading is true for 100 ms, then 15 more rows are let through.
        // With no filter, 45 parties need two loads, 15 to 30 to 45, after which hasMore is false.
        onLoadMore: () => {
          setIsLoading(true);
          setTimeout(() => {
            setIsLoading(false);
            setLoaded(loaded + PAGE);
          }, 100);
        },
      }}
    />
  );
}

/** Two entities side by side: their rows share the columns, the filter and the sort. */
function DualTable({ log }: { log: (event: string) => void }) {
  return (
    <DualRichTable
      tableType="compare-records"
      blocks={BLOCKS}
      rowKey={({ id }) => id}
      columns={COLUMNS}
      header={{ title: 'Records', description: 'Of both entities' }}
      search={{ ...SEARCH, placeholder: 'Filter both…' }}
      miniDiagrams
      pageSize={8}
      defaultSort={{ column: 'size', dir: 'asc' }}
      emptyText="This entity has no records."
      csvExport={{ fileName: () => 'both.csv', blockHeader: 'Side' }}
      onFilterChange={({ rows, active }) => active && log(`left ${rows[0].length} and ${rows[1].length}`)}
    />
  );
}

/**
 * Declared below DualTable, which works because the component reads it when it renders, after the
 * module has run. The blocks share no party: A has sizes 45 to 26, B has 25 to 21, so B fits on
 * one page of 8. The const assertion keeps a tuple of exactly two blocks.
 */
const BLOCKS = [
  { key: 'A', title: 'Clara Müllinger', lead: <CompareSlot side="A" size="small" />, rows: PARTIES.slice(0, 20) },
  { key: 'B', title: 'Ben Waldner', lead: <CompareSlot side="B" size="small" />, rows: PARTIES.slice(20, 25) },
] as const;
