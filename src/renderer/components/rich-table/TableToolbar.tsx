/*
 * Draws the controls above a table: search box, quick filters, column menu and, below them, the
 * strip of filter chips. It keeps no state: each control shows what `table` or `layout` holds and
 * calls their methods, and the change comes back with the next render. Text goes to the query as
 * it is typed, while an expression waits for Enter to be committed. The strip is there only while
 * there are chips, so `chipsExtra` and the button that clears everything come and go with it.
 */
import { Funnel, Search, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { ANY_FIELD, chipValues, type FilterChip } from '../../../shared/column-profile.ts';
import { type ColumnAdder, ColumnSelector } from '../column-profile/ColumnSelector.tsx';
import { FilterInput } from '../FilterInput.tsx';
import { Button } from '../ui/Button.tsx';
import { Spinner } from '../ui/Spinner.tsx';
import type { ColumnLayout } from './column-layout.ts';
import type { QuickFilter, RichTableFilterToggle } from './props.ts';
import type { SearchNames } from './search-setup.ts';
import './TableToolbar.css';
import type { TableState } from './use-table-state.ts';

export interface TableToolbarProps<Row> extends Pick<SearchNames<Row>, 'chipLabel' | 'chipValueLabel'> {
  table: TableState<Row>;
  layout: ColumnLayout;
  /** Every column, hidden ones too, in the layout's order. */
  menuColumns: readonly { id: string; label: string }[];
  /**
   * Passed straight on to the column menu.
   */
  adder?: ColumnAdder | undefined;
  placeholder: string;
  inputTitle: string;
  refreshing?: boolean | undefined;
  quickFilters?: readonly QuickFilter[] | undefined;
  /** Behind the chips. */
  chipsExtra?: ReactNode;
  /** Before the column menu. */
  controls?: ReactNode;
  /** Under the chips. */
  bar?: ReactNode;
}

export function TableToolbar<Row>(props: TableToolbarProps<Row>) {
  const { table, layout, placeholder, inputTitle, refreshing, quickFilters = [], controls, bar } = props;
  const { visibility } = layout;
  const { t } = useTranslation();
  const enterHint = t('ui.richTable.pressEnterToApply');
  return (
    <>
      <div className="vr-table-toolbar">
        <FilterInput
          grow
          value={table.query}
          onChange={table.setQuery}
          placeholder={placeholder}
          title={inputTitle}
          className={table.looksLikeExpression ? 'vr-filter-expression' : undefined}
          trailing={
            table.looksLikeExpression ? (
              <kbd title={enterHint} aria-label={enterHint}>
                ↵
              </kbd>
            ) : undefined
          }
          onKeyDown={(event) => {
            // Enter keeps its usual effect unless an expression was really committed.
            if (event.key === 'Enter' && table.commitExpression()) event.preventDefault();
          }}
        />
        {quickFilters.map((filter) => {
          const { id, label, icon: Icon } = filter;
          return (
            <Button
              key={id}
              size="sm"
              variant="outline"
              aria-pressed={table.isQuickFilterOn(filter)}
              onClick={() => table.toggleQuickFilter(filter)}
            >
              <Icon aria-hidden />
              {label}
            </Button>
          );
        })}
        {refreshing && (
          <span className="vr-table-refreshing" role="status" title={t('ui.richTable.refreshing')}>
            <Spinner />
            <span className="vr-visually-hidden">{t('ui.richTable.refreshing')}</span>
          </span>
        )}
        {controls}
        <ColumnSelector
          columns={props.menuColumns.map(({ id, label }) => ({ key: id, label }))}
          isHidden={visibility.isHidden}
          onToggle={visibility.toggle}
          onShowAll={visibility.showAll}
          onHideAll={visibility.hideAll}
          hiddenCount={visibility.hiddenCount}
          onResetOrder={layout.resetOrder}
          orderCustomized={layout.isCustomOrder}
          adder={props.adder}
        />
      </div>
      {table.chips.length > 0 && <ChipStrip {...props} />}
      {bar}
    </>
  );
}

type ChipStripProps<Row> = Pick<TableToolbarProps<Row>, 'table' | 'chipLabel' | 'chipValueLabel' | 'chipsExtra'>;

/**
 * Draws two kinds of chips: one that searches any field shows just its values behind a search
 * icon, the others show field, operator and values.
 */
function ChipStrip<Row>({ table, chipLabel, chipValueLabel, chipsExtra }: ChipStripProps<Row>) {
  const { t } = useTranslation();
  return (
    <div className="vr-table-chips">
      {table.chips.map((chip) => {
        // By id and not by field, so that of two chips on the same field only the one clicked
        // goes.
        const remove = () => table.removeChip(chip.id);
        if (chip.field === ANY_FIELD) {
          // The values are shown as they are, since `chipValueLabel` needs a field to find a
          // label.
          const text = chip.values.join(', ');
          return (
            <span key={chip.id} className="vr-chip" title={text}>
              <Search aria-hidden />
              <span className="vr-cut">{text}</span>
              <ChipClose label={text} onClick={remove} />
            </span>
          );
        }
        // Also names the close button, so a screen reader hears which field's filter it removes.
        const label = chipLabel(chip.field);
        const values = valuesText(chip, chipValueLabel);
        return (
          <span key={chip.id} className="vr-chip" title={`${label} ${chip.op} ${values}`}>
            <span>{label}</span>
            <em>{chip.op}</em>
            <span className="vr-cut">{values}</span>
            <ChipClose label={label} onClick={remove} />
          </span>
        );
      })}
      {chipsExtra}
      <Button size="sm" variant="ghost" onClick={table.clearAll}>
        {t('ui.richTable.clearAll')}
      </Button>
    </div>
  );
}

/** Typed into the search box behind the field and the operator, it gives the same chip again. */
function valuesText(chip: FilterChip, valueLabel: (field: string, value: string) => string): string {
  // The label is looked up first and marked afterwards, so the marks go on the text the user sees:
  // a prefix `ab` without a label of its own reads `ab…`. Values are joined by commas.
  return chipValues(chip)
    .map((value) => valueLabel(chip.field, value))
    .map((value) => (chip.match === 'domain' ? shownDomain(value) : chip.match === 'prefix' ? `${value}…` : value))
    .join(', ');
}

/** A filter on e-mail addresses may also hold a whole one, or whatever stands in place of one. */
function shownDomain(value: string): string {
  return /^[^\s@]+\.[^\s@]+$/.test(value) ? `@${value}` : value;
}

/**
 * The button holds only an icon hidden from screen readers, so `label` goes into the spoken name.
 * The caller decides what is removed.
 */
export function ChipClose({ label, onClick }: { label: string; onClick: () => void }) {
  const { t } = useTranslation();
  return (
    <button type="button" aria-label={t('ui.richTable.removeFilter', { filter: label })} onClick={onClick}>
      <X aria-hidden />
    </button>
  );
}

/**
 * The state belongs to the owner: a click reports the opposite of `on`, and the button looks
 * pressed only once the owner passes the new value back.
 */
export function FilterToggleButton({ toggle }: { toggle: RichTableFilterToggle }) {
  const { label, title, on, onChange } = toggle;
  return (
    <Button size="sm" variant="outline" title={title} aria-pressed={on} onClick={() => onChange(!on)}>
      <Funnel aria-hidden />
      {label}
    </Button>
  );
}
