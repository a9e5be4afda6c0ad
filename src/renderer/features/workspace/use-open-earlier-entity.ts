import { useFindEarlierEntity } from '../../connection/use-entity-lookup.ts';
import { useWorkspaceOperations } from './ExplorationWorkspaceProvider.tsx';

/** Opens an entity that was named some time ago, or what it has become; `recordIds` are records of it. */
export function useOpenEarlierEntity(source: string): (entityId: string, recordIds: readonly string[]) => void {
  const { openEntity } = useWorkspaceOperations();
  const findEarlierEntity = useFindEarlierEntity();
  return (entityId, recordIds) => {
    const open = (id: string) => openEntity(id, source);
    findEarlierEntity(entityId, recordIds).then(open, () => open(entityId)); // its tab says what is wrong
  };
}
