/*
 * Maps the columns of a file held in memory to the fields of the person use case, with a preview
 * of its rows. The query and the chips narrow the file to rows; from these come both the column
 * profiles and the shown slice. The mapping is separate state that starts as the automatic
 * proposal and is changed by hand, by automatic mapping or by a template. Mappings are replaced
 * and never altered in place, so the proposal and saved templates can share objects with the
 * state.
 */
import { useMemo, useState } from 'react';
import { PEOPLE_COLUMNS, peopleRows } from '../../bench/people-rows.ts';
import { MappingTable } from '../../src/renderer/components/mapping-table/MappingTable.tsx';
import type { TemplateItem } from '../../src/renderer/components/mapping-table/TemplatesMenu.tsx';
import { PageLayout } from '../../src/renderer/components/page/PageLayout.tsx';
import { columnMatch } from '../../src/renderer/components/rich-table/column.ts';
import { Button } from '../../src/renderer/components/ui/Button.tsx';
import { useVandrel } from '../../src/renderer/connection/VandrelStoreProvider.tsx';
import { columnsController } from '../../src/renderer/lib/steering/table-controllers.ts';
import { autoMap } from '../../src/shared/auto-map.ts';
import {
  ANY_FIELD,
  buildProfileFromValues,
  type FilterChip,
  inferKind,
  rowMatchesChips,
} from '../../src/shared/column-profile.ts';
import { getUseCaseConfig } from '../../src/shared/use-cases.ts';

const person = getUseCaseConfig('person')!;
/**
 * The Skip option comes first, and its id is the value that the counts below leave out as not
 * mapped.
 */
const fields = [{ id: '', label: '- Skip -' }, ...person.fields.map(({ id, label }) => ({ id, label }))];
const file = peopleRows(3000);
type ColumnMapping = Readonly<Record<string, string>>;
/**
 * Computed once when the module loads. It is both the first mapping and what automatic mapping
 * returns to, dropping any changes made by hand.
 */
const proposal: ColumnMapping = autoMap(PEOPLE_COLUMNS, person);
const PAGE = 200;

/** The step of an import at which the columns of its file are mapped, with the file in memory. */
export function MappingPage({ log }: { log: (event: string) => void }) {
  const { activateProfile, activeProfile } = useVandrel();
  const [mapping, setMapping] = useState<ColumnMapping>(proposal);
  const [query, setQuery] = useState({ text: '', term: '' });
  const [chips, setChips] = useState<FilterChip[]>([]);
  const [loaded, setLoaded] = useState(PAGE);
  const [templates, setTemplates] = useState<{ name: string; columnMapping: ColumnMapping }[]>([]);

  // The typed term becomes one more chip that looks in any field, so text and chips go through the
  // same matcher. It is added for the filter alone and stays out of the chips state, where the
  // table would get it as a chip of its own.
  const rows = useMemo(() => {
    const term: FilterChip = { id: 'q', field: ANY_FIELD, op: '=', values: [query.term], source: 'user' };
    return file.filter((row) => rowMatchesChips(row, [...chips, term]));
  }, [chips, query.term]);
  const profiles = useMemo(
    () =>
      PEOPLE_COLUMNS.map((name) => {
        // The kind is inferred from the whole file, while the values profiled below come from the
        // filtered rows. Otherwise a filter that leaves few rows could change a column's kind, and
        // its way of matching with it.
        const kind = inferKind(file.map((row) => row[name]!));
        const match = columnMatch({ kind });
        const values = rows.map((row) => row[name]!);
        return { name, profile: { kind, match, ...buildProfileFromValues(values, kind, match) } };
      }),
    [rows],
  );
  // Limits the preview only; profiles and the count of remaining rows use all matches. Without a
  // filter, 200 of 3,000 rows are shown and the label offers 2800 more.
  const shown = useMemo(() => rows.slice(0, loaded), [rows, loaded]);
  const mapped = Object.values(mapping).filter((field) => field !== '').length;
  // A template counts as applied when it agrees with the current mapping in all columns. A column
  // missing on either side is treated like a skipped one, so the two compare as equal.
  const items = templates.map(
    ({ name, columnMapping }): TemplateItem => ({
      id: name,
      name,
      fields: Object.values(columnMapping).filter((field) => field !== '').length,
      applied: PEOPLE_COLUMNS.every((column) => (columnMapping[column] ?? '') === (mapping[column] ?? '')),
    }),
  );

  return (
    <PageLayout header={{ overline: 'Batch', title: 'Upload Records', description: `For ${activeProfile?.name}.` }}>
      <div className="gallery-row">
        {['north', 'south'].map((profile) => (
          <Button key={profile} size="sm" variant="outline" onClick={() => activateProfile(profile)}>
            {`Open ${profile}`}
          </Button>
        ))}
        <Button
          size="sm"
          variant="outline"
          onClick={() => columnsController.request('batch-mapping', ['lastName', 'city'])}
        >
          Show two columns
        </Button>
      </div>
      <MappingTable
        tableType="batch-mapping"
        header={{ title: 'Field Mapping for People', description: 'people.csv · 12 columns · 3,000 rows' }}
        columns={profiles.map((column) => ({ ...column, field: mapping[column.name] ?? '' }))}
        fields={fields}
        onMap={(column, field) => {
          log(`map ${column} to ${field || 'nothing'}`);
          // Copies the mapping with one column replaced, which gives React a new object and leaves
          // a template that holds the old one intact.
          setMapping({ ...mapping, [column]: field });
        }}
        onAutoMap={() => setMapping(proposal)}
        templates={{
          items,
          mapped,
          // The template is laid over the current mapping, so columns it has no entry for keep
          // their field. If no template has the id, undefined is spread, which adds nothing.
          onApply: (id) => setMapping({ ...mapping, ...templates.find(({ name }) => name === id)?.columnMapping }),
          // The name doubles as the id, so this removes all templates that carry it.
          onDelete: (id) => setTemplates(templates.filter(({ name }) => name !== id)),
          onSave: async (name) => {
            // Thrown in an async function, this reaches the caller as a rejected promise, and no
            // template is added. The name 'refused' is how to bring about a failing save.
            if (name === 'refused') throw new Error('Refused.');
            setTemplates([...templates, { name, columnMapping: mapping }]);
          },
        }}
        rows={shown}
        search={{ placeholder: 'Filter rows…', title: 'Type to search every column, or use column=value (Enter).' }}
        query={query.text}
        onQueryChange={(text, term) => setQuery({ text, term })}
        chips={chips}
        onChipsChange={setChips}
        loadMore={{
          hasMore: shown.length < rows.length,
          loading: false,
          onLoadMore: () => setLoaded(loaded + PAGE),
          label: `+ ${rows.length - shown.length} more rows · scroll or click to load`,
        }}
        emptyText="No rows to preview."
        notices={[
          { key: 'room', tone: 'neutral', isUrgent: true, content: 'Only 2,000 of 3,000 rows will be imported.' },
          { key: 'full', tone: 'danger', content: 'Installation capacity full.' },
        ]}
        actionRow={{
          summary: `${mapped}/${PEOPLE_COLUMNS.length} mapped · map remaining columns or skip to continue`,
          options: (
            <Button size="sm" variant="outline">
              Keep unmatched rows in the result
            </Button>
          ),
          controls: (
            <>
              <Button size="sm" variant="ghost">
                Back
              </Button>
              <Button size="sm" onClick={() => log('run')}>
                Run Resolution
              </Button>
            </>
          ),
        }}
      />
    </PageLayout>
  );
}
