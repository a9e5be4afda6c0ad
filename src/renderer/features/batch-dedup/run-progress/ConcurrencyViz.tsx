import { type CSSProperties, useState } from 'react';
import { useTranslation } from 'react-i18next';

const SINGLE_CELLS = 10;
const GRID_CELLS = 84;
const CELL_STEP_S = 0.2;
const MAX_DELAY_S = 1.5;

const inTurn = Array.from({ length: SINGLE_CELLS }, (_, cell) => cell * CELL_STEP_S);
const outOfStep = () => Array.from({ length: GRID_CELLS }, () => Math.random() * MAX_DELAY_S);

/** One light that wanders, above many that shine at once. */
export function ConcurrencyViz() {
  const { t } = useTranslation();
  const [delays] = useState(outOfStep);
  return (
    <div className="vr-concurrency">
      <p className="vr-overline">
        {t('batch.cta.viz.thisPreview')}
        <span>{t('batch.cta.viz.oneProcess')}</span>
      </p>
      <Cells delays={inTurn} look="single" />
      <p className="vr-overline" data-accent>
        {t('batch.cta.viz.vandrelAws')}
        <span>{t('batch.cta.viz.concurrent')}</span>
      </p>
      <Cells delays={delays} look="grid" />
    </div>
  );
}

function Cells({ delays, look }: { delays: readonly number[]; look: 'single' | 'grid' }) {
  return (
    <div className="vr-concurrency-cells" data-look={look} aria-hidden>
      {delays.map((delay, cell) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a cell is its place
        <i key={cell} style={{ '--delay': `${delay.toFixed(2)}s` } as CSSProperties} />
      ))}
    </div>
  );
}
