/*
 * Shows how much of a record limit is used, as figures, as a bar with one piece per segment and as
 * a legend. The caller adds up `used`; the card doesn't check it against the segments, so both
 * have to come from the same data. With nothing used, a sentence about the capacity replaces the
 * legend.
 */
import { Sparkles } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Card } from '../../components/Card.tsx';
import { Badge } from '../../components/ui/Badge.tsx';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import type { CapacitySegment } from './home-facts.ts';
import './UsageMeter.css';

const UPGRADE_PAGE = 'https://vandrel.example/amblet/quota';
/** From this share of the limit on, the card warns. */
const NEAR = 0.8;

interface UsageMeterProps {
  used: number;
  /**
   * Has to be above 0, as the widths and the warning divide by it.
   */
  cap: number;
  segments: readonly CapacitySegment[];
}

export function UsageMeter({ used, cap, segments }: UsageMeterProps) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const requestQuota = {
    label: t('home.usageMeter.requestQuota'),
    icon: Sparkles,
    // `noopener` leaves the opened page without a handle on this window.
    onClick: () => window.open(UPGRADE_PAGE, '_blank', 'noopener'),
  };
  // With a cap of 1000, a segment of 250 records is 25% wide. A use of 800 gives exactly 0.8 and
  // already brings the warning, and a use of 1100 leaves 0 remaining instead of -100. The limit of
  // 100% holds for each piece alone, not for their sum.
  return (
    <Card
      title={t('home.usageMeter.title')}
      description={t('home.usageMeter.description')}
      action={{ kind: 'default', buttons: [requestQuota] }}
    >
      <div className="vr-usage">
        <p className="vr-usage-figures">
          <b>{formatNumber(used)}</b>
          {t('home.usageMeter.ofRecords', { cap: formatNumber(cap) })}
          <span>{t('home.usageMeter.remaining', { remaining: formatNumber(Math.max(0, cap - used)) })}</span>
        </p>
        <div
          className="vr-usage-bar"
          title={t('home.usageMeter.usedTitle', { used: formatNumber(used), cap: formatNumber(cap) })}
        >
          {segments.map(({ id, name, records, color }) => (
            <span
              key={id}
              title={`${name} · ${formatNumber(records)}`}
              style={{ width: `${Math.min(100, (records / cap) * 100)}%`, background: color }}
            />
          ))}
        </div>
        <div className="vr-usage-legend">
          {used === 0 ? (
            <p>
              {t('home.usageMeter.localCapacityPrefix')} <b>{formatNumber(cap)}</b>{' '}
              {t('home.usageMeter.localCapacitySuffix')}
            </p>
          ) : (
            <>
              <ul>
                {segments.map(({ id, name, records, color }) => (
                  <li key={id}>
                    <i style={{ background: color }} />
                    <span className="vr-cut" title={name}>
                      {name}
                    </span>
                    {` · ${formatNumber(records)}`}
                  </li>
                ))}
              </ul>
              {used / cap >= NEAR && <Badge variant="warning">{t('home.usageMeter.approachingLimit')}</Badge>}
            </>
          )}
        </div>
      </div>
    </Card>
  );
}
