/*
 * Turns a workspace tab into the icon, name and title that stand for it, with a case for each kind
 * of tab. Simple kinds go through a helper that reuses the name as title unless it gets another
 * one. Tabs of entities and batches can also carry a short form of their id. The translate
 * function is passed in, so no hook is needed here.
 */
import type { TFunction } from 'i18next';
import {
  Building2,
  Cloud,
  Database,
  GitCompareArrows,
  Layers,
  ListChecks,
  type LucideIcon,
  Search,
  ShieldQuestionMark,
  Upload,
  User,
} from 'lucide-react';
import type { WorkspaceTab } from '../../../shared/ipc-contracts/workspace.ts';
import { fileStem, humanizeName } from '../../lib/file-names.ts';

export interface TabPresentation {
  icon: LucideIcon;
  name: string;
  /** A short id that tells it from a namesake. */
  idChip?: string | undefined;
  title: string;
}

/** The part of an id that people can tell apart: what stands behind the first "_". */
export const shortId = (id: string) => id.slice(id.indexOf('_') + 1);

/** What the tab strip shows of a tab. */
export function presentTab(tab: WorkspaceTab, t: TFunction): TabPresentation {
  const text = (key: string, values: Record<string, string> = {}) => t(`exploration.tabStrip.${key}`, values);
  const plain = (icon: LucideIcon, name: string, title = name) => ({ icon, name, title });
  switch (tab.kind) {
    case 'entity': {
      // A tab without a use case gets the cloud; with one, every value but 'company' gets the
      // person icon.
      const icon = !tab.useCaseId ? Cloud : tab.useCaseId === 'company' ? Building2 : User;
      const { entityId, name = entityId } = tab;
      // Cuts at the first "_" only: "ent_a_1" gives "a_1". An id without "_" stays whole, since
      // indexOf gives -1 and the slice then begins at 0.
      const idChip = shortId(entityId);
      const title = name === entityId ? name : `${name} (${entityId})`;
      // A name that ends with the chip's text, as the bare id does when it stands in for the name,
      // would show the same characters twice. Spreading false adds no property.
      return { icon, name, title, ...(!name.endsWith(idChip) && { idChip }) };
    }
    case 'batch': {
      const { batchId, fileName } = tab;
      if (fileName)
        return { icon: Database, idChip: shortId(batchId), name: fileName, title: `${fileName} (${batchId})` };
      return { icon: Database, idChip: shortId(batchId), name: text('batchImport'), title: batchId };
    }
    case 'batch-import':
      return plain(Upload, text('newImport'), text('newBatchImport'));
    case 'batch-search': {
      if (!tab.fileName) return plain(Search, text('newScreening'));
      // A list's name has no extension: what follows a dot in it belongs to it.
      const name = humanizeName(tab.listId ? tab.fileName : fileStem(tab.fileName));
      // The name is made readable, while the title keeps the file name as it was stored.
      return plain(Search, text('screeningName', { name }), tab.fileName);
    }
    case 'screening':
      return plain(ListChecks, text('screening'));
    case 'sample-import':
      return plain(Upload, text('sampleData'), text('importingSampleData'));
    case 'explore':
      // Params tell a search that was run from the empty start page; an empty label falls back to
      // a general name.
      return tab.params
        ? plain(Search, tab.label || text('newSearch'))
        : plain(Search, text('search'), t('exploration.workspace.emptyHeading'));
    case 'data':
    case 'external-datasets':
      return plain(Layers, text('datasets'), text('importedDatasets'));
    case 'compare': {
      const { leftId, rightId, leftName, rightName } = tab;
      // Where a name is missing, the short id stands in for it in the name and the full id in the
      // title.
      return plain(
        GitCompareArrows,
        text('compareName', { a: leftName || shortId(leftId), b: rightName || shortId(rightId) }),
        text('compareTitle', { a: leftName || leftId, b: rightName || rightId }),
      );
    }
    case 'review':
      return plain(ShieldQuestionMark, text('review'), text('reviewTitle'));
  }
}
