/*
 * Shows the card in which links are decided one by one, with a pager over the links and, after
 * them, the draft. Where the reviewer is and what has been decided comes from the review hooks,
 * and the buttons only send steps back to them. A verdict given in `Question` thus returns as new
 * verdicts and parts, from which the hint beside the question and the warnings in `Exclusions` are
 * worked out again.
 */
import { Check, Plus, Unlink, X } from 'lucide-react';
import { type RefObject, useEffect, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { Card } from '../../../components/Card.tsx';
import type { ActionButton } from '../../../components/page/header-action.ts';
import { Badge } from '../../../components/ui/Badge.tsx';
import { Button } from '../../../components/ui/Button.tsx';
import { recordsById } from '../../../lib/entity-graph.ts';
import type { ReviewEntity } from '../../../review/case-entities.ts';
import type { ReviewAction } from '../../../review/decisions/actions.ts';
import { useReviewedLinks, useReviewFocus, useReviewSteps } from '../../../review/decisions/context.ts';
import { bareRecordId } from '../../../review/impact.ts';
import { useRecordPartLabels, useReviewSplit } from '../../../review/split.tsx';
import { useRuleEntries } from '../../diagrams/records/use-rule-entries.ts';
import { CompareRecords } from './CompareRecords.tsx';
import { DraftLink } from './DraftLink.tsx';
import { exclusionTexts } from './exclusion-texts.ts';
import './ReviewActions.css';

/** The links under review, one at a time, each with the comparison of its two records. */
export function ReviewActions({ entity, config, busy }: { entity: ReviewEntity; config: SchemaConfig; busy: boolean }) {
  const { t } = useTranslation();
  const { actions } = useReviewedLinks();
  const { index, active, draft } = useReviewFocus();
  const { cardRef, startDraft, setIndex } = useReviewSteps();
  // Made for all edges of the entity, so paging to another link just looks up its rule ids.
  const rules = useRuleEntries(entity.edges, config);
  const records = useMemo(() => recordsById(entity.records), [entity.records]);
  const question = useRef<HTMLDivElement>(null);
  // Runs once, after the first render. Paging or deciding within the same mount doesn't move the
  // focus from here, and without a question on the page the ref is null and nothing happens.
  useEffect(() => goOnTo(question.current), []);

  const card = {
    title: t('review.actions.overline'),
    description: t('review.actions.description'),
  };
  const createEdge: ActionButton = {
    label: t('review.draft.create'),
    icon: Plus,
    disabled: busy,
    onClick: startDraft,
  };
  // A draft needs the pager card below even if it is the only thing there: with no links it stands
  // at index 0, as 1 of 1.
  if (actions.length === 0 && !draft) {
    return (
      <Card {...card} ref={cardRef} action={{ kind: 'default', buttons: [createEdge] }}>
        <Exclusions entity={entity} config={config} />
        <p className="vr-no-links">{t('review.actions.noLinks')}</p>
      </Card>
    );
  }
  // The draft has the place after the last link. With 3 links it is shown at index 3, as 4 of 4;
  // at index 1 the pager says 2 of 4, and the draft waits unseen.
  const shownDraft = index >= actions.length ? draft : null;
  // A position with neither a link nor a draft draws nothing.
  if (!active && !shownDraft) return null;
  return (
    <Card
      {...card}
      ref={cardRef}
      action={{
        kind: 'pager',
        buttons: [createEdge],
        current: index + 1,
        total: actions.length + (draft ? 1 : 0),
        onPrevious: () => setIndex(index - 1),
        onNext: () => setIndex(index + 1),
        previousLabel: t('review.actions.previous'),
        nextLabel: t('review.actions.next'),
      }}
    >
      <Exclusions entity={entity} config={config} />
      {shownDraft ? (
        <DraftLink draft={shownDraft} entity={entity} records={records} rules={rules} config={config} busy={busy} />
      ) : (
        active && (
          <>
            <Question ref={question} action={active} config={config} busy={busy} />
            <CompareRecords
              ruleIds={active.link.rules.map(({ id }) => id)}
              rules={rules}
              a={records.get(bareRecordId(active.link.a))}
              b={records.get(bareRecordId(active.link.b))}
              config={config}
            />
          </>
        )
      )}
    </Card>
  );
}

/**
 * What has led to a case is gone: the keys go on from its question, unless the user is elsewhere by now. In low windows
 * the page does, too, or whoever decides a hundred cases would scroll down in each.
 */
function goOnTo(question: HTMLElement | null): void {
  // When the focused element is removed, the focus falls back to the body, which contains the
  // question. A focused field or button elsewhere doesn't contain it, and keeps the focus.
  if (!question || !document.activeElement?.contains(question)) return;
  // Without `preventScroll` the browser could scroll on its own, even where the question is in
  // full view. The element takes the focus because of its `tabIndex` of -1.
  question.focus({ preventScroll: true });
  const bar = question.closest('.vr-review-case')?.querySelector('.vr-dock');
  // With the question ending at 700 px and the dock starting at 650 px, the dock lies over it, and
  // the page scrolls. Without a dock there is nothing to be covered by.
  const isCovered = bar && question.getBoundingClientRect().bottom > bar.getBoundingClientRect().top;
  if (isCovered) question.scrollIntoView({ block: 'center' });
}

/** Said before anything is decided. Once the verdicts would join what can't be one, only that is said, in red. */
function Exclusions({ entity, config }: { entity: ReviewEntity; config: SchemaConfig }) {
  const { t } = useTranslation();
  const { exclusions } = useReviewedLinks();
  const partOf = useRecordPartLabels();
  // Two records in the same part would end up in one entity by the verdicts so far. Two that both
  // lack a label compare as equal, too.
  const joined = exclusions.filter(({ a, b }) => partOf.get(a) === partOf.get(b));
  const isJoined = joined.length > 0;
  return exclusionTexts(t, isJoined ? joined : exclusions, entity, config).map(({ text, isList }) => (
    <p key={text} role="status" className="vr-exclusion" data-joined={isJoined}>
      <Unlink aria-hidden />
      {isList ? <span title={text}>{text}</span> : text}
    </p>
  ));
}

function Question({
  ref,
  action,
  config,
  busy,
}: {
  ref: RefObject<HTMLDivElement | null>;
  action: ReviewAction;
  config: SchemaConfig;
  busy: boolean;
}) {
  const { t } = useTranslation();
  const { verdicts, linkVerdicts, keepMerges } = useReviewedLinks();
  const { decide, removeAction } = useReviewSteps();
  const { parts } = useReviewSplit();
  // True if a link was rejected and yet all records hang together through others: with links a-b,
  // b-c and a-c, rejecting a-b alone still leaves one part.
  const changesNothing = parts?.length === 1 && linkVerdicts.some(({ keep }) => !keep);
  // Undefined until decided, which is not the same as false: then neither button is pressed, while
  // false presses the rejecting one.
  const verdict = verdicts.get(action.id);
  const removeText = t('review.actions.remove');
  return (
    <div ref={ref} className="vr-review-question" tabIndex={-1} data-decided={verdict !== undefined || undefined}>
      <h3>
        {t('review.actions.verdictQuestion', { context: config.id })}
        {changesNothing && <small role="status">{`${t('review.impact.none')} · ${t('review.impact.noneSub')}`}</small>}
      </h3>
      {action.origin === 'added' && (
        <Badge variant="outline">
          {t('review.actions.addedBadge')}
          <button
            type="button"
            title={removeText}
            aria-label={removeText}
            disabled={busy}
            onClick={() => removeAction(action.id)}
          >
            <X aria-hidden />
          </button>
        </Badge>
      )}
      {[true, false].map((keep) => (
        <Button
          key={String(keep)}
          variant="outline"
          size="sm"
          className="vr-verdict"
          data-verdict={keep ? 'keep' : 'reject'}
          aria-pressed={verdict === keep}
          disabled={busy}
          onClick={() => decide(action.id, keep)}
        >
          {keep ? <Check aria-hidden /> : <X aria-hidden />}
          {t(`review.verdict.${keep ? (keepMerges(action) ? 'merge' : 'keep') : 'reject'}`)}
        </Button>
      ))}
    </div>
  );
}
