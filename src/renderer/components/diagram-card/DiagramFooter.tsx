/*
 * Shows a diagram's description and as many legend entries as fit, with the rest behind a "more"
 * button that opens the full list. A hidden copy of the row supplies the widths: useFittingRow
 * hands them to one of the two fit functions, and the result decides how many entries are drawn
 * and whether the legend goes below the text. Inside a card, the whole content is sent through a
 * portal into the card's footer bar.
 */
import { createContext, useContext } from 'react';
import { createPortal } from 'react-dom';
import { useFittingRow } from '../../lib/use-fitting-row.ts';
import { useCountText } from '../../providers/use-count-text.ts';
import { HoverCard } from '../HoverCard.tsx';
import './DiagramFooter.css';
import { fitLegend } from './fit-legend.ts';
import { type DiagramLegendEntry, Mark } from './LegendMark.tsx';

/** The footer bar of the card around a diagram, once it is there; null outside a card. */
const FooterSlotContext = createContext<{ slot: HTMLElement | null } | null>(null);
export const DiagramFooterSlotProvider = FooterSlotContext.Provider;

export type DiagramFooterProps = { description?: string; legend?: DiagramLegendEntry[] };

/** A diagram's text and legend: along the card's lower edge, or under the diagram where there is no card. */
export function DiagramFooter({ description, legend = [] }: DiagramFooterProps) {
  // Three cases: null means no card, so the content is drawn in place; a card whose slot is null
  // draws nothing yet; once the slot is set, the portal fills it.
  const card = useContext(FooterSlotContext);
  if (!description && legend.length === 0) return null;
  const content = <FooterContent description={description} legend={legend} />;
  if (!card) return content;
  return card.slot && createPortal(content, card.slot);
}

/**
 * The widths come in the order of the copy's children, so the last one belongs to the "more" text.
 */
const fitBare = (available: number, widths: number[]) =>
  fitLegend({ available, description: null, entries: widths.slice(0, -1), more: widths.at(-1)! });
/**
 * Here the description stands first in the copy and is split off before the entries.
 */
const fitDescribed = (available: number, [description, ...widths]: number[]) =>
  fitLegend({ available, description: description!, entries: widths.slice(0, -1), more: widths.at(-1)! });

/** No line has room for more; a legend of thousands is not drawn to find that out. */
const MOST_IN_LINE = 60;

function FooterContent({ description, legend }: { description?: string; legend: DiagramLegendEntry[] }) {
  const countText = useCountText();
  const first = legend.slice(0, MOST_IN_LINE);
  // A mark given as an element has no text to compare, so it enters the signature as 'own'.
  const widthsOf = first.flatMap(({ mark = 'dot', label }) => [typeof mark === 'string' ? mark : 'own', label]);
  // The separator keeps neighbouring labels apart: without it, "ab", "c" and "a", "bc" would look
  // the same.
  const signature = [description ?? '', ...widthsOf].join('\0');
  // The choice must agree with the copy below, which has a leading paragraph only when there is a
  // description. Otherwise each width would be read as its neighbour's.
  const { rowRef, copyRef, fit } = useFittingRow(signature, description ? fitDescribed : fitBare);
  // Until something is measured, the first entries are all shown, up to the limit.
  const { below, shown } = fit ?? { below: false, shown: first.length };
  const entries = first.map(LegendEntry);
  // With 200 entries, 60 at most stand in line, "more" counts at least 140, and the hover list has
  // all 200. The copy measures "more" with the full 200, so the real, smaller number needs no more
  // digits.
  return (
    <div ref={rowRef} className="vr-diagram-footer">
      {description && <p>{description}</p>}
      {legend.length > 0 && (
        <div className="vr-legend" data-full-width={below || !description || undefined}>
          {entries.slice(0, shown)}
          {shown < legend.length && (
            <HoverCard width={360} content={<div className="vr-legend-list">{legend.map(LegendEntry)}</div>}>
              <button type="button" className="vr-more-text">
                {countText('ui.diagramFooter.more', legend.length - shown)}
              </button>
            </HoverCard>
          )}
        </div>
      )}
      <div className="vr-measured-copy" aria-hidden inert>
        <div ref={copyRef} className="vr-legend">
          {description && <p>{description}</p>}
          {entries}
          <span className="vr-more-text">{countText('ui.diagramFooter.more', legend.length)}</span>
        </div>
      </div>
    </div>
  );
}

/**
 * Called directly by map and not used as a component, which is why it sets the key itself. Labels
 * must therefore be unique within a legend.
 */
function LegendEntry(entry: DiagramLegendEntry) {
  return (
    <span key={entry.label} className="vr-legend-entry">
      <Mark entry={entry} />
      <span title={entry.label}>{entry.label}</span>
    </span>
  );
}
