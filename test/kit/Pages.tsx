/*
 * Puts the parts of a page on show: a form that can be saved, a data page with its controls, and a
 * tab that can refuse to close. FormPage compares the typed name with the saved one to decide
 * whether saving is possible. DataPage keeps each control's value in local state and drives two
 * pagers from one position. Tabbed wraps a page and gives it a handle through
 * WorkspaceTabProvider; what the page registers there is asked when Close Tab is clicked.
 */
import { Link } from '@tanstack/react-router';
import { Building2, Download, RefreshCw, Trash2, User } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Card, CardBand } from '../../src/renderer/components/Card.tsx';
import { ChoiceTiles } from '../../src/renderer/components/ChoiceTiles.tsx';
import { FileUpload } from '../../src/renderer/components/FileUpload.tsx';
import { FilterInput } from '../../src/renderer/components/FilterInput.tsx';
import { Menu } from '../../src/renderer/components/menu/Menu.tsx';
import { PageLayout } from '../../src/renderer/components/page/PageLayout.tsx';
import { Pager } from '../../src/renderer/components/page/Pager.tsx';
import { SegmentedControl } from '../../src/renderer/components/page/SegmentedControl.tsx';
import { RefreshedAge } from '../../src/renderer/components/RefreshedAge.tsx';
import { StepTiles } from '../../src/renderer/components/StepTiles.tsx';
import { Field } from '../../src/renderer/components/ui/Field.tsx';
import { Input } from '../../src/renderer/components/ui/Input.tsx';
import { type WorkspaceTabHandle, WorkspaceTabProvider } from '../../src/renderer/lib/workspace-tab.ts';

/** A page with a form, as profiles and members have. */
export function FormPage({ log }: { log: (event: string) => void }) {
  const [name, setName] = useState('Customer Master');
  const [saved, setSaved] = useState('Customer Master');
  const [kind, setKind] = useState<'person' | 'company'>('person');
  // Derived on each render, so typing the saved name again disables the save button without
  // further state. The kind isn't part of it: choosing another schema alone doesn't enable saving.
  const changed = name !== saved;
  // Tells its caller by the result whether the name was stored. The name 'refused' gives false and
  // leaves saved as it was, so the form stays changed; 'slow' succeeds after half a second; other
  // names succeed at once.
  const save = async () => {
    log(`save ${name}`);
    if (name === 'refused') return false;
    if (name === 'slow') await new Promise((done) => setTimeout(done, 500));
    // Stores the name from the render in which the save began. If 'slow' is saved and the input
    // reads 'slower' by the time it ends, saved becomes 'slow' and the form still counts as
    // changed.
    setSaved(name);
    return true;
  };
  return (
    <PageLayout
      form
      header={{
        overline: 'Profiles',
        title: 'Edit Profile',
        badges: [{ label: 'Local' }, { label: 'Active', variant: 'success' }],
        description:
          'Each profile is an isolated Vandrel instance with its own schema and data. Use them for environments, datasets, or experiments.',
      }}
      actions={{
        save: {
          label: 'Save Profile',
          disabled: !changed,
          onSave: save,
          onSaved: () => log('saved'),
          hint: 'Restarts the engine.',
        },
        cancel: { label: 'Cancel', to: '/' },
        destructive: {
          label: 'Delete Profile',
          icon: Trash2,
          disabled: true,
          disabledReason: 'The active profile can’t be deleted.',
          onClick: () => log('delete'),
        },
      }}
    >
      <Card title="Profile" description="Name and kind of the data.">
        <div className="gallery-column">
          <Field label="Name" hint="Shown in the sidebar.">
            <Input value={name} onChange={(event) => setName(event.target.value)} />
          </Field>
          <ChoiceTiles
            label="Schema"
            value={kind}
            onChange={setKind}
            options={[
              { value: 'person', label: 'Person', icon: User, description: 'People, customers, leads' },
              { value: 'company', label: 'Company', icon: Building2, description: 'Organisations, accounts' },
            ]}
          />
        </div>
      </Card>
      <Link to="/">Leave</Link>
      <Link to="." hash="more">
        Same Page
      </Link>
    </PageLayout>
  );
}

