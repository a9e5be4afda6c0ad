/*
 * Fills one record table with 32 to 100,000 made-up records to see how it copes with them. A
 * button makes the records, waits, sets a performance mark and then hands them to RichTable in one
 * go. Another button counts the rows that are in the document while tables are shown whole.
 * Columns and search settings are built once for the module, so they keep their identity when the
 * page renders.
 */
import { useState } from 'react';
import { peopleRows } from '../../bench/people-rows.ts';
import { PageLayout } from '../../src/renderer/components/page/PageLayout.tsx';

import { RichTable } from '../../src/renderer/components/rich-table/RichTable.tsx';
import { buildAugColumns } from '../../src/renderer/components/rich-table/record-table-columns.ts';
import { showWholeTables } from '../../src/renderer/components/rich-table/table-window.ts';
import { Button } from '../../src/renderer/components/ui/Button.tsx';
import type { Record } from '../../src/shared/record-fields.ts';
import { BASE_FIELD_ALIASES } from '../../src/shared/record-filter-names.ts';
import { getUseCaseConfig } from '../../src/shared/use-cases.ts';

const person = getUseCaseConfig('person')!;
const recordColumns = buildAugColumns<Record>(person, [], undefined, { includeNormalized: true });

/**
 * The index at the end keeps ids unique even if a customer comes up twice. Both source lists are
 * read at i % 3, so the prefix of an id agrees with its source: row 4 gets 'loyalty' and
 * 'Loyalty'. Keep the lists in the same order.
 */
function personRecords(count: number): Record[] {
  return peopleRows(count).map((row, i) => {
    const address = { street: row.street, city: row.city, postalCode: row.postalCode, country: row.country };
    const { firstName, lastName, dateOfBirth, email, phone } = row;
    // An empty email becomes null, so the table treats it as a missing value.
    const fields = { firstName, lastName, dateOfBirth, email: email || null, phone, address };
    return {
      id: `${['crm', 'loyalty', 'webshop'][i % 3]}:${row.customer}-${i}`,
      source: ['CRM Nord', 'Loyalty', 'Webshop'][i % 3]!,
      sourceID: row.customer,
      recordedAt: row.recordedAt,
      ...fields,
      normalized: { ...fields, firstName: firstName?.toLowerCase(), lastName: lastName?.toLowerCase() },
    };
  });
}

const recordSearch = {
  placeholder: 'Filter records…',
  title: 'Type a word, or a field with a value, such as source=Loyalty',
  aliases: BASE_FIELD_ALIASES,
};

/**
 * The count has to happen between the two calls: the first shows whole tables and returns the
 * function that undoes this. Nothing may be awaited in between, or the page could be painted with
 * all its rows.
 */
function rowsInPicture(): number {
  const showRowsInView = showWholeTables();
  const { length } = document.querySelectorAll('.vr-row');
  showRowsInView();
  return length;
}

/** A table of records with all their columns, as many as an installation may hold. */
export function RecordsPage({ log }: { log: (event: string) => void }) {
  const [records, setRecords] = useState<readonly Record[]>([]);
  const [isBoxed, setIsBoxed] = useState(true);
  // Records are made before the wait and the mark, so a measurement from 'records arrive' covers
  // the table's work and not the making of its data.
  const show = async (count: number) => {
    const made = personRecords(count);
    await new Promise((resolve) => setTimeout(resolve, 300)); // clearing up after making them isn't the table's work
    performance.mark('records arrive');
    setRecords(made);
  };
  // The toggle is pressed when the table isn't boxed, so aria-pressed is the reverse of the state.
  return (
    <PageLayout header={{ overline: 'Tables', title: 'Records', description: 'Made up, each time the same.' }}>
      <div className="gallery-row">
        {[32, 1500, 100_000].map((count) => (
          <Button key={count} size="sm" variant="outline" onClick={() => show(count)}>
            {`Show ${count}`}
          </Button>
        ))}
        <Button size="sm" variant="outline" aria-pressed={!isBoxed} onClick={() => setIsBoxed(!isBoxed)}>
          Scroll With the Page
        </Button>
        <Button size="sm" variant="outline" onClick={() => log(`${rowsInPicture()} rows in a picture`)}>
          Count for a Picture
        </Button>
      </div>
      <RichTable
        tableType="exploration-records"
        rows={records}
        rowKey={(record) => record.id}
        columns={recordColumns}
        header={{ title: 'Linked Records', description: `${records.length} records` }}
        search={recordSearch}
        miniDiagrams
        defaultSort={{ column: '_id', dir: 'asc' }}
        rowClick={{ label: 'Open this record', onClick: (record) => log(`open ${record.id}`) }}
        scroll={isBoxed ? 'box' : 'page'}
        boxHeight="fill"
        emptyCells="null"
        emptyText="Choose how many records to show."
        csvExport={{ fileName: () => 'records.csv' }}
      />
    </PageLayout>
  );
}
