/*
 * Shows two tables made by the same component: 40 generated people as scored entities, and a few
 * fixed identities that differ in marks, badges and length. Rows and basic columns are built once
 * at module level and stay the same objects on each render. Only the columns that can be added are
 * made within the page, since they need the schema and the labels that hooks supply. A button
 * outside the first table asks for a set of its columns through `columnsController`, which finds
 * it by its table type.
 */
import { Check, LoaderCircle } from 'lucide-react';
import { peopleRows } from '../../bench/people-rows.ts';
import { PageLayout } from '../../src/renderer/components/page/PageLayout.tsx';
import type { RichTableColumn, RowIdentity } from '../../src/renderer/components/rich-table/column.ts';
import { useGoldenColumns } from '../../src/renderer/components/rich-table/golden-columns.ts';
import { RichTable } from '../../src/renderer/components/rich-table/RichTable.tsx';
import { Button } from '../../src/renderer/components/ui/Button.tsx';
import { useConnectionSchemaConfig } from '../../src/renderer/connection/active-connection.ts';
import { columnsController } from '../../src/renderer/lib/steering/table-controllers.ts';
import { useUsecaseText } from '../../src/renderer/lib/usecase-text.ts';
import type { GoldenRecord } from '../../src/shared/golden-record.ts';

/**
 * `golden` is kept whole beside the two values that the basic columns read; its fields show up
 * only through added columns.
 */
interface Found {
  id: string;
  score: number;
  golden: GoldenRecord;
}

/**
 * Turns flat rows into entities: `customer` becomes the id, street and city are folded into one
 * address, and the rest goes into the golden record unchanged. Scores fall by 0.01 a row, from 1
 * for the first to 0.61 for the fortieth. The id is also the row key, so each row must have a
 * customer, and a different one.
 */
const found: Found[] = peopleRows(40).map(({ customer, street, city, ...golden }, i) => ({
  id: customer!,
  score: 1 - i / 100,
  golden: { ...golden, address: { street, city } },
}));

/**
 * `getValue` returns text even for numbers, hence the conversion of the score; `kind` still says
 * that it is a number.
 */
const columns: RichTableColumn<Found>[] = [
  { id: 'entity', label: 'Entity', kind: 'string', display: 'mono', getValue: ({ id }) => id },
  { id: 'score', label: 'Score', kind: 'float', display: 'number', getValue: ({ score }) => String(score) },
];
const goldenOf = ({ golden }: Found) => golden;
const search = { placeholder: 'Filter entities…', title: 'Filter entities' };

/** A table of entities, to which the fields of their golden records can be added. */
export function ColumnsPage() {
  const schema = useConnectionSchemaConfig();
  const { fieldLabel } = useUsecaseText('person');
  // `goldenOf` tells the hook how to get from a row to its record. The button below requests
  // `golden.phone`, which is not among the basic columns and so has to come from here.
  const addableColumns = useGoldenColumns({ schema, fieldLabel, goldenOf, sortable: true });
  return (
    <PageLayout header={{ overline: 'Kit', title: 'Added Columns' }}>
      <div className="gallery-row">
        <Button
          size="sm"
          variant="outline"
          onClick={() => columnsController.request('search-results', ['entity', 'golden.phone'])}
        >
          Show entities and phones
        </Button>
      </div>
      <RichTable
        tableType="search-results"
        rows={found}
        rowKey={({ id }) => id}
        columns={columns}
        addableColumns={addableColumns}
        search={search}
        miniDiagrams
        scroll="box"
      />
      <RichTable
        tableType="profiles"
        layoutScope="app"
        rows={identities}
        rowKey={({ name }) => name}
        columns={identityColumns}
        search={search}
        footer={false}
      />
    </PageLayout>
  );
}

/** What may tell a row from the others. */
const identities: RowIdentity[] = [
  {
    name: 'Customer Master',
    secondary: '5f0d2c1e-7b4a-4c1d-9e35-0a6b1c8d2f47',
    lead: { kind: 'dot', tone: 'success', pulse: true, title: 'Ready' },
    badges: [{ label: 'Active', variant: 'success', icon: Check }, { label: 'Local' }],
  },
  {
    name: 'Loyalty Sandbox',
    note: 'Starting the engine…',
    lead: { kind: 'dot', tone: 'warning', pulse: true },
    badges: [{ label: 'Starting', icon: LoaderCircle, iconOnly: true, spin: true }],
  },
  { name: 'Claims Desk', secondary: 'claims.example', lead: { kind: 'dot', tone: 'neutral' } },
  { name: 'Ida Hallgren', secondary: 'ida@nordhaf.example', lead: { kind: 'avatar', fallback: 'IH' } },
  {
    name: 'A name that is far too long to fit into the width of its column',
    badges: [{ label: 'New', variant: 'info' }],
  },
];
/**
 * `letters` makes large numbers out of short names: 'Claims Desk' has 11 characters and gives
 * `11000`. Day and time are the same in each row.
 */
const identityColumns: RichTableColumn<RowIdentity>[] = [
  {
    id: 'name',
    label: 'Name',
    kind: 'string',
    display: 'identity',
    width: 420,
    getValue: ({ name }) => name,
    // Rows are identities already, so each is passed on as it is; `getValue` above yields just its
    // name as plain text.
    identity: (row) => row,
  },
  { id: 'id', label: 'Id', kind: 'id', display: 'mono', getValue: ({ secondary }) => secondary ?? '' },
  { id: 'letters', label: 'Letters', kind: 'int', display: 'number', getValue: ({ name }) => `${name.length}000` },
  { id: 'day', label: 'Day', kind: 'date', display: 'date', getValue: () => '1984-11-07' },
  { id: 'time', label: 'Time', kind: 'date', display: 'datetime', getValue: () => '2024-05-01T12:30:00Z' },
];
