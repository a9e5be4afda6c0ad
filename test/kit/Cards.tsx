/*
 * Renders a page of sample cards, tables and dialogs from the renderer's own components, filled
 * with fixed made-up data. Pieces that can be operated keep their choice in local state, and
 * several also report it through `log`, which whoever mounts the page hands in. The constants at
 * module level are shared: the same rules show up in the dialog, in the weak links and in the
 * golden record, and the same figures fill three groups of tiles and pad the dialog's body.
 * Pictures are the exception to fixed data: they come from the capture functions, on a click.
 */
import { Copy, FileText, Unlink, UserRound } from 'lucide-react';
import { useState } from 'react';
import { Card } from '../../src/renderer/components/Card.tsx';
import { CompareSlot } from '../../src/renderer/components/CompareSlot.tsx';
import { AttributePicker } from '../../src/renderer/components/chart-card/AttributePicker.tsx';
import { ComparisonTable } from '../../src/renderer/components/comparison-table/ComparisonTable.tsx';
import { DiagramCard } from '../../src/renderer/components/diagram-card/DiagramCard.tsx';
import { DiagramFooter } from '../../src/renderer/components/diagram-card/DiagramFooter.tsx';
import { useDiagramHeight } from '../../src/renderer/components/diagram-card/diagram-height.ts';
import { LinkLine } from '../../src/renderer/components/diagram-card/LegendMark.tsx';
import { FieldList } from '../../src/renderer/components/field-list/FieldList.tsx';
import { ModalCard } from '../../src/renderer/components/modal-card/ModalCard.tsx';
import { Picker } from '../../src/renderer/components/picker/Picker.tsx';
import { RecordHeader } from '../../src/renderer/components/record-header/RecordHeader.tsx';
import { RecordList } from '../../src/renderer/components/record-list/RecordList.tsx';
import { RuleList } from '../../src/renderer/components/rule-list/RuleList.tsx';
import { StatTiles } from '../../src/renderer/components/stat-tiles/StatTiles.tsx';
import { Button } from '../../src/renderer/components/ui/Button.tsx';
import { Panel } from '../../src/renderer/components/ui/Panel.tsx';
import { captureContent, captureWindow } from '../../src/renderer/features/mcp/capture.ts';
import { PALETTE } from '../../src/renderer/lib/palette.ts';
import type { CaptureImage } from '../../src/shared/page-commands.ts';
import { compareValues } from '../../src/shared/value-compare.ts';

/**
 * The last rule has neither code nor description, so that lists also have to cope with one known
 * by its id alone, next to three complete ones.
 */
const RULES = [
  { id: 'same-name-and-date-of-birth', code: 'R1', description: 'Same name and date of birth' },
  { id: 'same-name-and-street', code: 'R2', description: 'Same name and street' },
  { id: 'same-e-mail', code: 'R3', description: 'Same e-mail address' },
  { id: 'same-phone' },
];

/**
 * Order matters, since the page cuts this list by position: `slice(1, 4)` gives Records Added,
 * Merged Entities and Unique Entities, `slice(0, 3)` gives Total Rows, Records Added and Merged
 * Entities. The highlighted figure sits at index 2 and is therefore part of both cuts. Values are
 * finished text, thousands separators included; nothing here formats them.
 */
const FIGURES = [
  { label: 'Total Rows', value: '12,480', description: 'stored in this profile' },
  { label: 'Records Added', value: '12,480', description: 'submitted by the import' },
  { label: 'Merged Entities', value: '246', description: 'hold two or more of its records', highlighted: true },
  { label: 'Unique Entities', value: '11,970', description: 'hold one of its records' },
  { label: 'Records Failed', value: '0', description: 'were not submitted' },
];

