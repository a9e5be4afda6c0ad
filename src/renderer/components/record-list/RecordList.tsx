/*
 * Draws records as a list in which an item is a caption, a line of content with its facts, and an
 * optional detail below. The list keeps no state: the caller passes finished nodes and reacts to
 * clicks.
 */
import type { ReactNode } from 'react';
import './RecordList.css';

export type RecordListFact = {
  /** Drawn 13 px high. */
  icon: ReactNode;
  /** No two facts of an item have the same. */
  label: string;
  title?: string;
};

export type RecordListItem = {
  /**
   * Has to be unique within the list, since React matches the items by it.
   */
  key: string;
  caption: { mark: ReactNode; label: string };
  content: ReactNode;
  facts?: RecordListFact[];
  detail?: ReactNode;
  /**
   * Decides the element: with it the whole item is a button, so `content` and `detail` shouldn't
   * hold buttons or links of their own.
   */
  onClick?: () => void;
  tooltip?: string;
};

/**
 * A number is taken as px; left out, the list has no limit of its own.
 */
export function RecordList({ items, maxHeight }: { items: RecordListItem[]; maxHeight?: number }) {
  return (
    <ul className="vr-record-list" style={{ maxHeight }}>
      {items.map((item) => (
        <li key={item.key}>
          {item.onClick ? (
            <button type="button" className="vr-record-list-item" title={item.tooltip} onClick={item.onClick}>
              <ItemContent item={item} />
            </button>
          ) : (
            <div className="vr-record-list-item" title={item.tooltip}>
              <ItemContent item={item} />
            </div>
          )}
        </li>
      ))}
    </ul>
  );
}

/**
 * Shared by the button and the plain box, so that both kinds of item look alike inside.
 */
function ItemContent({ item: { caption, content, facts = [], detail } }: { item: RecordListItem }) {
  return (
    <>
      <div className="vr-record-list-caption">
        <span className="vr-record-list-mark">{caption.mark}</span>
        {caption.label}
      </div>
      <div className="vr-record-list-line">
        <div className="vr-record-list-content">{content}</div>
        {facts.map((fact) => (
          <span key={fact.label} className="vr-record-list-fact" title={fact.title}>
            {fact.icon}
            {fact.label}
          </span>
        ))}
      </div>
      {detail}
    </>
  );
}
