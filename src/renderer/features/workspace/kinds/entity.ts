/*
 * Defines the entity tab. Opening one entity takes the same way as opening several: all ids go
 * into a single change of the workspace.
 */
import { Building2, Cloud, User } from 'lucide-react';
import { track } from '../../../lib/track.ts';
import { isTabAtWork } from '../tabs-at-work.ts';
import { openEntities } from '../workspace-state.ts';
import { shortId, tabKind } from './tab-kind.ts';

export const entityTabs = tabKind('entity')({
  present({ entityId, name = entityId, useCaseId }) {
    // Without a use case the icon is the cloud; any use case but company gets the person.
    const icon = !useCaseId ? Cloud : useCaseId === 'company' ? Building2 : User;
    const idChip = shortId(entityId);
    const title = name === entityId ? name : `${name} (${entityId})`;
    // The chip would only repeat a name that ends with it, as "Unit 12" does for e_12, or an id
    // that stands in for the name.
    return { icon, name, title, ...(!name.endsWith(idChip) && { idChip }) };
  },
  openers(opening) {
    const openSeveral = (entityIds: readonly string[], source?: string) => {
      // An id given twice counts once; without a source nothing is counted.
      if (source) for (const _id of new Set(entityIds)) track('Entity Opened', { source });
      const { workspace, useCaseId } = opening;
      workspace.change(openEntities(workspace.state, entityIds, { useCaseId, now: Date.now(), isAtWork: isTabAtWork }));
    };
    return {
      openEntity: (entityId: string, source?: string) => openSeveral([entityId], source),
      openEntities: openSeveral,
    };
  },
});
