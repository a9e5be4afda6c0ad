/*
 * Docks the progress, the note and the two buttons that end a decision. It keeps no state: counts
 * and verdicts come from the review hooks, and the caller does the applying and cancelling.
 * Resolving stays disabled until all links are decided, so `onApply` isn't called from here with a
 * part of them open.
 */
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../../../shared/format.ts';
import { Dock } from '../../../components/Dock.tsx';
import { Button } from '../../../components/ui/Button.tsx';
import { Input } from '../../../components/ui/Input.tsx';
import { useReviewedLinks, useReviewFocus, useReviewNote, useReviewSteps } from '../../../review/decisions/context.ts';
import type { LinkVerdict } from '../../../review/engine.ts';
import './DecisionBar.css';

const MOST_STEPS = 6;

/** How far the decision is, and what ends it. It stays in reach wherever the page is scrolled to. */
export function DecisionBar({
  busy,
  onCancel,
  onApply,
}: {
  /**
   * Locks the note and both ending buttons, but not the jump to a link.
   */
  busy: boolean;
  onCancel: () => void;
  onApply: (verdicts: readonly LinkVerdict[], note: string) => void;
}) {
  const { t } = useTranslation();
  // `firstUndecided` is a position, and 0 is a valid one, so the jump falls back with `??`: once
  // none is left, it leads to the current link.
  const { actions, decided, allDecided, firstUndecided, linkVerdicts } = useReviewedLinks();
  const { index } = useReviewFocus();
  // `readNote` fetches the note at the click. Subscribing to it here would redraw the whole bar
  // with each letter.
  const { revealAction, readNote } = useReviewSteps();
  const total = actions.length;
  return (
    <Dock>
      <button
        type="button"
        className="vr-decided"
        title={t(`review.actions.${allDecided ? 'jumpCurrent' : 'jumpUndecided'}`)}
        onClick={() => revealAction(firstUndecided ?? index)}
      >
        {total > 0 && <Steps decided={decided} total={total} />}
        {t('review.actions.decided', { decided: formatNumber(decided), total: formatNumber(total) })}
      </button>
      <NoteInput disabled={busy} />
      <Button variant="outline" size="sm" disabled={busy} onClick={onCancel}>
        {t('review.action.cancel')}
      </Button>
      <Button
        size="sm"
        disabled={busy || !allDecided}
        title={allDecided ? undefined : t('review.actions.applyHint')}
        onClick={() => onApply(linkVerdicts, readNote())}
      >
        {t('review.action.resolve')}
      </Button>
    </Dock>
  );
}

/** Apart from the bar: a letter typed here draws nothing else. */
function NoteInput({ disabled }: { disabled: boolean }) {
  const { t } = useTranslation();
  const note = useReviewNote();
  const { setNote } = useReviewSteps();
  const label = t('review.actions.notePlaceholder');
  return (
    <Input
      className="vr-decision-note"
      value={note}
      placeholder={label}
      aria-label={label}
      disabled={disabled}
      onChange={(event) => setNote(event.target.value)}
    />
  );
}

/** One step for each link; of many links, a step stands for several. */
function Steps({ decided, total }: { decided: number; total: number }) {
  const steps = Math.min(total, MOST_STEPS);
  // Rounded down, so the last step fills only with the last link: of 10 links, 9 decided give 9 *
  // 6 / 10 = 5.4, thus 5 of 6 steps. The first one gives 0.6 and fills none yet.
  const done = Math.floor((decided * steps) / total);
  return (
    <span aria-hidden className="vr-decided-steps">
      {Array.from({ length: steps }, (_, step) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a step is its place
        <i key={step} data-done={step < done || undefined} />
      ))}
    </span>
  );
}
