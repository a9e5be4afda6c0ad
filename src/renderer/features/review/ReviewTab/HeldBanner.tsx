/*
 * Renders a status banner from the claimed cases, and nothing while there are none. One button
 * frees the whole list in a single call; resuming is offered only when exactly one case is held.
 * It keeps no state: both actions go back through callbacks to the table that renders it.
 */
import { Lock } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../../components/ui/Button.tsx';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useCountText } from '../../../providers/use-count-text.ts';
import type { ReviewCase } from '../../../review/engine.ts';
import './HeldBanner.css';

/** Claimed cases hold up imports: whoever claimed them, they are decided or freed from here. */
export function HeldBanner({
  heldCases,
  disabled,
  onResume,
  onAbandon,
}: {
  heldCases: readonly ReviewCase[];
  disabled: boolean;
  onResume: (reviewCase: ReviewCase) => void;
  onAbandon: (caseIds: readonly string[]) => void;
}) {
  const { t } = useTranslation();
  const { formatDateTime } = useFormatters();
  const countText = useCountText();
  const [first, ...others] = heldCases;
  // The hooks stand above this return, so they run in the same order when the list becomes empty.
  if (!first) return null;
  // With one held case this is that case, which brings its claim time and the resume button. With
  // two or more it is null, as it would be unclear which one to resume.
  const only = others.length === 0 ? first : null;
  const text = (key: string) => countText(`review.held.${key}`, heldCases.length);
  return (
    <div role="status" className="vr-held">
      <Lock aria-hidden />
      <p>
        <b>{text('lead')}</b> {text('body')}
        {only?.claimedAt && (
          <span>
            {t('review.held.since', {
              when: formatDateTime(only.claimedAt, { dateStyle: 'medium', timeStyle: 'short' }),
            })}
          </span>
        )}
      </p>
      <Button variant="outline" size="sm" disabled={disabled} onClick={() => onAbandon(heldCases.map(({ id }) => id))}>
        {text('abandonAll')}
      </Button>
      {only && (
        <Button variant="outline" size="sm" disabled={disabled} onClick={() => onResume(only)}>
          {t('review.table.resume')}
        </Button>
      )}
    </div>
  );
}
