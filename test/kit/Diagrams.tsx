import { useState } from 'react';
import { largeEntity } from '../../bench/large-entity.ts';
import { Button } from '../../src/renderer/components/ui/Button.tsx';
import { EntityDiagrams } from '../../src/renderer/features/exploration/EntityDiagrams/EntityDiagrams.tsx';
import type { Entity } from '../../src/shared/record-fields.ts';
import { getUseCaseConfig } from '../../src/shared/use-cases.ts';

/** r1 to r3 are linked to each other, and so are r4 to r6; one link joins them. */
const twoTriangles = (): Entity => ({
  id: 'triangles',
  records: ['1', '2', '3', '4', '5', '6'].map((at) => ({
    id: `r${at}`,
    source: at < '4' ? 'crm' : 'webshop',
    firstName: at === '2' ? 'A.' : 'Anna',
    lastName: 'Berg',
  })),
  edges: [
    'r1:r2:MAIL',
    'r2:r3:MAIL',
    'r1:r3:MAIL',
    'r1:r3:PHONE',
    'r3:r4:PHONE',
    'r4:r5:MAIL',
    'r5:r6:MAIL',
    'r4:r6:MAIL',
  ],
});

const ENTITIES = {
  'two triangles': twoTriangles,
  '24 records': () => largeEntity(24, 'usual'),
  '1000 records': () => largeEntity(1000, 'usual'),
  '5000 records': () => largeEntity(5000, 'usual'),
  'a clique of 300': () => largeEntity(300, 'all'),
};

/** The diagrams of an entity that no engine has to resolve first. */
export function DiagramsPage() {
  const [entity, setEntity] = useState(twoTriangles);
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