/** What pages show above and round their data. */
export function DataPage({ log }: { log: (event: string) => void }) {
  const [filter, setFilter] = useState('');
  const [view, setView] = useState('venn');
  const [position, setPosition] = useState(2);
  // Date.now is passed, not called, so React takes the time once on mount. With a call in the
  // render body instead, the age would start anew on each render.
  const [openedAt] = useState(Date.now);
  // Spread into the card's action and into the Pager in its body, so both show the same position
  // and a step in one moves the other.
  const pager = {
    current: position,
    total: 18,
    onPrevious: () => setPosition(position - 1),
    onNext: () => setPosition(position + 1),
    previousLabel: 'Previous case',
    nextLabel: 'Next case',
  };
  return (
    <PageLayout
      header={{
        overline: 'Entity Detail',
        title: 'Henrike Valsgård',
        avatar: { src: null, initials: 'HV', highlight: true },
        meta: [
          { value: '5f0d2c1e-7b4a-4c1d-9e35-0a6b1c8d2f47', mono: true, copy: true },
          { value: '32 records across 5 sources', mono: false, copy: false },
          { value: '81 edges', mono: false, copy: false },
        ],
        action: {
          kind: 'menu',
          label: 'Entity actions',
          info: <RefreshedAge at={openedAt} />,
          menu: (
            <Menu
              items={[{ icon: RefreshCw, label: 'Refresh', hint: 'Read it again.', onSelect: () => log('refresh') }]}
            />
          ),
        },
      }}
    >
      <StepTiles
        current={1}
        steps={[
          { label: 'Select File', description: 'Pick a CSV, Excel or JSON file.' },
          { label: 'Map Columns', description: 'Match columns to schema fields.' },
          { label: 'Run Resolution', description: 'Submit each record individually.' },
        ]}
      />
      <Card
        title="Review Actions"
        description="Keep or reject each link."
        action={{
          kind: 'pager',
          ...pager,
          buttons: [{ label: 'Create Edge', icon: Download, onClick: () => log('edge') }],
        }}
      >
        <div className="gallery-row">
          <FilterInput value={filter} onChange={setFilter} placeholder="Filter records…" grow />
          <SegmentedControl
            ariaLabel="Overlap"
            value={view}
            onChange={setView}
            options={[
              { value: 'venn', label: 'Venn' },
              { value: 'upset', label: 'UpSet' },
              { value: 'map', label: 'Map', disabled: true },
            ]}
          />
          <Pager {...pager} action={{ label: 'Queue', onClick: () => log('queue') }} />
        </div>
        <p>&nbsp;</p>
        <CardBand last>
          <p>Joined by the same last name and phone number</p>
        </CardBand>
      </Card>
      <FileUpload onFile={(profile) => log(`file ${profile.columns.length}`)} />
    </PageLayout>
  );
}

/** The page in one of two workspace tabs: its tab is asked before it closes. */
export function Tabbed({ log, children }: { log: (event: string) => void; children: ReactNode }) {
  // Starts as the active tab. Other Tab sets it to false, and the activate function of the handle
  // brings the page back.
  const [active, setActive] = useState(true);
  // The set is made once and then changed in place. Adding a guard must not cause a render, and
  // close reads the set at the moment of the click.
  const [guards] = useState(() => new Set<() => Promise<boolean>>());
  // Made once, so both functions keep their identity between renders, and an effect that depends
  // on them isn't run again when active changes.
  const [handle] = useState(() => ({
    activate: () => setActive(true),
    // Returns the function that takes the guard out again. Its owner has to call it when it goes
    // away, or a guard of a page that is gone would still be asked.
    guardClose: (guard: () => Promise<boolean>) => {
      guards.add(guard);
      return () => guards.delete(guard);
    },
  }));
  // Starts all guards together and waits for all the answers; a single false gives 'kept'. With no
  // guards the list is empty, for which every returns true, so the result is 'closed'. The outcome
  // is just logged, and the page stays mounted either way.
  const close = async () => {
    const answers = await Promise.all([...guards].map((guard) => guard()));
    log(answers.every(Boolean) ? 'closed' : 'kept');
  };
  // Active changes between renders while the functions don't, so the handle is put together here
  // from both.
  const tab: WorkspaceTabHandle = { active, ...handle };
  // The inactive page is hidden rather than unmounted, so its typed values and its guards outlast
  // a change of tab.
  return (
    <>
      <button type="button" onClick={() => setActive(false)}>
        Other Tab
      </button>
      <button type="button" onClick={close}>
        Close Tab
      </button>
      <div hidden={!active}>
        <WorkspaceTabProvider value={tab}>{children}</WorkspaceTabProvider>
      </div>
    </>
  );
}
