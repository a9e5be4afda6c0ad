/*
 * Looks up the chosen pair among the links under review and shows the state of its decision, the
 * rules behind it and a button that leads there. The pair comes from the match explainer's context
 * and the decision from that of the review, so a change in either redraws the band.
 */
import { useTranslation } from 'react-i18next';
import { CardBand } from '../../../components/Card.tsx';
import { RuleList } from '../../../components/rule-list/RuleList.tsx';
import { Button } from '../../../components/ui/Button.tsx';
import { actionPairKey } from '../../../review/decisions/actions.ts';
import { useReviewedLinks, useReviewSteps } from '../../../review/decisions/context.ts';
import type { useRuleEntries } from '../records/use-rule-entries.ts';
import { useMatchExplainerSelection } from './context.ts';

/** Tells that the chosen pair is under review, and leads to its decision. Nothing for other pairs. */
export function ReviewBand({ rules: { entriesOf } }: { rules: ReturnType<typeof useRuleEntries> }) {
  const { t } = useTranslation();
  const { selA, selB, setEnabled } = useMatchExplainerSelection();
  const { actionFor, linkStates, keepMerges } = useReviewedLinks();
  const { addLink } = useReviewSteps();
  // Half a pair has no action, and without an action the band isn't drawn.
  const action = selA !== null && selB !== null ? actionFor(selA, selB) : null;
  if (!action) return null;

  const text = (key: string, options = {}) => t(`exploration.matchExplainer.${key}`, options);
  const state = linkStates.get(actionPairKey(action));
  // A kept link is called a merge when keepMerges says so for this action; other states are named
  // as they are.
  const verdict = state === 'keep' && keepMerges(action) ? 'merge' : state;
  // Several rules of a link may carry the same id: r1, r2, r1 is listed as r1, r2.
  const ruleIds = [...new Set(action.link.rules.map(({ id }) => id))];
  return (
    <CardBand className="vr-explained-review">
      <p>
        <b>{text('underReview')}</b>
        {' · '}
        {state === 'undecided'
          ? text('reviewUndecided')
          : text('reviewDecided', { verdict: t(`review.verdict.${verdict}`) })}
      </p>
      {ruleIds.length > 0 ? (
        <RuleList label={text('reviewRules')} rules={entriesOf(ruleIds)} truncate />
      ) : (
        <p>{text('reviewNoRule')}</p>
      )}
      <Button
        variant="outline"
        size="sm"
        onClick={() => {
          addLink(action.link); // it has a card, which comes into view
          setEnabled(false);
        }}
      >
        {t('review.crossLink.show')}
      </Button>
    </CardBand>
  );
}
