/*
 * Renders one card that switches between the diagrams of an entity, along with a panel that
 * explains matches and one for cluster health. DiagramsCard holds the mode; the card's view
 * choice, agents' requests and the start of picking all change it through the same setter. The
 * mode selects an entry of DIAGRAM_VIEWS, whose flags switch the match and health hooks on or off.
 * Records go through useReviewPart, and its result feeds the diagram and the health overlay, while
 * match explanations work on the full entity. An error boundary around the card swaps in a
 * substitute with a retry button.
 */
import { CatchBoundary } from '@tanstack/react-router';
import { lazy, type RefObject, Suspense, useEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { ENTITY_DIAGRAM_MODES, type EntityDiagramMode, hasDiagramPicture } from '../../../../shared/diagram-modes.ts';
import { computeGoldenRecord, entitySources } from '../../../../shared/golden-record.ts';
import type { Entity } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { DiagramCard } from '../../../components/diagram-card/DiagramCard.tsx';
import { RetryButton } from '../../../components/ui/RetryButton.tsx';
import { ViewState } from '../../../components/ui/ViewState.tsx';
import { scrollBehavior } from '../../../lib/motion.ts';
import { useCaptureTarget } from '../../../lib/pictures/use-capture-target.ts';
import { useRequests } from '../../../lib/steering/table-steering.ts';
import { useReviewedLinks, useReviewFocus } from '../../../review/decisions/context.ts';
import { useClusterHealthOverlay } from '../ClusterHealth/use-cluster-health-overlay.ts';
import { Placeholder } from '../drawing/Placeholder.tsx';
import { useMatchExplainer } from '../MatchExplainer/use-match-explainer.ts';
import { entityDiagramModes } from './controllers.ts';
import { DiagramProviders } from './DiagramProviders.tsx';
import { DIAGRAM_VIEWS, type DiagramText } from './diagram-views.ts';
import { ReviewPartPicker } from './ReviewPartPicker.tsx';
import { useDiagramAttributes } from './use-diagram-attributes.ts';
import { useReviewPart } from './use-review-part.ts';

/**
 * React's lazy needs a module with a default export, so the named export is wrapped as one. The
 * import starts when the panel is first rendered.
 */
const MatchExplainerPanel = lazy(async () => ({
  default: (await import('../MatchExplainer/MatchExplainerPanel.tsx')).MatchExplainerPanel,
}));
const ClusterHealthPanel = lazy(async () => ({
  default: (await import('../ClusterHealth/ClusterHealthPanel.tsx')).ClusterHealthPanel,
}));

const FIRST_MODE = 'overview';
/** While a case is decided, it shows the links under review and leads the list. */
const REVIEW_MODE: EntityDiagramMode = 'detailed';
/**
 * In px, for the cards without a diagram: the one after an error and the one without records.
 */
const EMPTY_HEIGHT = 380;
/** In lower windows the review graph begins smaller, so that the question under it is in sight in each case. */
const LOW_WINDOW = 1080;
const LOW_HEIGHT = 240;

export interface EntityDiagramsProps {
  /**
   * With all its records, even where viewEntity leaves some out. Match explanations, the ranking
   * of fields and the layout edges of a review rest on this one.
   */
  entity: Entity;
  /** The entity as it is to be drawn, where a filter has taken records out. */
  viewEntity?: Entity | undefined;
  config: SchemaConfig;
  /** The id under which agents steer the card and take pictures of it. */
  mcpEntityId?: string | undefined;
  initialMode?: EntityDiagramMode | undefined;
}

/** One card for all diagrams of an entity. Where one fails, the rest of the page stays. */
export function EntityDiagrams(props: EntityDiagramsProps) {
  // A different entity object changes the reset key, so the boundary drops the error and renders
  // the card again without a click on retry.
  return (
    <CatchBoundary getResetKey={() => props.entity} errorComponent={FailedDiagrams}>
      <DiagramsCard {...props} />
    </CatchBoundary>
  );
}

/**
 * JavaScript can throw any value, so one that is no Error is turned into a string for the detail.
 */
function FailedDiagrams({ error, reset }: { error: unknown; reset: () => void }) {
  const { t } = useTranslation();
  return (
    <DiagramCard title={t('exploration.diagrams.headLabel')}>
      <div className="vr-diagram-placeholder" style={{ height: EMPTY_HEIGHT }}>
        <ViewState
          kind="error"
          detail={error instanceof Error ? error.message : String(error)}
          action={<RetryButton onClick={reset} />}
        >
          {t('exploration.diagrams.failed')}
        </ViewState>
      </div>
    </DiagramCard>
  );
}

function DiagramsCard({ entity, viewEntity = entity, config, mcpEntityId, initialMode }: EntityDiagramsProps) {
  const { t } = useTranslation();
  // A request that an agent left before the card was mounted wins over initialMode, and that wins
  // over the first mode. The initializer runs on mount only, so a later change of initialMode does
  // nothing here.
  const [wanted, setMode] = useState(
    () => (mcpEntityId && entityDiagramModes.getPending(mcpEntityId)?.value) || initialMode || FIRST_MODE,
  );
  // The type isn't checked at run time, so the state may hold a value that is no known mode. It
  // would find no entry in DIAGRAM_VIEWS and break the destructuring below; the first mode stands
  // in for it.
  const mode = ENTITY_DIAGRAM_MODES.includes(wanted) ? wanted : FIRST_MODE;
  const { Diagram, loadingText, height, ...view } = DIAGRAM_VIEWS[mode];
  const card = useRef<HTMLElement>(null);
  useSteering(mcpEntityId, mode, setMode, card);

  const { reviewing } = useReviewedLinks();
  const { picking } = useReviewFocus();
  useShownForPicking(picking !== null, setMode, card);
  const { shown, ...reviewPart } = useReviewPart(viewEntity, mode);
  // Without a chosen part, the golden record and the sources are computed from all records,
  // including those that a filter took out of the drawing. With a part, they are computed from the
  // records of that part.
  const { records } = reviewPart.part === null ? entity : shown;
  const golden = useMemo(() => computeGoldenRecord(records, config), [records, config]);
  const sources = useMemo(() => entitySources(records), [records]);
  const attributes = useDiagramAttributes({ entity, config, mode, steeredAs: mcpEntityId });
  // Null until the user chooses. Then a review passes false to the diagram, and otherwise null is
  // passed on. The state lives here and not in a diagram, so a choice outlasts a change of mode.
  const [groupsCliques, setGroupsCliques] = useState<boolean | null>(null);
  const hasRecords = shown.records.length > 0;
  // Hooks can't be called conditionally, so this one runs in each render and its second argument
  // switches it. It stays off where there is nothing to draw or the view has no explainsMatches.
  const match = useMatchExplainer(entity, hasRecords && view.explainsMatches === true);
  const isReviewGraph = reviewing && mode === REVIEW_MODE;
  const isLow = useIsLowWindow();
  // The views with marksWeakPoints are detailed and chord. While a case is reviewed, detailed is
  // the review graph and doesn't offer the overlay, which leaves chord.
  const health = useClusterHealthOverlay(shown, {
    isOffered: !isReviewGraph,
    isDrawn: hasRecords && view.marksWeakPoints === true,
  });

  // A Set keeps the first of two equal entries, so the review mode moves to the front without
  // appearing twice: overview, detailed, chord would become detailed, overview, chord.
  const modes = reviewing ? [...new Set([REVIEW_MODE, ...ENTITY_DIAGRAM_MODES])] : ENTITY_DIAGRAM_MODES;
  // During a review, the detailed mode takes its title, hint and label from the "review" texts;
  // the other modes keep those under their own id.
  const text = (id: EntityDiagramMode, key: DiagramText) =>
    t(`exploration.diagrams.${reviewing && id === REVIEW_MODE ? 'review' : id}.${key}`);
  return (
    <DiagramProviders match={match} health={health}>
      <DiagramCard
        ref={card}
        surface="entity"
        title={text(mode, 'kicker')}
        description={text(mode, 'hint')}
        views={{
          items: modes.map((id) => ({ id, label: text(id, 'label'), hint: text(id, 'hint') })),
          value: mode,
          // The cast holds because the ids on offer are built from modes.
          onChange: (id) => setMode(id as EntityDiagramMode),
          headLabel: t('exploration.diagrams.headLabel'),
        }}
        {...(hasDiagramPicture(mode) && { export: { filenamePrefix: 'exploration', mode } })}
        {...(view.isResizable && { resize: { id: mode, height: isReviewGraph && isLow ? LOW_HEIGHT : undefined } })}
        {...(reviewPart.parts && {
          controls: (
            <ReviewPartPicker parts={reviewPart.parts} value={reviewPart.part} onChange={reviewPart.onChange} />
          ),
        })}
      >
        {hasRecords ? (
          <Suspense
            fallback={<Placeholder height={height} isLoading text={t(`exploration.diagrams.${loadingText}`)} />}
          >
            <Diagram
              entity={shown}
              config={config}
              {...attributes}
              cliques={{ isGrouped: groupsCliques ?? (reviewing ? false : null), onChange: setGroupsCliques }}
              layoutEdges={reviewing ? entity.edges : undefined}
              golden={golden}
              sources={sources}
            />
          </Suspense>
        ) : (
          <Placeholder
            height={EMPTY_HEIGHT}
            text={t(
              `exploration.diagrams.${entity.records.length === 0 ? 'noRecordsToDisplay' : 'noRecordsMatchFilter'}`,
            )}
          />
        )}
      </DiagramCard>
      <Suspense fallback={null}>
        {match.enabled && <MatchExplainerPanel entity={entity} config={config} />}
        {health.health && <ClusterHealthPanel entity={shown} config={config} health={health.health} />}
      </Suspense>
    </DiagramProviders>
  );
}

function useIsLowWindow(): boolean {
  // The snapshot is a boolean, so a resize renders the card again only when the height crosses the
  // limit: 1079 px is low, 1080 px is not.
  return useSyncExternalStore(onResize, () => window.innerHeight < LOW_WINDOW);
}

/**
 * Stands outside the component to keep its identity. With a new function in each render,
 * useSyncExternalStore would unsubscribe and subscribe again each time.
 */
function onResize(listener: () => void): () => void {
  window.addEventListener('resize', listener);
  return () => window.removeEventListener('resize', listener);
}

/** Brings the review graph into view when a click there is to choose a record. */
function useShownForPicking(
  isPicking: boolean,
  setMode: (mode: EntityDiagramMode) => void,
  card: RefObject<HTMLElement | null>,
): void {
  // Runs when isPicking turns true, not in each render while it stays true, so a user who changes
  // the mode during picking isn't pulled back. This relies on setMode and card keeping their
  // identity, as values from useState and useRef do.
  useEffect(() => {
    if (!isPicking) return;
    setMode(REVIEW_MODE);
    card.current?.scrollIntoView({ behavior: scrollBehavior(), block: 'start' });
  }, [isPicking, setMode, card]);
}

/** Lets agents choose the mode, know it, and take a picture of the card. */
function useSteering(
  entityId: string | undefined,
  mode: EntityDiagramMode,
  setMode: (mode: EntityDiagramMode) => void,
  card: RefObject<HTMLElement | null>,
): void {
  useRequests(entityDiagramModes, entityId ?? '', setMode);
  // On a change of mode, React first runs the cleanup with the old id and mode, then reports the
  // new one. On unmount only the cleanup runs, so the controller doesn't go on naming a card that
  // is gone.
  useEffect(() => {
    if (!entityId) return;
    entityDiagramModes.setActive(entityId, mode);
    return () => entityDiagramModes.clearActive(entityId, mode);
  }, [entityId, mode]);
  // Memoized so that the capture hook gets the same object until the id or the mode changes. It is
  // null for a card without an id and for a mode without a picture.
  const shown = useMemo(
    () => (entityId && hasDiagramPicture(mode) ? ({ kind: 'entity', entityId, mode } as const) : null),
    [entityId, mode],
  );
  useCaptureTarget(shown, card);
}
