import { useMemo } from 'react';
import type { Entity } from '../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import type { ReviewEntity } from '../../review/case-entities.ts';
import { actionLinkEdges } from '../../review/decisions/actions.ts';
import { useReviewedLinks, useReviewFocus, useReviewSteps } from '../../review/decisions/context.ts';
import type { LinkVerdict } from '../../review/engine.ts';
import { splitComponents } from '../../review/impact.ts';
import { ReviewHistoryPanel } from '../../review/ReviewHistory/ReviewHistoryPanel.tsx';
import { ReviewSplitProvider } from '../../review/split.tsx';
import { EntityDiagrams } from '../diagrams/EntityDiagrams/EntityDiagrams.tsx';
import { RecordsTable } from '../exploration/RecordsTable/RecordsTable.tsx';
import { DecisionBar } from './ReviewActions/DecisionBar.tsx';
import { ReviewActions } from './ReviewActions/ReviewActions.tsx';
import './ReviewCaseBody.css';

/** All that a claimed case is decided by, and the decision. */
export function ReviewCaseBody({
  entity,
  config,
  busy,
  onCancel,
  onApply,
}: {
  entity: ReviewEntity;
  config: SchemaConfig;
  busy: boolean;
  onCancel: () => void;
  onApply: (verdicts: readonly LinkVerdict[], note: string) => void;
}) {
  const { actions, unkeptLinks, openLinks } = useReviewedLinks();
  // A link under review that is no edge yet is drawn too, and holds its records together once it is kept.
  const drawn = useMemo(() => {
    const links = actionLinkEdges(actions, entity.edges);
    return links.length === 0 ? entity : { ...entity, edges: [...entity.edges, ...links] };
  }, [entity, actions]);
  const split = useMemo(
    () => ({ parts: splitComponents(drawn.records, drawn.edges, unkeptLinks, openLinks) }),
    [drawn, unkeptLinks, openLinks],
  );
  return (
    <ReviewSplitProvider value={split}>
      <div className="vr-review-case">
        <EntityDiagrams entity={entity} viewEntity={drawn} config={config} initialMode="detailed" />
        <LinkedRecords entity={entity} config={config} />
        <ReviewActions entity={entity} config={config} busy={busy} />
        {/* For the keys it follows the question; it is shown at the end. */}
        <DecisionBar busy={busy} onCancel={onCancel} onApply={onApply} />
        <ReviewHistoryPanel entity={entity} config={config} />
      </div>
    </ReviewSplitProvider>
  );
}

/** The records that are linked to the one that was clicked. */
function LinkedRecords({ entity, config }: { entity: Entity; config: SchemaConfig }) {
  const { linkedRecord } = useReviewFocus();
  const { closeLinkedRecords } = useReviewSteps();
  return (
    linkedRecord && (
      <RecordsTable
        entity={entity}
        config={config}
        linkedTo={linkedRecord}
        onFiltersCleared={closeLinkedRecords}
        steeringScope={`review:${entity.id}`}
      />
    )
  );
}
