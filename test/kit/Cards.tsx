import { Copy, Unlink, UserRound } from 'lucide-react';
import { Card } from '../../src/renderer/components/Card.tsx';
import { CompareSlot } from '../../src/renderer/components/CompareSlot.tsx';
import { ComparisonTable } from '../../src/renderer/components/comparison-table/ComparisonTable.tsx';
import { FieldList } from '../../src/renderer/components/field-list/FieldList.tsx';
import { RecordHeader } from '../../src/renderer/components/record-header/RecordHeader.tsx';
import { RecordList } from '../../src/renderer/components/record-list/RecordList.tsx';
import { RuleList } from '../../src/renderer/components/rule-list/RuleList.tsx';
import { StatTiles } from '../../src/renderer/components/stat-tiles/StatTiles.tsx';
import { Button } from '../../src/renderer/components/ui/Button.tsx';
import { Panel } from '../../src/renderer/components/ui/Panel.tsx';
import { compareValues } from '../../src/shared/value-compare.ts';

const RULES = [
  { id: 'same-name-and-date-of-birth', code: 'R1', description: 'Same name and date of birth' },
  { id: 'same-name-and-street', code: 'R2', description: 'Same name and street' },
  { id: 'same-e-mail', code: 'R3', description: 'Same e-mail address' },
  { id: 'same-phone' },
];

const FIGURES = [
  { label: 'Total Rows', value: '12,480', description: 'stored in this profile' },
  { label: 'Records Added', value: '12,480', description: 'submitted by the import' },
  { label: 'Merged Entities', value: '246', description: 'hold two or more of its records', highlighted: true },
  { label: 'Unique Entities', value: '11,970', description: 'hold one of its records' },
  { label: 'Records Failed', value: '0', description: 'were not submitted' },
];

/** Cards, and the pieces that show records, rules and figures. */
export function CardsPage({ log }: { log: (event: string) => void }) {
  return (
    <main className="gallery-cards">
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

function WeakJoints({ log }: { log: (event: string) => void }) {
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
  return <RecordList maxHeight={180} items={[joint('first', () => log('joint')), joint('second'), joint('third')]} />;
}

function GoldenRecord() {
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

const COMPARED: [field: string, row: string[], record: string[]][] = [
  ['Full Name', ['Marchessi, Ilona'], ['Ilona', 'Ílona Jean']],
  ['Address', ['Harbour Road 12a'], ['12A Harbour Rd']],
  ['House Number', ['7'], ['7 ']],
  ['City', ['Lübeck'], ['Kiel']],
  ['Region', ['Киев'], ['Москва']],
  ['Country', ['DE'], []],
];

function Comparison() {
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
        const { a, b } = compareValues(row, record);
        return { key: field, cells: [{ text: field, title: 'column 3' }, a, { text: field }, b] };
      })}
    />
  );
}
