import { peopleRows } from '../../bench/people-rows.ts';
import { PageLayout } from '../../src/renderer/components/page/PageLayout.tsx';
import type { RichTableColumn } from '../../src/renderer/components/rich-table/column.ts';
import { useGoldenColumns } from '../../src/renderer/components/rich-table/golden-columns.ts';
import { RichTable } from '../../src/renderer/components/rich-table/RichTable.tsx';
import { Button } from '../../src/renderer/components/ui/Button.tsx';
import { useConnectionSchemaConfig } from '../../src/renderer/lib/active-connection.ts';
import { columnsController } from '../../src/renderer/lib/steering/table-controllers.ts';
import { useUsecaseText } from '../../src/renderer/lib/usecase-text.ts';
import type { GoldenRecord } from '../../src/shared/golden-record.ts';

interface Found {
  id: string;
  score: number;
  golden: GoldenRecord;
}

const found: Found[] = peopleRows(40).map(({ customer, street, city, ...golden }, i) => ({
  id: customer!,
  score: 1 - i / 100,
  golden: { ...golden, address: { street, city } },
}));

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
    </PageLayout>
  );
}
