/*
 * Draws the review tab for a claimed case and passes what the reviewer does on to the desk. The
 * entity is read by a hook and deferred, and the name, facts, proposal and body are all derived
 * from it. Until it is there, the header makes do with the case's entity id, and a placeholder or
 * the reading error stands in for the body. Switching, refreshing and resolving belong to the
 * desk; the only state kept here is the number of the reading round.
 */
import { ChevronLeft } from 'lucide-react';
import { useDeferredValue, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { summarize } from '../../../../shared/record-fields.ts';
import { PlaceholderBars } from '../../../components/PlaceholderBars.tsx';
import { PageHeader } from '../../../components/page/PageHeader.tsx';
import { PageLayout } from '../../../components/page/PageLayout.tsx';
import { Pager } from '../../../components/page/Pager.tsx';
import { ViewState } from '../../../components/ui/ViewState.tsx';
import { formatAge } from '../../../lib/format-age.ts';
import { useTicker } from '../../../lib/use-ticker.ts';
import { useCountText } from '../../../providers/use-count-text.ts';
import { hasDeferredJoin, isManualCase } from '../../../review/case-entities.ts';
import { caseGoldenRecord, caseLinks } from '../../../review/case-facts.ts';
import { ReviewActionsProvider } from '../../../review/decisions/ReviewActionsProvider.tsx';
import type { ReviewCase, ReviewEngine } from '../../../review/engine.ts';
import { useEntityFactItems } from '../../exploration/entity-facts.tsx';
import { useExplorationWorkspace } from '../../workspace/ExplorationWorkspaceProvider.tsx';
import { useShowInRoute } from '../../workspace/use-tab-actions.ts';
import { ReviewCaseBody } from '../ReviewCaseBody.tsx';
import './ClaimedCase.css';
import { DeskMessages } from './DeskMessages.tsx';
import { proposalOf } from './proposal.ts';
import type { DeskState, ReviewDesk } from './review-desk.ts';
import { orderedQueue } from './review-queue.ts';
import { useReviewCaseEntity } from './use-review-case-entity.ts';
import { useReviewHeaderMenu } from './use-review-header-menu.tsx';

/** The review tab while a case is claimed: what it is about, and the way to its neighbours. */
export function ClaimedCase({
  desk,
  state,
  reviewCase,
  engine,
}: {
  desk: ReviewDesk;
  state: DeskState;
  reviewCase: ReviewCase;
  engine: ReviewEngine;
}) {
  const { t } = useTranslation();
  const countText = useCountText();
  const { config } = engine;
  // Grows with each refresh. It is an argument of the entity hook, which can tell by it that
  // another reading is wanted.
  const [round, setRound] = useState(0);
  const read = useReviewCaseEntity(engine, reviewCase, round);
  // A large entity takes a while to draw: deferred, its parts are drawn in turns, between which the page answers clicks.
  const entity = useDeferredValue(read.entity, null);
  // Where the records map to entities, each entity is listed once: values of e1, e1, e2 give e1
  // and e2. Without such a map it is the entity's own id, and before the entity is there the list
  // is empty.
  const entityIds = entity?.entityOf ? [...new Set(entity.entityOf.values())] : entity ? [entity.id] : [];
  const golden = useMemo(() => entity && caseGoldenRecord(reviewCase, entity, config), [reviewCase, entity, config]);
  // `||` also passes over an empty summary, so the title falls back to the id and is not left
  // blank.
  const entityName = (golden && summarize(golden, config)) || reviewCase.entityID;
  // The number of entities is told only for a manual case that spans more than one.
  const meta = useEntityFactItems(entity, [
    countText('review.detail.weakLinks', caseLinks(reviewCase).length),
    ...(hasDeferredJoin(reviewCase) ? [t('review.detail.joinDeferred')] : []),
    ...(isManualCase(reviewCase) && entityIds.length > 1
      ? [countText('review.detail.entities', entityIds.length)]
      : []),
  ]);
  // The case's own entity id steps in for an empty list, so the menu can open something while the
  // entity is still loading. The count given to the menu is at least 1 for the same reason.
  const openEntities = useOpenEntities(entityIds.length > 0 ? entityIds : [reviewCase.entityID]);
  const action = useReviewHeaderMenu({
    ...state,
    onRefresh() {
      // Two things are renewed: the desk's own state and, through the new round, the entity shown
      // here.
      desk.refresh();
      setRound(round + 1);
    },
    entities: { count: Math.max(entityIds.length, 1), onOpen: openEntities },
  });
  // Needs both a preset and the entity, and is null until then. Memoized, it stays the same object
  // for the provider as long as its inputs do.
  const proposal = useMemo(
    () => (entity && state.preset ? proposalOf(state.preset, reviewCase, entity) : null),
    [state.preset, reviewCase, entity],
  );
  // An entity that is there takes precedence over a reading error, so the error is shown only in
  // place of a missing entity.
  return (
    <PageLayout
      header={
        <>
          <Switcher desk={desk} state={state} reviewCase={reviewCase} />
          <PageHeader
            overline={t('review.detail.kicker')}
            title={entityName}
            isEntity
            {...(entity ? { meta } : { description: t('exploration.tabs.loadingEntity') })}
            action={action}
          />
        </>
      }
    >
      <DeskMessages state={state} records={entity?.records} config={config}>
        {entity ? (
          <ReviewActionsProvider reviewCase={reviewCase} proposal={proposal} entityOf={entity.entityOf}>
            <ReviewCaseBody
              entity={entity}
              config={config}
              busy={state.busy}
              onCancel={() => void desk.switchTo(null)}
              onApply={(verdicts, note) => void desk.resolve({ verdicts, note, entity, entityName })}
            />
          </ReviewActionsProvider>
        ) : read.error ? (
          <ViewState kind="error">{t('exploration.tabs.failedLoadEntity', { message: read.error })}</ViewState>
        ) : (
          <PlaceholderBars />
        )}
      </DeskMessages>
    </PageLayout>
  );
}

/**
 * The age of the case is worked out from the ticker's time, so this sets how far the text may lag
 * behind.
 */
const AGE_REREAD_MS = 30_000;

/** Back to the queue, or to the case before or after this one. */
function Switcher({ desk, state, reviewCase }: { desk: ReviewDesk; state: DeskState; reviewCase: ReviewCase }) {
  const { t } = useTranslation();
  const now = useTicker(AGE_REREAD_MS);
  const order = orderedQueue(state.heldCases, state.cases);
  // This is -1 for a case that isn't in the list. The pager then shows position 0, "next" leads to
  // the first case and "previous" does nothing.
  const at = order.findIndex(({ id }) => id === reviewCase.id);
  // Beyond either end the index finds nothing and the click has no effect: with three cases, a
  // step forward from the last looks at index 3.
  const step = (by: 1 | -1) => {
    const neighbour = order[at + by];
    if (neighbour) void desk.switchTo(neighbour);
  };
  // The age is held at zero or above, as the local clock may run behind the time at which the case
  // was created.
  return (
    <div className="vr-case-switcher">
      <Pager
        action={{ label: t('review.detail.backToQueue'), icon: ChevronLeft, onClick: () => void desk.switchTo(null) }}
        current={at + 1}
        total={order.length}
        onPrevious={() => step(-1)}
        onNext={() => step(1)}
        previousLabel={t('review.detail.previousCase')}
        nextLabel={t('review.detail.nextCase')}
        disabled={state.busy}
      />
      {t('review.detail.inQueue', { age: formatAge(t, Math.max(now - Date.parse(reviewCase.createdAt), 0)) })}
    </div>
  );
}

/**
 * Opens all the entities but shows only the last one. For an empty list `at(-1)` would be
 * undefined, which the caller prevents by passing at least one id.
 */
function useOpenEntities(entityIds: readonly string[]): () => void {
  const { openEntities } = useExplorationWorkspace();
  const showInRoute = useShowInRoute();
  return () => {
    openEntities(entityIds, 'review');
    showInRoute(entityIds.at(-1));
  };
}