/** Cards, and the pieces that show records, rules and figures. */
export function CardsPage({ log }: { log: (event: string) => void }) {
  // `Screenshots` and `Comparison` are mounted here and once more within the row dialog. Each
  // mount has state of its own, so a picture taken on the page does not appear in the dialog.
  return (
    <main className="gallery-cards">
      <div className="gallery-row">
        <RowDialog log={log} />
        <Screenshots />
      </div>
      <RecordGraph log={log} />
      <StatTiles tiles={FIGURES} layout="vertical" />
      <Card title="Connection Points" description="Links with barely any independent corroboration">
        <StatTiles tiles={FIGURES.slice(1, 4)} />
        <WeakJoints log={log} />
      </Card>
      <Card title="Overview">
        <div className="gallery-pair">
          <StatTiles tiles={FIGURES.slice(0, 3)} layout="vertical" />
          <GoldenRecord />
        </div>
      </Card>
      <Panel padding="none">
        <Comparison />
      </Panel>
    </main>
  );
}

/** What agents are given to look at. */
function Screenshots() {
  // Undefined until the first capture has resolved, and no image is drawn before that. Both
  // buttons write to this one state, so the picture that arrives last replaces the other.
  const [picture, setPicture] = useState<CaptureImage>();
  // Takes a capture function and returns the click handler for it. The capture thus runs on the
  // click and not while rendering, and it is called without the click event. If it rejects,
  // `setPicture` is not reached and the earlier picture stays.
  const take = (capture: () => Promise<CaptureImage>) => async () => setPicture(await capture());
  return (
    <>
      <Button variant="outline" className="gallery-capture-window" onClick={take(captureWindow)}>
        Capture Window
      </Button>
      <Button variant="outline" onClick={take(captureContent)}>
        Capture Content
      </Button>
      {picture && <img height={42} alt="Captured" src={`data:${picture.mimeType};base64,${picture.base64}`} />}
    </>
  );
}

/**
 * The position picks the colour in the legend: 'CRM Nord' gets `PALETTE[0]`, 'Loyalty' gets
 * `PALETTE[1]`. Reordering the names recolours them, and a longer list needs as many palette
 * entries.
 */
const SOURCES = ['CRM Nord', 'Loyalty', 'Webshop', 'Claims Desk', 'Partner Feed'];
/**
 * The graph starts with `detailed` as its view, so an entry with that id has to remain.
 */
const VIEWS = [
  { id: 'detailed', label: 'Detailed Graph', hint: 'Investigate how records link.' },
  { id: 'chord', label: 'Chord Diagram', hint: 'Spot cross-group matches.' },
];

/** Stands for any diagram: painted by tokens and classes, with controls over it, and as high as its card says. */
function RecordGraph({ log }: { log: (event: string) => void }) {
  // One value feeds three places: the view switch, the mode of the export and the surface of the
  // attribute picker. After a change to `chord` all three get `chord`, while the drawing stays the
  // same because it takes no props.
  const [view, setView] = useState('detailed');
  // Holds the id of an option, not its label, and has to start with one that is listed below.
  const [attribute, setAttribute] = useState('source');
  return (
    <DiagramCard
      title="Detailed Graph"
      description="Investigate how records link: Łódź, Киев."
      surface="entity"
      export={{ filenamePrefix: 'exploration', mode: view }}
      views={{ items: VIEWS, value: view, onChange: setView, headLabel: 'Diagram' }}
      resize={{ id: 'detailed' }}
      footer={{ description: 'Links of three or more rules are thicker' }}
    >
      <AttributePicker
        heading="Group Records by"
        attributeRole="group"
        surface={view}
        value={attribute}
        onChange={(id) => {
          // Choosing City logs `attribute city`. The picker is controlled, so its value changes
          // only through the state set next.
          log(`attribute ${id}`);
          setAttribute(id);
        }}
        options={[
          { id: 'source', label: 'Source', hint: 'Where records come from' },
          { id: 'city', label: 'City' },
        ]}
      />
      <Drawing />
      <DiagramFooter
        description="24 records · 68 match edges"
        legend={[
          ...SOURCES.map((label, index) => ({ label, color: PALETTE[index] })),
          { label: 'Cut Record', color: 'var(--vr-warning)', mark: 'ring' },
          { label: 'Critical (Only Link)', color: 'var(--vr-red-hex)', mark: 'line' },
          { label: 'Thin (Only Two Links)', color: 'var(--vr-warning)', mark: 'dashed' },
          { label: 'Compared', mark: <LinkLine color="var(--vr-info)" marked /> },
        ]}
      />
    </DiagramCard>
  );
}

