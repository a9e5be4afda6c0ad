/*
 * Draws a square grid that shows how many links each two rules share, with the links a rule holds
 * alone on the diagonal. Shade and figure come from the same count, the shade relative to maxCell,
 * so colours compare within one entity but not between entities. Pointing at a cell sends its
 * sentence to onTip, and leaving it sends null. Everything in the grid's group is placed in
 * multiples of CELL from its corner, with the codes at negative offsets outside it.
 */
import { useTranslation } from 'react-i18next';
import { inkOf } from '../../../lib/palette.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useCountText } from '../../../providers/use-count-text.ts';
import { DiagramText } from '../drawing/DiagramText.tsx';
import { PanelTitle } from './PanelTitle.tsx';
import { CELL, type PanelPlaces } from './panel-places.ts';
import type { RuleStatistics } from './rule-statistics.ts';

/** On a stronger red, figures are white. */
const STRONG = 0.55;
const FIGURE_SIZE = 9.5;
/** Of the letter size. */
const DIGIT_WIDTH = 0.6;

export function CooccurrenceMatrix({
  statistics: { rules, matrix, maxCell },
  places: { title, grid },
  onTip,
}: {
  statistics: RuleStatistics;
  places: PanelPlaces['matrix'];
  onTip: (text: string | null) => void;
}) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const countText = useCountText();
  // Without separators, and smaller from five digits on: else they run into each other.
  const digits = String(maxCell).length;
  // Two units of the cell stay free. Four digits would allow 24 / 2.4 = 10 and so keep 9.5, while
  // five allow only 24 / 3 = 8. The size follows the largest count, so all cells share it.
  const figureSize = Math.min(FIGURE_SIZE, (CELL - 2) / (digits * DIGIT_WIDTH));
  // The diagonal needs a sentence of its own, since there both indexes name the same rule.
  const tipOf = (row: number, column: number) => {
    const connections = countText('exploration.charts.ruleStats.connectionCount', matrix[row]![column]!);
    const [codeA, codeB] = [rules[row]!.code, rules[column]!.code];
    return row === column
      ? t('exploration.charts.ruleStats.cellSole', { code: codeA, connections })
      : t('exploration.charts.ruleStats.cellCofire', { codeA, codeB, connections });
  };
  return (
    <>
      <PanelTitle
        at={title}
        title={t('exploration.charts.ruleStats.cooccurrenceTitle')}
        note={t('exploration.charts.ruleStats.cooccurrenceSub')}
      />
      <g transform={`translate(${grid.x} ${grid.y})`}>
        {rules.map(({ id, code, color }, at) => (
          <g key={id}>
            <Code x={CELL * (at + 0.5)} y={-8} textAnchor="middle" color={color} code={code} />
            <Code x={-8} y={CELL * at + 16.5} textAnchor="end" color={color} code={code} />
          </g>
        ))}
        {rules.map((rule, row) =>
          rules.map((other, column) => {
            const value = matrix[row]![column]!;
            // Relies on maxCell being at least 1, which holds even without links; 0 / 0 would give
            // NaN as opacity. With a maxCell of 40, a count of 23 has shade 0.575 and a white
            // figure, while 22 has exactly 0.55 and keeps the normal colour. A zero sets no fill
            // of its own.
            const shade = value / maxCell;
            const isSole = row === column;
            return (
              <g
                key={other.id}
                transform={`translate(${CELL * column} ${CELL * row})`}
                onPointerEnter={() => onTip(tipOf(row, column))}
                onPointerLeave={() => onTip(null)}
              >
                <rect className="vr-rule-cell" width={CELL} height={CELL} fillOpacity={shade} />
                {isSole && (
                  <rect
                    className="vr-rule-sole"
                    x="1.5"
                    y="1.5"
                    width={CELL - 3}
                    height={CELL - 3}
                    stroke={rule.color}
                  />
                )}
                <DiagramText
                  x={CELL / 2}
                  y="16.6"
                  size={figureSize}
                  look={isSole ? 'code' : 'figure'}
                  isTight={digits > 3}
                  textAnchor="middle"
                  style={{ fill: shade > STRONG ? 'white' : value > 0 ? 'var(--vr-fg)' : undefined }}
                >
                  {value}
                </DiagramText>
              </g>
            );
          }),
        )}
        <Scale x={CELL * rules.length + 26} most={formatNumber(maxCell)} />
      </g>
    </>
  );
}

interface CodeProps {
  x: number;
  y: number;
  textAnchor: 'middle' | 'end';
  code: string;
  color: string;
}

function Code({ code, color, ...place }: CodeProps) {
  return (
    <DiagramText {...place} size={10} look="code" style={{ fill: inkOf(color) }}>
      {code}
    </DiagramText>
  );
}

/**
 * From the fullest shade at the top to none at the bottom. Six steps of 15 units make up the 90 of
 * the frame in Scale, so another step needs a taller frame and a lower zero.
 */
const SHADES = [1, 0.8, 0.6, 0.4, 0.2, 0];

/**
 * The legend names only its two ends: the largest count beside the top step and 0 beside the
 * bottom one.
 */
function Scale({ x, most }: { x: number; most: string }) {
  const { t } = useTranslation();
  return (
    <g transform={`translate(${x} 4)`}>
      <DiagramText y="-8" size={9} look="caption">
        {t('exploration.charts.ruleStats.connectionsLabel')}
      </DiagramText>
      {SHADES.map((shade, at) => (
        <rect key={shade} className="vr-rule-cell" y={15 * at} width="13" height="15" fillOpacity={shade} />
      ))}
      <rect className="vr-rule-scale" width="13" height="90" />
      <DiagramText x="19" y="11.5" size={9.5} look="figure">
        {most}
      </DiagramText>
      <DiagramText x="19" y="86.5" size={9.5} look="figure">
        0
      </DiagramText>
    </g>
  );
}
