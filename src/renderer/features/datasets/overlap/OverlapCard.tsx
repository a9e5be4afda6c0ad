/*
 * Frames the overlap diagrams in a card with a mode switch and an export, and draws either the
 * Venn view with its slot pickers and legend or the UpSet view. It keeps no state: the chosen view
 * gets the props whole, and clicks and slot changes go back through the callbacks. A placeholder
 * is added after the chart, which stays rendered, whereas instead replaces the charts and also
 * takes away the switch and the export.
 */
import { Plus } from 'lucide-react';
import { Fragment, type ReactNode, type Ref } from 'react';
import { useTranslation } from 'react-i18next';
import { SLOT_LETTERS, type UpsetModel, type VennModel } from '../../../../shared/dataset-overlap.ts';
import type { OverlapMode } from '../../../../shared/diagram-modes.ts';
import { DiagramCard } from '../../../components/diagram-card/DiagramCard.tsx';
import { Button } from '../../../components/ui/Button.tsx';
import { UpsetChart } from './charts/UpsetChart.tsx';
import type { UpsetDataset } from './charts/upset-plot.ts';
import { VennChart } from './charts/VennChart.tsx';
import { VennLegend } from './charts/VennLegend.tsx';
import './OverlapCard.css';
import { type SlotOption, SlotPicker } from './SlotPicker.tsx';

export interface OverlapCardProps {
  mode: OverlapMode;
  onModeChange: (mode: OverlapMode) => void;
  /** How pictures of the card are named. */
  filenamePrefix: string;
  /** All that there is to compare. */
  options: readonly SlotOption[];
  /**
   * Ids in the order of the circles: the position gives the letter, so slots[1] belongs to
   * SLOT_LETTERS[1].
   */
  slots: readonly string[];
  onSlotsChange: (slots: readonly string[]) => void;
  addLabel: string;
  venn: VennModel;
  selectedRegion: string;
  onRegionClick: (key: string) => void;
  upset: UpsetModel;
  upsetDatasets: readonly UpsetDataset[];
  /**
   * Null for none, unlike selectedRegion, which is an empty string then.
   */
  selectedKey: string | null;
  onIntersectionClick: (key: string) => void;
  /** Stands in the room of the charts while there is nothing to draw. */
  placeholder?: ReactNode;
  /** Takes the place of the charts where there is nothing to compare. */
  instead?: ReactNode;
  /** What to know of the figures. */
  note?: ReactNode;
  ref?: Ref<HTMLElement>;
}

/** How the entities of datasets, or of an instance's sources, overlap. */
export function OverlapCard(props: OverlapCardProps) {
  const { mode, onModeChange, filenamePrefix, placeholder, instead, note, ref } = props;
  const { t } = useTranslation();
  const text = (key: string) => t(`exploration.charts.overlap.${key}`);
  // The ids have to be values of OverlapMode, because onChange casts the chosen id to it without a
  // check.
  const items = [
    { id: 'venn', label: text('vennLabel'), hint: text('vennHint') },
    { id: 'upset', label: text('upsetLabel'), hint: text('upsetHint') },
  ];
  return (
    <DiagramCard
      ref={ref}
      title={text('overline')}
      description={text(mode === 'venn' ? 'vennHint' : 'upsetHint')}
      surface="overlap"
      {...(!instead && {
        views: { items, value: mode, onChange: (id) => onModeChange(id as OverlapMode), headLabel: text('chartView') },
        export: { filenamePrefix, mode },
      })}
    >
      {note && <p className="vr-overlap-note">{note}</p>}
      {instead || (
        <div className="vr-overlap-charts" data-waiting={placeholder ? true : undefined}>
          <div>{mode === 'venn' ? <Venn {...props} /> : <Upset {...props} />}</div>
          {placeholder}
        </div>
      )}
    </DiagramCard>
  );
}

function Venn(props: OverlapCardProps) {
  const { venn, selectedRegion, onRegionClick } = props;
  // Chart and legend share one object, so a region selected in either is marked in both.
  const chart = { model: venn, selectedRegion, onRegionClick };
  return (
    <>
      <Slots {...props} />
      <div className="vr-overlap-venn">
        <VennChart {...chart} />
        <VennLegend {...chart} />
      </div>
    </>
  );
}

/**
 * Each action hands a new array to onSlotsChange and leaves slots untouched. The pickers are keyed
 * by letter, so choosing another dataset keeps the picker itself in place. Removing closes the
 * gap: a, b, c without the first becomes b, c, and b moves up to the first letter. The last slot
 * can't be removed.
 */
function Slots({ options, slots, onSlotsChange, addLabel }: OverlapCardProps) {
  const { t } = useTranslation();
  // In no circle yet. A picker offers these and its own dataset, so no dataset can be chosen
  // twice: with options a, b, c, d and slots a, b, the first picker offers a, c, d.
  const free = options.filter(({ id }) => !slots.includes(id));
  // What the add button appends. Undefined once every option has a circle, and then there is no
  // button.
  const [next] = free;
  return (
    <div className="vr-overlap-slots">
      {slots.map((id, at) => (
        <Fragment key={SLOT_LETTERS[at]}>
          {at > 0 && <span>{t('exploration.charts.overlap.vs')}</span>}
          <SlotPicker
            letter={SLOT_LETTERS[at]!}
            value={id}
            options={options.filter((option) => option.id === id || free.includes(option))}
            onChange={(chosen) => onSlotsChange(slots.with(at, chosen))}
            onRemove={slots.length > 1 ? () => onSlotsChange(slots.toSpliced(at, 1)) : undefined}
          />
        </Fragment>
      ))}
      {next && slots.length < SLOT_LETTERS.length && (
        <Button variant="outline" size="sm" data-capture-hide onClick={() => onSlotsChange([...slots, next.id])}>
          <Plus aria-hidden />
          {addLabel}
        </Button>
      )}
    </div>
  );
}

function Upset({ upset, upsetDatasets, selectedKey, onIntersectionClick }: OverlapCardProps) {
  return (
    <UpsetChart
      datasets={upsetDatasets}
      intersections={upset.intersections}
      setSizes={upset.setSizes}
      selectedKey={selectedKey}
      onIntersectionClick={onIntersectionClick}
    />
  );
}
