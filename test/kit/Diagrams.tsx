import { useState } from 'react';
import { largeEntity } from '../../bench/large-entity.ts';
import { Button } from '../../src/renderer/components/ui/Button.tsx';
import { EntityDiagrams } from '../../src/renderer/features/exploration/EntityDiagrams/EntityDiagrams.tsx';
import { getUseCaseConfig } from '../../src/shared/use-cases.ts';

const ENTITIES = {
  '24 records': () => largeEntity(24, 'usual'),
  '1000 records': () => largeEntity(1000, 'usual'),
  '5000 records': () => largeEntity(5000, 'usual'),
  'a clique of 300': () => largeEntity(300, 'all'),
};

/** The diagrams of an entity that no engine has to resolve first. */
export function DiagramsPage() {
  const [entity, setEntity] = useState(ENTITIES['24 records']);
  return (
    <main style={{ padding: 28 }}>
      {Object.entries(ENTITIES).map(([name, make]) => (
        <Button key={name} variant="ghost" onClick={() => setEntity(make())}>
          {name}
        </Button>
      ))}
      <EntityDiagrams entity={entity} config={getUseCaseConfig('person')} />
    </main>
  );
}
