import type { TFunction } from 'i18next';
import type { LucideIcon } from 'lucide-react';
import type { WorkspaceTab } from '../../../../shared/ipc-contracts/workspace.ts';
import type { UseCaseId } from '../../../../shared/use-cases.ts';
import type { ActiveConnection } from '../../../connection/active-connection.ts';
import type { SavedWorkspace } from '../use-saved-workspace.ts';

export type TabOf<Kind extends WorkspaceTab['kind']> = Extract<WorkspaceTab, { kind: Kind }>;

/** What the tab strip shows of a tab. */
export interface TabPresentation {
  icon: LucideIcon;
  name: string;
  /** A short id that tells it from a namesake. */
  idChip?: string | undefined;
  title: string;
}

/** What tabs are opened with. `open` and `openOne` give the id of the tab that is active then. */
export interface TabOpening {
  /** A new tab; one that is open under the same id is shown as it is. */
  open(tab: WorkspaceTab): string;
  /** For kinds of which one tab is enough. */
  openOne(tab: WorkspaceTab): string;
  readonly workspace: SavedWorkspace;
  readonly connection: ActiveConnection;
  /** Of the local profile, if one is active. */
  readonly useCaseId: UseCaseId | undefined;
}

/**
 * One kind of tab: how it is called in the strip, and what opens it. What is stored of it, and whether it outlives the
 * program, its schema tells (`src/shared/ipc-contracts/workspace.ts`); its view stands in the page's `tab-views`.
 */
export interface TabKind<Kind extends WorkspaceTab['kind'], Openers extends object> {
  present(tab: TabOf<Kind>, t: TFunction): TabPresentation;
  openers(opening: TabOpening): Openers;
}

/** Names the kind, and leaves the openers' types to be seen. */
export const tabKind =
  <Kind extends WorkspaceTab['kind']>(_kind: Kind) =>
  <Openers extends object>(definition: TabKind<Kind, Openers>): TabKind<Kind, Openers> =>
    definition;

export const plainly = (icon: LucideIcon, name: string, title = name): TabPresentation => ({ icon, name, title });

/** The part of an id that people can tell apart: what stands behind the first "_". */
export const shortId = (id: string) => id.slice(id.indexOf('_') + 1);

/** What every new tab of a kind has that may be open several times. */
export const newTab = (prefix: string) => ({
  id: `${prefix}:${Math.random().toString(36).slice(2, 10)}${Date.now().toString(36)}`,
  openedAt: Date.now(),
});

/** For tabs that are opened only to look: the next one takes their place. */
export const asPreview = (preview?: boolean) => preview && { preview: true };
