import { useEffect, useMemo } from 'react';
import { computeGoldenRecord } from '../../../shared/golden-record.ts';
import { type Entity, summarize } from '../../../shared/record-fields.ts';
import {
  useActiveConnection,
  useConnectionSchemaConfig,
  useConnectionSearchConfig,
  useConnectionStorageKey,
} from '../../lib/active-connection.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { suggestSearchParams } from '../../lib/suggested-search.ts';
import { useExplorationWorkspace } from './workspace/ExplorationWorkspaceProvider.tsx';

/** The longest label that is stored. */
const MAX_LABEL_LENGTH = 160;

/** Names the tab of the entity that the user looks at, and puts it among the recent ones. */
export function useRememberEntity(entity: Entity | null): void {
  const connection = useActiveConnection();
  const storageKey = useConnectionStorageKey();
  const recordConfig = useConnectionSchemaConfig();
  const searchConfig = useConnectionSearchConfig();
  const { setEntityMeta } = useExplorationWorkspace();
  const type = connection.kind === 'local' ? connection.profile.useCaseId : undefined;

  const golden = useMemo(
    () => (entity && recordConfig ? computeGoldenRecord(entity.records, recordConfig) : null),
    [entity, recordConfig],
  );
  const id = entity?.id;
  const recordCount = entity?.records.length ?? 0;
  const label = golden && recordConfig && id ? summarize(golden, recordConfig) || id : '';
  // Compared as text: an entity read again with the same content is not written again.
  const searchText =
    golden && recordConfig ? JSON.stringify(suggestSearchParams(golden, recordConfig, searchConfig)) : undefined;

  useEffect(() => {
    if (id && label) setEntityMeta(id, { name: label.slice(0, MAX_LABEL_LENGTH), type, recordCount });
  }, [id, label, type, recordCount, setEntityMeta]);

  useEffect(() => {
    if (!storageKey || !id || !label) return;
    vandrelBridge()
      .recentEntity.set(storageKey, {
        entityId: id,
        recordCount,
        displayLabel: label.slice(0, MAX_LABEL_LENGTH),
        openedAt: Date.now(),
        ...(searchText && { searchParams: JSON.parse(searchText) }),
      })
      .catch(() => {}); // the list of recent entities is a convenience
  }, [storageKey, id, label, recordCount, searchText]);
}
