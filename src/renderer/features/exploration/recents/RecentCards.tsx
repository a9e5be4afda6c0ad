/*
 * Draws a row of cards, each listing recent items. The parent works out one common number of rows
 * from the longest list and hands it to every card. A card fills that number first with its own
 * items, then with suggestions, then with placeholder rows. Whether a card is expanded is its own
 * state and leaves the row count of its neighbours as it is.
 */
import type { LucideIcon } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { EntityLabel } from '../../../components/EntityLabel.tsx';
import { Button } from '../../../components/ui/Button.tsx';
import './RecentCards.css';

/**
 * The most items a collapsed card shows, and the upper limit of the common row count.
 */
const ROWS = 3;
/**
 * Items beyond this number stay hidden even in an expanded card.
 */
const EXPANDED_ROWS = 10;

export interface RecentItem {
  id: string;
  icon: LucideIcon;
  /** When it was, or that it is a suggestion. */
  caption: string;
  title: string;
  /** The title is the label of an entity. */
  isEntity?: boolean;
  detail?: string | undefined;
  /** At the right. */
  fact?: string | undefined;
  tooltip?: string | undefined;
  onClick: () => void;
}

export interface RecentCard {
  id: string;
  title: string;
  items: readonly RecentItem[];
  /** Fill the rows that the items leave free. */
  suggestions?: readonly RecentItem[];
  empty: { icon: LucideIcon; label: string; hint: string };
}

/** One card for each kind of what was looked at last, side by side and equally high. */
export function RecentCards({ cards }: { cards: readonly RecentCard[] }) {
  // Only own items count here, not suggestions. Lists of 0, 2 and 5 items give 5, which the next
  // line cuts to 3 rows; if all are empty, one row remains for a placeholder or a suggestion.
  const most = Math.max(...cards.map(({ items }) => items.length));
  const rows = Math.min(Math.max(most, 1), ROWS);
  return (
    <div className="vr-recent-cards">
      {cards.map((card) => (
        <RecentCardView key={card.id} card={card} rows={rows} />
      ))}
    </div>
  );
}

function RecentCardView({ card, rows }: { card: RecentCard; rows: number }) {
  const { t } = useTranslation();
  const [isExpanded, setIsExpanded] = useState(false);
  const { title, items, suggestions = [], empty } = card;
  const own = items.slice(0, isExpanded ? EXPANDED_ROWS : ROWS);
  // With 3 rows and 1 own item, at most 2 suggestions follow. An expanded card can have more items
  // than rows, and without the lower limit of 0 the negative end would make slice take suggestions
  // again.
  const shown = [...own, ...suggestions.slice(0, Math.max(0, rows - own.length))];
  // Placeholders for rows that are still free, so that short lists take up as many rows as longer
  // ones. The strings serve as React keys.
  const free = Array.from({ length: Math.max(0, rows - shown.length) }, (_, at) => `free ${at}`);
  return (
    <section className="vr-recent-card" aria-label={title}>
      <header>
        <h2 className="vr-overline">{title}</h2>
        {items.length > ROWS && (
          <Button variant="link" size="sm" aria-expanded={isExpanded} onClick={() => setIsExpanded(!isExpanded)}>
            {t(`exploration.workspace.recentsShow${isExpanded ? 'Less' : 'More'}`)}
          </Button>
        )}
      </header>
      <ul>
        {shown.map((item) => (
          <li key={item.id}>
            <RecentRow item={item} />
          </li>
        ))}
        {free.map((id) => (
          <li key={id} className="vr-recent-row" data-empty>
            <span className="vr-recent-icon">
              <empty.icon aria-hidden />
            </span>
            <span className="vr-recent-text">
              <b className="vr-cut">{empty.label}</b>
              <span>{empty.hint}</span>
            </span>
          </li>
        ))}
      </ul>
    </section>
  );
}

function RecentRow({ item }: { item: RecentItem }) {
  // The icon is renamed with a capital because JSX reads a lowercase tag as an HTML element.
  const { icon: Icon, caption, title, isEntity, detail, fact, tooltip, onClick } = item;
  return (
    <button type="button" className="vr-recent-row" title={tooltip ?? title} onClick={onClick}>
      <span className="vr-recent-icon">
        <Icon aria-hidden />
      </span>
      <span className="vr-recent-text">
        <small>{caption}</small>
        <b className="vr-cut">{isEntity ? <EntityLabel label={title} /> : title}</b>
        {detail && <span className="vr-cut">{detail}</span>}
      </span>
      {fact && <span className="vr-recent-fact">{fact}</span>}
    </button>
  );
}
