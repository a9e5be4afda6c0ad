/*
 * Shows the diagrams of one entity, picked by a button, either plainly or as part of a review.
 * Plainly, the entity goes straight to EntityDiagrams. In a review it passes through Reviewed
 * first, which adds the links of the review's actions as edges, splits the outcome into parts and
 * hands both to the diagrams. Reviewed takes its verdicts and its draft from the hooks of the
 * review context, so it is rendered inside ReviewActionsProvider.
 */
import { useMemo, useState } from 'react';
import { largeEntity } from '../../bench/large-entity.ts';
import { Button } from '../../src/renderer/components/ui/Button.tsx';
import { EntityDiagrams } from '../../src/renderer/features/diagrams/EntityDiagrams/EntityDiagrams.tsx';
import { actionLinkEdges } from '../../src/renderer/review/decisions/actions.ts';
import { useReviewedLinks, useReviewFocus, useReviewSteps } from '../../src/renderer/review/decisions/context.ts';
import { ReviewActionsProvider } from '../../src/renderer/review/decisions/ReviewActionsProvider.tsx';
import type { ReviewCase } from '../../src/renderer/review/engine.ts';
import { splitComponents } from '../../src/renderer/review/impact.ts';
import { ReviewSplitProvider } from '../../src/renderer/review/split.tsx';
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

/**
 * Keys are the button labels, values are factories: a large entity is built when its button is
 * clicked, not when the module loads. Clicking again makes a new object, so the memos in Reviewed
 * run again.
 */
const ENTITIES = {
  'two triangles': twoTriangles,
  '24 records': () => largeEntity(24, 'usual'),
  '1000 records': () => largeEntity(1000, 'usual'),
  '5000 records': () => largeEntity(5000, 'usual'),
  'a clique of 300': () => largeEntity(300, 'all'),
};

/** Asks about the link between the triangles, and about one inside. */
const reviewCase: ReviewCase = {
  id: 'c1',
  status: 'CLAIMED',
  createdAt: '2024-01-01T00:00:00Z',
  recordIDs: ['r3:2'],
  entityID: 'triangles',
  candidates: [
    {
      entityID: 'triangles',
      links: [
        { a: 'r3:2', b: 'r4', rules: [{ id: 'PHONE', score: 1 }] },
        { a: 'r3:2', b: 'r1', rules: [{ id: 'MAIL', score: 1 }] },
      ],
    },
  ],
};

/** The diagrams of an entity that no engine has to resolve first. */
export function DiagramsPage() {
  // React calls the function itself for the first render; twoTriangles() would build an entity on
  // each render and drop it.
  const [entity, setEntity] = useState(twoTriangles);
  const [isReviewed, setIsReviewed] = useState(false);
  const config = getUseCaseConfig('person');
  return (
    <main style={{ padding: 28 }}>
      {Object.entries(ENTITIES).map(([name, make]) => (
        <Button key={name} variant="ghost" onClick={() => setEntity(make())}>
          {name}
        </Button>
      ))}
      <Button variant="ghost" onClick={() => setIsReviewed(true)}>
        a review
      </Button>
      {isReviewed ? (
        <ReviewActionsProvider reviewCase={reviewCase}>
          <Reviewed entity={entity} />
        </ReviewActionsProvider>
      ) : (
        <EntityDiagrams entity={entity} config={config} />
      )}
    </main>
  );
}

function Reviewed({ entity }: { entity: Entity }) {
  // An action whose id has no entry in verdicts is printed with a question mark.
  const { actions, verdicts, unkeptLinks } = useReviewedLinks();
  const { active, draft } = useReviewFocus();
  const { decide, startDraft, setPicking, completeDraft } = useReviewSteps();
  // The given entity stays unchanged, because EntityDiagrams gets both it and this extended copy.
  // The memo keeps the copy's identity until the entity or the actions change, and the split below
  // depends on that.
  const drawn = useMemo(
    () => ({ ...entity, edges: [...entity.edges, ...actionLinkEdges(actions, entity.edges)] }),
    [entity, actions],
  );
  // Works on the drawn edges rather than the entity's own, so that links added by actions count
  // when the parts are formed.
  const split = useMemo(
    () => ({ parts: splitComponents(drawn.records, drawn.edges, unkeptLinks) }),
    [drawn, unkeptLinks],
  );
  return (
    <ReviewSplitProvider value={split}>
      <EntityDiagrams entity={entity} viewEntity={drawn} config={getUseCaseConfig('person')} initialMode="detailed" />
      <p>{actions.map(({ id, link }) => `${link.a}-${link.b} ${verdicts.get(id) ?? '?'}`).join(', ')}</p>
      {active && <Button onClick={() => decide(active.id, true)}>Keep</Button>}
      {active && <Button onClick={() => decide(active.id, false)}>Reject</Button>}
      <Button
        onClick={() => {
          // The draft is begun before its end a is picked. Once both ends are set, the button that
          // completes it appears.
          startDraft();
          setPicking('a');
        }}
      >
        Draw a link
      </Button>
      {draft?.a && draft.b && (
        <Button onClick={() => completeDraft({ a: draft.a!, b: draft.b!, rules: [] })}>Keep it</Button>
      )}
    </ReviewSplitProvider>
  );
}
