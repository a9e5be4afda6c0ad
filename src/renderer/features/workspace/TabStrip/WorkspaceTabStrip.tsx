/*
 * Draws the open tabs as an ARIA tablist that scrolls sideways, with a button at an edge while
 * more lies beyond it. Tabs and the active id come from the workspace context; activating and
 * closing go to the parent's callbacks. Each tab takes its icon and texts from presentTab and
 * scrolls itself into view while active. A close by key also leaves the tab's id in a ref, by
 * which an effect later puts the focus on the selected tab.
 */
import { ChevronLeft, ChevronRight, X } from 'lucide-react';
import { type KeyboardEvent, type MouseEvent, type ReactNode, useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { WorkspaceTab } from '../../../../shared/ipc-contracts/workspace.ts';
import { useExplorationWorkspace } from '../ExplorationWorkspaceProvider.tsx';
import { presentTab } from '../tab-kinds.ts';
import { isPreviewTab } from '../workspace-state.ts';
import './TabStrip.css';
import { useShownInStrip, useStripScroll } from './use-strip-scroll.ts';

interface TabStripProps {
  onActivate: (tab: WorkspaceTab) => void;
  onClose: (tab: WorkspaceTab) => void;
}

/**
 * The id that a tab's panel must carry for aria-controls to find it; only the active tab refers to
 * one.
 */
export const panelId = (tabId: string) => `panel-${tabId}`;

export function WorkspaceTabStrip({ onActivate, onClose }: TabStripProps) {
  const { t } = useTranslation();
  const { tabs, activeTabId } = useExplorationWorkspace();
  const strip = useRef<HTMLDivElement>(null);
  const { canScrollLeft, canScrollRight, scroll } = useStripScroll(strip, tabs.length);
  // The tab that a key asked to close. Noting it needs no render, so it is a ref.
  const closedByKey = useRef<string>(null);
  useEffect(() => {
    // While the tab is still listed, the id is kept and the focus stays where it is. A close by
    // mouse notes nothing, so by itself it moves no focus.
    if (closedByKey.current === null || tabs.some(({ id }) => id === closedByKey.current)) return;
    closedByKey.current = null;
    strip.current?.querySelector<HTMLElement>('[aria-selected=true]')?.focus(); // the next key may close that one too
  }, [tabs]);

  return (
    <div className="vr-tab-strip">
      {canScrollLeft && (
        <ScrollButton label={t('exploration.tabStrip.scrollLeft')} onClick={() => scroll(-1)}>
          <ChevronLeft aria-hidden />
        </ScrollButton>
      )}
      <div ref={strip} className="vr-tabs" role="tablist">
        {tabs.map((tab) => (
          <StripTab
            key={tab.id}
            tab={tab}
            isActive={tab.id === activeTabId}
            onActivate={() => onActivate(tab)}
            onClose={() => onClose(tab)}
            onCloseByKey={() => {
              // Noted before the close, so that the effect finds it as soon as the list changes.
              closedByKey.current = tab.id;
              onClose(tab);
            }}
          />
        ))}
      </div>
      {canScrollRight && (
        <ScrollButton label={t('exploration.tabStrip.scrollRight')} onClick={() => scroll(1)}>
          <ChevronRight aria-hidden />
        </ScrollButton>
      )}
    </div>
  );
}

function StripTab({
  tab,
  isActive,
  onActivate,
  onClose,
  onCloseByKey,
}: {
  tab: WorkspaceTab;
  isActive: boolean;
  onActivate: () => void;
  onClose: () => void;
  onCloseByKey: () => void;
}) {
  const { t } = useTranslation();
  const element = useRef<HTMLDivElement>(null);
  useShownInStrip(element, isActive);

  const { icon: Icon, name, idChip, title } = presentTab(tab, t);
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const { currentTarget: own, key } = event;
    // Keys pressed on the close button bubble up to here. Without this check, Enter there would
    // activate the tab instead of pressing the button.
    if (event.target !== own) return;
    // Arrows move only the focus; Enter or Space then activates. At either end the neighbour is
    // null and the focus stays.
    const focus = (neighbour: Element | null) => () => (neighbour as HTMLElement | null)?.focus();
    const act = {
      Enter: onActivate,
      ' ': onActivate,
      Delete: onCloseByKey,
      Backspace: onCloseByKey,
      ArrowLeft: focus(own.previousElementSibling),
      ArrowRight: focus(own.nextElementSibling),
    }[key];
    // Other keys, such as Tab, keep what the browser does with them.
    if (!act) return;
    event.preventDefault();
    act();
  };
  // The middle button would start scrolling by the pointer, and its click arrives as "auxclick".
  const onMiddleButton = (event: MouseEvent, act?: () => void) => {
    // Button 1 is the middle one; the right button fires auxclick too and must not close the tab.
    // Mouse down passes no act, so it only stops the scrolling.
    if (event.button !== 1) return;
    event.preventDefault();
    act?.();
  };

  return (
    <div
      ref={element}
      role="tab"
      aria-selected={isActive}
      aria-controls={isActive ? panelId(tab.id) : undefined}
      tabIndex={isActive ? 0 : -1}
      className="vr-tab"
      data-preview={isPreviewTab(tab) || undefined}
      title={title}
      onClick={onActivate}
      onKeyDown={onKeyDown}
      onMouseDown={(event) => onMiddleButton(event)}
      onAuxClick={(event) => onMiddleButton(event, onClose)}
    >
      <Icon aria-hidden />
      <span className="vr-cut">{name}</span>
      {idChip && <small>{idChip}</small>}
      <button
        type="button"
        tabIndex={-1}
        aria-label={t('exploration.tabStrip.closeTab', { name })}
        onClick={(event) => {
          // Otherwise the click would also reach the tab around the button and activate what is
          // being closed.
          event.stopPropagation();
          onClose();
        }}
      >
        <X aria-hidden />
      </button>
    </div>
  );
}

function ScrollButton({ label, onClick, children }: { label: string; onClick: () => void; children: ReactNode }) {
  return (
    <button type="button" className="vr-tab-scroll" tabIndex={-1} aria-label={label} title={label} onClick={onClick}>
      {children}
    </button>
  );
}
