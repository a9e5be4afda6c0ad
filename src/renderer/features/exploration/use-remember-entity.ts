import { useEffect } from 'react';
import type { GoldenRecord } from '../../../shared/golden-record.ts';
import type { Entity } from '../../../shared/record-fields.ts';
import {
  useActiveConnection,
  useConnectionSchemaConfig,
  useConnectionSearchConfig,
  useConnectionStorageKey,
} from '../../connection/active-connection.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { entityLabel } from '../../lib/entity-label.ts';
import { suggestSearchParams } from '../../lib/suggested-search.ts';
import { useExplorationWorkspace } from '../workspace/ExplorationWorkspaceProvider.tsx';

/** Names the tab of the entity that the user looks at, and puts it among the recent ones. */
export function useRememberEntity(entity: Entity | null, golden: GoldenRecord | null): void {
  const connection = useActiveConnection();
  const storageKey = useConnectionStorageKey();
  const recordConfig = useConnectionSchemaConfig();
  const searchConfig = useConnectionSearchConfig();
  const { setEntityMeta } = useExplorationWorkspace();
  const type = connection.kind === 'local' ? connection.profile.useCaseId : undefined;

  const id = entity?.id;
  const recordCount = entity?.records.length ?? 0;
  const label = golden && recordConfig && id ? entityLabel(golden, recordConfig) || id : '';
  // Compared as text: an entity read again with the same content is not written again.
  const searchText =
    golden && recordConfig ? JSON.stringify(suggestSearchParams(golden, recordConfig, searchConfig)) : undefined;

  useEffect(() => {
    if (id && label) setEntityMeta(id, { name: label, type, recordCount });
  }, [id, label, type, recordCount, setEntityMeta]);

  useEffect(() => {
    if (!storageKey || !id || !label) return;
    vandrelBridge()
      .recentEntity.set(storageKey, {
        entityId: id,
        recordCount,
        displayLabel: label,
        openedAt: Date.now(),
        ...(searchText && { searchParams: JSON.parse(searchText) }),
      })
      .catch(() => {}); // the list of recent entities is a convenience
  }, [storageKey, id, label, recordCount, searchText]);
}
