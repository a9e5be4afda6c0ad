/*
 * Builds submenus of entities out of three parts: a menu that handles the keys, captioned groups
 * inside it, and the buttons of one list. Key events bubble from the buttons to the menu, so one
 * handler serves all groups. What a pick does is left to the caller's onPick, which runs after the
 * menu has been closed.
 */
import { type ReactNode, useId } from 'react';
import { useMenuClose } from '../../../../components/menu/Menu.tsx';
import { moveThroughMenu } from '../../../../components/menu/menu-keys.ts';
import { Spinner } from '../../../../components/ui/Spinner.tsx';
import './EntityChoices.css';

export interface EntityChoice {
  /**
   * Also the React key of its button, so it must be unique within one list.
   */
  id: string;
  name: string;
}

/** A submenu that lists entities. */
export function EntityMenu({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div role="menu" aria-label={label} tabIndex={-1} className="vr-menu vr-entity-menu" onKeyDown={moveThroughMenu}>
      {children}
    </div>
  );
}

export function EntityChoiceGroup({
  caption,
  isLoading = false,
  children,
}: {
  caption: string;
  /** More may come. */
  isLoading?: boolean;
  children: ReactNode;
}) {
  // Unique per group, so that several captioned groups on one page each get their own label.
  const captionId = useId();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a group of menu items, not of fields
    <div role="group" aria-labelledby={captionId} className="vr-entity-group">
      <p className="vr-overline">
        <span id={captionId}>{caption}</span>
        {isLoading && <Spinner size={11} />}
      </p>
      {children}
    </div>
  );
}

/** A pick closes the menu. */
export function EntityChoiceList({
  entities,
  onPick,
}: {
  entities: readonly EntityChoice[];
  onPick: (entity: EntityChoice) => void;
}) {
  const close = useMenuClose();
  // Returns bare buttons without a wrapper; the caller decides what surrounds them.
  return entities.map(({ id, name }) => (
    <button
      key={id}
      type="button"
      role="menuitem"
      className="vr-menu-row"
      onClick={() => {
        close(); // first: it gives the focus back
        onPick({ id, name });
      }}
    >
      <span className="vr-menu-row-text">
        <b className="vr-cut" title={name}>
          {name}
        </b>
        <span className="vr-mono vr-cut" title={id}>
          {id}
        </span>
      </span>
    </button>
  ));
}