/**
 * The circles sit on the three corners of the path, (60, 50), (200, 20) and (340, 70): whoever
 * moves one has to move the other. Each circle's x doubles as its key, hence no two may share it.
 * Coordinates belong to the 400 by 100 view box, so they need no change when the card gets higher.
 */
function Drawing() {
  // Height comes from the surrounding card through this hook and not through props. Where it
  // returns nothing, the drawing has no ref and is 280 high.
  const card = useDiagramHeight();
  return (
    <svg ref={card?.target} className="gallery-drawing" style={{ height: card?.height ?? 280 }} viewBox="0 0 400 100">
      <title>Three linked records</title>
      <path d="M60 50L200 20L340 70" />
      {[
        [60, 50],
        [200, 20],
        [340, 70],
      ].map(([x, y]) => (
        <circle key={x} cx={x} cy={y} r="8" />
      ))}
      <text x="200" y="48">
        Frauke Rostvig
      </text>
    </svg>
  );
}

/** A screened row with the entities that it hit, and its comparison with one of their records. */
function RowDialog({ log }: { log: (event: string) => void }) {
  // One number says both whether the dialog is open and which row it shows: 0 is closed, anything
  // above is open. Open Row sets 1, which gives the heading `Row 23` (22 + 1) and the pager
  // position 1 of 39.
  const [row, setRow] = useState(0);
  // When false, the dialog receives `false` in place of a panel, so the rules, the picker and the
  // comparison are unmounted. The state lives out here and survives that, as it survives closing
  // the dialog.
  const [isComparing, setIsComparing] = useState(true);
  // Has to match the `value` of an option. Only the picker shows it: the comparison below takes no
  // props and keeps its fixed lines.
  const [record, setRecord] = useState('crm');
  return (
    <>
      <Button variant="outline" onClick={() => setRow(1)}>
        Open Row
      </Button>
      <ModalCard
        open={row > 0}
        onClose={() => {
          // Closing is up to this handler: the dialog stays open until `row` is back at 0. The
          // next opening then begins at row 1 again, whichever row was shown last.
          log('close');
          setRow(0);
        }}
        header={{
          overline: `Row ${22 + row}`,
          title: 'Ilona Marchessi',
          badge: { label: 'Matched · 3 entities', variant: 'success', title: 'Three entities hold such records' },
          pager: {
            current: row,
            total: 39,
            onPrevious: () => setRow(row - 1),
            // Counts from the row on display: at row 1 it leads to 2, and the heading turns from
            // `Row 23` to `Row 24`. The name, the band and the comparison are the same for each
            // row.
            onNext: () => setRow(row + 1),
            previousLabel: 'Previous row',
            nextLabel: 'Next row',
          },
        }}
        subheader={<p className="gallery-band">Marchessi, Ilona · 1971-09-04</p>}
        footer={{ hint: 'Pick an entity to compare the row with its records.' }}
        panel={
          isComparing && (
            <>
              <div className="gallery-band gallery-row">
                <RuleList label="Matched by" rules={RULES} truncate />
                <Picker
                  icon={FileText}
                  title="Compared record"
                  value={record}
                  onChange={(next) => {
                    // Reports the option's value and not its label, as in `record web`.
                    log(`record ${next}`);
                    setRecord(next);
                  }}
                  options={[
                    { value: 'crm', label: 'CRM Nord · Ilona Marchessi', hint: 'crm:2041' },
                    { value: 'web', label: 'Webshop · I. Marchessi', hint: 'web:77' },
                    { value: 'gone', label: 'Loyalty', hint: 'No longer in this entity', disabled: true },
                  ]}
                />
              </div>
              <Comparison />
            </>
          )
        }
      >
        <div className="gallery-band">
          <Button size="sm" variant="outline" onClick={() => setIsComparing(!isComparing)}>
            Compare
          </Button>
          <Screenshots />
          {FIGURES.map(({ label }) => (
            <p key={label}>{label}</p>
          ))}
        </div>
      </ModalCard>
    </>
  );
}

