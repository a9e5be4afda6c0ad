/*
 * Draws a cog button for one radar axis and, while its popover is open, a menu of the attribute
 * fields that could stand there. The popover hook supplies the trigger, the panel and close, and
 * the placement hook is handed placeBelowMiddle to set the panel's position. A pick goes to the
 * caller, which owns the list of axes; nothing of the choice is stored here.
 */
import { Settings } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { getAttributeFields, type SchemaConfig } from '../../../../shared/use-cases.ts';
import { focusMenu, moveThroughMenu } from '../../../components/menu/menu-keys.ts';
import '../../../components/menu/popup.css';
import { MARGIN, menuPosition } from '../../../lib/menu-position.ts';
import { fullHeightOf, placePanel, useKeptPlace } from '../../../lib/use-placement.ts';
import { triggerOf, usePopover } from '../../../lib/use-popover.ts';
import { useUsecaseText } from '../../../lib/usecase-text.ts';
import { useCountText } from '../../../providers/use-count-text.ts';

export interface AxisPickerProps {
  /** The place of the axis, from 0. */
  axis: number;
  /**
   * Field ids of the whole radar in axis order. The axis above must be a valid index into it,
   * since the current field is read from there without a check.
   */
  axisIds: readonly string[];
  config: SchemaConfig;
  /** How many different values the records hold in each field. */
  counts: Readonly<Record<string, number>>;
  /**
   * Gets a field that is on no axis yet: the menu disables the fields of the other axes, and
   * choosing the current one only closes it.
   */
  onPick: (fieldId: string) => void;
}

/** Puts another field on one axis of the radar. */
export function AxisPicker({ axis, axisIds, config, counts, onPick }: AxisPickerProps) {
  const { t } = useTranslation();
  const countText = useCountText();
  const { fieldLabel } = useUsecaseText(config.id);
  const { trigger, panel, panelRef, isOpen, close } = usePopover(focusMenu);
  useKeptPlace(panelRef, isOpen, placeBelowMiddle);
  const text = (key: string, values?: object) => t(`exploration.charts.radar.${key}`, { ...values });
  const current = axisIds[axis]!;
  // The current field is in axisIds as well, so it has to be tested first, or it would read as
  // being on another axis.
  const remarkOf = (id: string) => {
    if (id === current) return text('current');
    if (axisIds.includes(id)) return text('onAnotherAxis');
    return countText('exploration.charts.radar.valShort', counts[id] ?? 0);
  };
  return (
    <>
      <button
        {...trigger}
        type="button"
        className="vr-radar-cog"
        aria-label={text('changeAxis', { n: axis + 1 })}
        data-capture-hide
      >
        <Settings aria-hidden />
      </button>
      <div {...panel} className="vr-popup vr-axis-picker">
        {isOpen && (
          <>
            <button type="button" className="vr-axis-backdrop" aria-label={text('dismissPicker')} onClick={close} />
            <p className="vr-overline">
              {text('plotAttribute')}
              <span>{text('axisIndex', { n: axis + 1, total: axisIds.length })}</span>
            </p>
            <div
              role="menu"
              tabIndex={-1}
              className="vr-menu"
              aria-label={text('plotAttribute')}
              onKeyDown={moveThroughMenu}
            >
              {getAttributeFields(config).map((field) => (
                <button
                  key={field.id}
                  type="button"
                  role="menuitemradio"
                  aria-checked={field.id === current}
                  disabled={field.id !== current && axisIds.includes(field.id)}
                  className="vr-menu-row"
                  onClick={() => {
                    close();
                    if (field.id !== current) onPick(field.id);
                  }}
                >
                  <b>{fieldLabel(field)}</b>
                  <span>{remarkOf(field.id)}</span>
                </button>
              ))}
            </div>
          </>
        )}
      </div>
    </>
  );
}

function placeBelowMiddle(panel: HTMLElement): void {
  const anchor = triggerOf(panel)?.getBoundingClientRect();
  if (!anchor) return;
  // The panel is placed by its left edge, so the right from menuPosition is dropped and any left
  // is overwritten below.
  const { right: _right, ...place } = menuPosition(anchor, fullHeightOf(panel), innerWidth, innerHeight);
  const middle = (anchor.left + anchor.right - panel.offsetWidth) / 2;
  // Keeps the panel inside the window: for a cog from 40 to 60 and a panel 200 wide, middle is
  // -50, so MARGIN wins. The left margin is applied last and so holds even when the window is
  // narrower than the panel.
  placePanel(panel, { ...place, left: Math.max(MARGIN, Math.min(middle, innerWidth - MARGIN - panel.offsetWidth)) });
}
