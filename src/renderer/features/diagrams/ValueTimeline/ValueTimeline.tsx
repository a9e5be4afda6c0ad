/*
 * Plots when each value of the chosen attribute was seen: a row per value, a dot per observation
 * and a bar from the first to the last. The records are turned into a timeline, and plotOf turns
 * that into positions for both the drawing and the pointer, so a hit agrees with what is seen. The
 * pointer marks a dot's record or, left of the plot, a row's group, and the mark picks the answer
 * to show. Bars, labels and dots are memoised on the timeline, so hovering adds one dot on top
 * without drawing them again.
 */
import { memo, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { DiagramFooter } from '../../../components/diagram-card/DiagramFooter.tsx';
import { NO_VALUE } from '../../../lib/entity-graph.ts';
import { useCountText } from '../../../providers/use-count-text.ts';
import type { DiagramInput } from '../diagram-input.ts';
import { cutText } from '../drawing/cut-text.ts';
import { DiagramSvg } from '../drawing/DiagramSvg.tsx';
import { DiagramText } from '../drawing/DiagramText.tsx';
import { fitText, MOST_GROWTH } from '../drawing/fit-text.ts';
import { GroupingPicker, useAttributeNoun } from '../drawing/GroupingPicker.tsx';
import { pointerPlace } from '../drawing/pointer-place.ts';
import { MatchExplainerToggle } from '../MatchExplainer/MatchExplainerToggle.tsx';
import { useHoveredRecord } from '../pointer/record-events.ts';
import { useGroupAnswer } from '../pointer/use-group-answer.ts';
import { usePointer } from '../pointer/use-pointer.ts';
import { useRecordAnswers } from '../pointer/use-record-answers.ts';
import { isoDay, PLOT, plotOf, ticksOf } from './plot.ts';
import { buildTimeline, type Timeline, type TimelineRow } from './timeline.ts';
import './ValueTimeline.css';

const WIDTH = 1100;
const HEIGHT = 520;
const LONGEST_LEGEND = 22;

/** What lies under the pointer. */
type Mark = { recordId: string } | { group: TimelineRow };

/** When each value of an attribute was seen, and whether two were seen at the same time. */
export function ValueTimeline({ entity, config, grouping }: DiagramInput) {
  const { t } = useTranslation();
  const countText = useCountText();
  const groupBy = grouping.value;
  const attribute = useAttributeNoun(grouping);
  const unknownLabel = t('exploration.charts.common.unknownValue');
  // Must stay the same object while its inputs do: Rows and Dots skip rendering by it, and the
  // pointer takes it as its layout.
  const timeline = useMemo(
    () => buildTimeline(entity.records, groupBy, config, unknownLabel),
    [entity.records, groupBy, config, unknownLabel],
  );
  const { rows } = timeline;
  const { record } = useRecordAnswers(entity.id);
  const group = useGroupAnswer({ entity, config, grouping });
  const { mark, tip, area } = usePointer<Mark>({
    entityId: entity.id,
    layout: timeline,
    find(event) {
      const place = pointerPlace(event, event.currentTarget);
      const plot = plotOf(timeline);
      // Dots, which stand for records, begin here; further left lie the labels, which stand for
      // groups. REACH is taken off so that the half of a dot sticking out at the left edge still
      // counts as part of the plot.
      if (place.x >= PLOT.left - REACH) {
        const seen = plot.observationAt(place);
        return seen ? { recordId: seen.recordId } : null;
      }
      const row = plot.rowAt(place.y);
      return row && row.id !== NO_VALUE ? { group: row } : null; // records without a value have nothing to filter by
    },
    // The two kinds of mark are told apart by their key: one with a group is a row, the other a
    // single record.
    answer: (mark) => ('group' in mark ? group(mark.group) : record(mark.recordId)),
  });
  // Null means that no record is hovered. Otherwise the group around the dots is marked as faded
  // and the record's dot is drawn once more above it, which leaves the props of Dots unchanged.
  const hoveredId = useHoveredRecord(entity.id);

  return (
    <>
      <DiagramSvg
        width={WIDTH}
        height={HEIGHT}
        label={t('exploration.charts.timeline.ariaLabel', { id: entity.id })}
        tip={tip}
        beside
        scrolls
        tools={
          <>
            <GroupingPicker
              surface="timeline"
              grouping={grouping}
              heading={t('exploration.charts.timeline.plotAttribute')}
              title={t('exploration.charts.timeline.plotAttributeTitle')}
            />
            <MatchExplainerToggle />
          </>
        }
      >
        {rows.length === 0 ? (
          <DiagramText x={WIDTH / 2} y={HEIGHT / 2} size={13} look="message" textAnchor="middle">
            {entity.records.length === 0
              ? t('exploration.charts.common.noRecords')
              : countText('exploration.charts.timeline.noTimestamps', entity.records.length)}
          </DiagramText>
        ) : (
          <>
            <Headline pairs={timeline.overlappingPairs} />
            <Rows timeline={timeline} />
            <TimeAxis timeline={timeline} />
            <g className="vr-timeline-dots" data-faded={hoveredId !== null || undefined}>
              <Dots timeline={timeline} />
            </g>
            {hoveredId !== null && <HoveredDot timeline={timeline} recordId={hoveredId} />}
            <rect
              {...area}
              className="vr-diagram-hit"
              style={mark ? undefined : { cursor: 'default' }}
              y={PLOT.top}
              width={PLOT.right + REACH}
              height={PLOT.bottom - PLOT.top}
            />
          </>
        )}
      </DiagramSvg>
      <DiagramFooter
        description={useFooterText(timeline, attribute)}
        legend={rows.map(({ label, color }) => ({ label: cutText(label, LONGEST_LEGEND), color }))}
      />
    </>
  );
}

/** How far the first and last dots reach out of the plot. */
const REACH = 10;

/**
 * Calls its hooks before the early return, since React needs the same hooks in the same order at
 * each render.
 */
function useFooterText({ rows, start, end, missing }: Timeline, attribute: string): string {
  const { t } = useTranslation();
  const countText = useCountText();
  const text = (key: string) => `exploration.charts.timeline.${key}`;
  const missingText = countText(text('missingRecordedAt'), missing);
  // Without rows there is no first or last day to tell, so start and end are not read.
  if (rows.length === 0) return t(text('footerEmpty'), { attribute, missing: missingText });
  // A span of at most 1 is told as one date, a longer one as its first and last day.
  const range =
    end - start <= 1 ? t(text('allObservationsOn'), { date: isoDay(start) }) : `${isoDay(start)} → ${isoDay(end)}`;
  // The count is that of the values, not of the records. The part about missing times brings its
  // own separator, so at 0 both vanish together.
  return countText(text('footer'), rows.length, { attribute, range, missing: missing > 0 ? ` · ${missingText}` : '' });
}

/**
 * The colour, the headline and the line below all turn on whether there are any pairs; their
 * number is told only in the line below.
 */
function Headline({ pairs }: { pairs: number }) {
  const { t } = useTranslation();
  const countText = useCountText();
  return (
    <>
      <DiagramText
        x={PLOT.left}
        y="26"
        size={13}
        style={{ fill: pairs > 0 ? 'var(--vr-red-text)' : 'var(--vr-success)' }}
      >
        {t(`exploration.charts.timeline.${pairs > 0 ? 'headlineOverlap' : 'headlineSequence'}`)}
      </DiagramText>
      <DiagramText x={PLOT.left} y="43" size={11.5} look="note">
        {pairs > 0
          ? countText('exploration.charts.timeline.subOverlap', pairs)
          : t('exploration.charts.timeline.subSequence')}
      </DiagramText>
    </>
  );
}

/**
 * The grid lines share one path, but each label is an element of its own with the tick's time as
 * its key, so no time may come twice among the ticks.
 */
function TimeAxis({ timeline }: { timeline: Timeline }) {
  const { t } = useTranslation();
  const { xOf } = plotOf(timeline);
  const ticks = ticksOf(timeline);
  return (
    <>
      <path
        className="vr-timeline-grid"
        d={ticks.map(({ time }) => `M${xOf(time)} ${PLOT.top}V${PLOT.bottom}`).join('')}
      />
      <path className="vr-timeline-axes" d={`M${PLOT.left} ${PLOT.top}V${PLOT.bottom}H${PLOT.right}`} />
      {ticks.map(({ time, label }) => (
        <DiagramText key={time} x={xOf(time)} y={PLOT.bottom + 18} size={10.5} look="figure" textAnchor="middle">
          {label}
        </DiagramText>
      ))}
      <DiagramText
        x={(PLOT.left + PLOT.right) / 2}
        y={PLOT.bottom + 42}
        size={9.5}
        look="caption"
        textAnchor="middle"
        letterSpacing="0.14em"
      >
        {t('exploration.charts.timeline.observationTime')}
      </DiagramText>
    </>
  );
}

const LONGEST_LABEL = 26;
/** So high, a row has room for its label, and for the number of its records below. */
const ONE_LINE = 13 * MOST_GROWTH;
const TWO_LINES = 32;

const Rows = memo(function Rows({ timeline: { rows }, timeline }: { timeline: Timeline }) {
  const countText = useCountText();
  const { rowHeight, middleOf } = plotOf(timeline);
  // When rows are lower than a line of text, only every step-th one is labelled. Were ONE_LINE 26
  // and the rows 10 high, ceil(2.6) = 3 would label rows 0, 3, 6 and so on; from a height of 26
  // on, the step is 1 and each row has its label.
  const step = Math.ceil(ONE_LINE / rowHeight);
  // Rows 0, 2, 4 and so on get a band. The others give an empty string, which vanishes when the
  // parts are joined to one path.
  const bands = rows.map((_, row) =>
    row % 2 ? '' : `M${PLOT.left - 4} ${PLOT.top + row * rowHeight}H${PLOT.right}v${rowHeight}H${PLOT.left - 4}z`,
  );
  // A line of length zero is visible only through its caps, so the size and shape of this mark
  // come from the path's styles. Its x is the same in all rows, which lines the marks up in a
  // column.
  const overlaps = rows.map((row, at) => (row.overlaps ? `M1062 ${middleOf(at)}h0` : ''));
  return (
    <>
      <path className="vr-timeline-bands" d={bands.join('')} />
      {[...barsByColor(timeline)].map(([color, bars]) => (
        <path key={color} className="vr-timeline-bars" d={bars} style={{ color }} />
      ))}
      {rows.map(
        ({ id, label, recordCount }, row) =>
          row % step === 0 && (
            <g key={id} textAnchor="end">
              <DiagramText x={PLOT.left - 12} y={middleOf(row) + 4}>
                {fitText(cutText(label, LONGEST_LABEL), { width: (PLOT.left - 12) / MOST_GROWTH, size: 12 })}
              </DiagramText>
              {rowHeight >= TWO_LINES && (
                <DiagramText x={PLOT.left - 12} y={middleOf(row) + 18} size={10.5} look="figure">
                  {countText('exploration.charts.common.recordCount', recordCount)}
                </DiagramText>
              )}
            </g>
          ),
      )}
      <path className="vr-timeline-overlaps" d={overlaps.join('')} />
    </>
  );
});

/** From the first to the last sighting of each value: one path for all rows of a colour. */
function barsByColor(timeline: Timeline): Map<string, string> {
  const { xOf, middleOf } = plotOf(timeline);
  const bars = new Map<string, string>();
  timeline.rows.forEach(({ color, from, to }, row) => {
    // A value seen at a single time has no span to draw; its dot is enough.
    if (to <= from) return;
    const [left, right] = [xOf(from), xOf(to)];
    // The rounded ends take 5 units each, but never more than half the bar: one 6 wide gets 3 on
    // each side, and its two ends meet in the middle without crossing.
    const round = Math.min(5, (right - left) / 2);
    // Runs along the top edge, down 10 in a half ellipse, back along the bottom and up again. Only
    // the horizontal radius shrinks on short bars, so each bar is 10 high.
    const bar = `M${left + round} ${middleOf(row) - 5}H${right - round}a${round} 5 0 0 1 0 10H${left + round}a${round} 5 0 0 1 0-10z`;
    // One path can hold many separate shapes, so the bar is added to those of its colour, even if
    // their rows lie far apart.
    bars.set(color, (bars.get(color) ?? '') + bar);
  });
  return bars;
}

/** The outlines of all dots lie under all dots: among hundreds of values, each would cover its neighbours. */
const Dots = memo(function Dots({ timeline: { rows }, timeline }: { timeline: Timeline }) {
  const { xOf, middleOf } = plotOf(timeline);
  // Built once for each row and used twice: joined for the outlines of all rows, then singly in
  // the row's own colour.
  const dots = rows.map(({ observations }, row) =>
    observations.map(({ time }) => `M${xOf(time)} ${middleOf(row)}h0`).join(''),
  );
  return (
    <>
      <path className="vr-timeline-outlines" d={dots.join('')} />
      {rows.map(({ id, color }, row) => (
        <path key={id} d={dots[row]} stroke={color} />
      ))}
    </>
  );
});

function HoveredDot({ timeline, recordId }: { timeline: Timeline; recordId: string }) {
  const { xOf, middleOf } = plotOf(timeline);
  // The place of the row in the list gives the dot its height, and the search ends at the first
  // row that holds the record.
  for (const [row, { color, observations }] of timeline.rows.entries()) {
    const observation = observations.find((each) => each.recordId === recordId);
    if (!observation) continue;
    return (
      <circle className="vr-timeline-hovered" cx={xOf(observation.time)} cy={middleOf(row)} r="5.5" fill={color} />
    );
  }
  // The hovered record need not be among the observations; then no dot is drawn for it.
  return null;
}