function WeakJoints({ log }: { log: (event: string) => void }) {
  // Builds one entry of the list. `key` tells the entries apart and must be unique among them. The
  // second record is given no title, so its header has to do with the id, while the first shows
  // both. Without `onClick` the property is there but undefined.
  const joint = (key: string, onClick?: () => void) => ({
    key,
    caption: { mark: <Unlink size={13} />, label: 'Critical: Only Link' },
    content: (
      <div className="gallery-row">
        <RecordHeader title="Frauke Rostvig" id="loy-93410" lead={<CompareSlot side="A" size="small" />} />
        ↔
        <RecordHeader id="web-40961" lead={<CompareSlot side="B" size="small" />} />
      </div>
    ),
    facts: [{ icon: <UserRound />, label: '3 records', title: 'Records behind this link' }],
    detail: <RuleList label="Held by" rules={RULES} truncate />,
    onClick,
    tooltip: 'Show this link',
  });
  // Only the first entry gets a handler, so entries that can be clicked and entries without an
  // action stand side by side. Its click logs `joint`.
  return <RecordList maxHeight={180} items={[joint('first', () => log('joint')), joint('second'), joint('third')]} />;
}

function GoldenRecord() {
  // The fields differ in the shape of what they hold: a single text, a list of several, a sentence
  // repeated four times to make it very long, and `content` with an element of its own in place of
  // a `value`.
  return (
    <FieldList
      title="Golden Record"
      action={
        <Button size="sm" variant="ghost" className="vr-button-square" aria-label="Copy golden record">
          <Copy />
        </Button>
      }
      fields={[
        { key: 'name', label: 'First Name', value: 'Frauke' },
        { key: 'street', label: 'Street', value: ['Lindenallee', 'Harbour Road'], highlighted: true },
        { key: 'email', label: 'Email', value: [''] },
        { key: 'sources', label: 'Sources', value: 'Customer relationship system of the northern branch, '.repeat(4) },
        { key: 'rules', label: 'Rules', content: <RuleList label="Matched by" rules={RULES} labelAbove /> },
      ]}
    />
  );
}

/**
 * Both sides are lists because a field may have several values, as the record's Full Name does, or
 * none, as its Country. The pairs range from the same address written in two ways, over a number
 * that differs by a trailing space, to different cities, also in Cyrillic. Field names serve as
 * line keys and must not repeat.
 */
const COMPARED: [field: string, row: string[], record: string[]][] = [
  ['Full Name', ['Marchessi, Ilona'], ['Ilona', 'Ílona Jean']],
  ['Address', ['Harbour Road 12a'], ['12A Harbour Rd']],
  ['House Number', ['7'], ['7 ']],
  ['City', ['Lübeck'], ['Kiel']],
  ['Region', ['Киев'], ['Москва']],
  ['Country', ['DE'], []],
];

function Comparison() {
  // Four columns, a label and its values for each side, whose widths add up to 100% (15 + 35 + 15
  // + 35). The cells of each line follow this order, so moving a column means moving its cell too.
  return (
    <ComparisonTable
      columns={[
        { kind: 'label', header: { kind: 'text', label: 'File Column' }, width: '15%' },
        { kind: 'values', header: { kind: 'text', label: 'Screened Row' }, width: '35%' },
        { kind: 'label', header: { kind: 'text', label: 'Record Field' }, width: '15%' },
        {
          kind: 'values',
          header: {
            kind: 'record',
            title: 'Ilona Marchessi',
            id: 'crm:2041',
            lead: <CompareSlot side="B" size="small" />,
          },
          width: '35%',
        },
      ]}
      lines={COMPARED.map(([field, row, record]) => {
        // Both lists are compared in one call, which returns a cell for each side. The row goes in
        // first, so `a` belongs under Screened Row and `b` under the record; swapped arguments
        // would put the values below the wrong heading.
        const { a, b } = compareValues(row, record);
        return { key: field, cells: [{ text: field, title: 'column 3' }, a, { text: field }, b] };
      })}
    />
  );
}
