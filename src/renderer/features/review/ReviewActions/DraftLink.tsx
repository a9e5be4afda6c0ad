/*
 * Lets the reviewer fill both sides of a new link, from a list or by picking in the graph. The
 * draft and the side being picked live in the review hooks: a pick goes there through
 * `setDraftRecord` or `setPicking`, and the draft comes back as a prop. Once it has both ids, an
 * effect completes it, whichever way they got there.
 */
import { X } from 'lucide-react';
import { useEffect, useEffectEvent } from 'react';
import { useTranslation } from 'react-i18next';
import type { Entity, Record as EntityRecord } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { CardBand } from '../../../components/Card.tsx';
import { Button } from '../../../components/ui/Button.tsx';
import { pairsOf } from '../../../lib/entity-graph.ts';
import { linkOfPair } from '../../../review/decisions/actions.ts';
import { useReviewFocus, useReviewSteps } from '../../../review/decisions/context.ts';
import type { DraftLink as Draft, Side } from '../../../review/decisions/review-state.ts';
import { linkPairKey } from '../../../review/impact.ts';
import type { useRuleEntries } from '../../diagrams/records/use-rule-entries.ts';
import { CompareRecords } from './CompareRecords.tsx';
import { RecordPicker } from './RecordPicker.tsx';

/** A link that the reviewer draws between any two records of the case. It is under review once both are chosen. */
export function DraftLink({
  draft,
  entity,
  records,
  rules,
  config,
  busy,
}: {
  draft: Draft;
  entity: Entity;
  records: ReadonlyMap<string, EntityRecord>;
  rules: ReturnType<typeof useRuleEntries>;
  config: SchemaConfig;
  busy: boolean;
}) {
  const { t } = useTranslation();
  const { picking } = useReviewFocus();
  const { setPicking, setDraftRecord, completeDraft, cancelDraft } = useReviewSteps();
  // Escape ends the picking in the graph and leaves the draft as it is.
  useEscape(picking !== null, () => setPicking(null));

  // An effect event sees the current `entity` without being a dependency, so new entity data with
  // the same two ids doesn't complete the draft a second time.
  const complete = useEffectEvent((a: string, b: string) => {
    const key = linkPairKey(a, b);
    // Records that an edge already joins get the link made from that pair; others get one without
    // rules.
    const pair = pairsOf(entity.edges).find((known) => known.key === key);
    completeDraft(pair ? linkOfPair(pair) : { a, b, rules: [] });
  });
  const { a, b } = draft;
  useEffect(() => {
    if (a && b) complete(a, b);
  }, [a, b]);

  const discardText = t('review.draft.discard');
  const candidatesFor = (side: Side) => {
    // The record on the other side is left out, or a link could join a record to itself. With r1
    // as `a` and no `b`, side `b` offers all but r1, and side `a` offers all.
    const other = draft[side === 'a' ? 'b' : 'a'];
    return entity.records.filter(({ id }) => id !== other);
  };
  return (
    <>
      <div className="vr-review-question">
        <h3>{t('review.draft.createTitle')}</h3>
        <Button variant="outline" size="sm" disabled={busy} onClick={cancelDraft}>
          <X aria-hidden />
          {discardText}
        </Button>
      </div>
      {picking && (
        <CardBand className="vr-picking">
          <span role="status">{t('review.draft.picking', { slot: picking.toUpperCase() })}</span>
          <Button
            variant="ghost"
            size="icon"
            title={discardText}
            aria-label={discardText}
            onClick={() => setPicking(null)}
          >
            <X aria-hidden />
          </Button>
        </CardBand>
      )}
      <CompareRecords
        ruleIds={[]}
        rules={rules}
        a={records.get(a ?? '')}
        b={records.get(b ?? '')}
        config={config}
        chooser={(side, heading) => (
          <RecordPicker
            records={candidatesFor(side)}
            config={config}
            disabled={busy}
            onPick={(recordId) => setDraftRecord(side, recordId)}
            onPickInGraph={() => setPicking(side)}
          >
            {heading}
          </RecordPicker>
        )}
      />
    </>
  );
}

/** Wherever the focus is. */
function useEscape(isOn: boolean, onEscape: () => void): void {
  // The callers pass a new function on each render; through the effect event the listener calls
  // the latest one without being attached again.
  const stop = useEffectEvent(onEscape);
  useEffect(() => {
    if (!isOn) return;
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key === 'Escape') stop();
    };
    // On the window while bubbling, so it hears keys from the whole page except those that
    // something below stops, as the panel of the record picker does.
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, [isOn]);
}
