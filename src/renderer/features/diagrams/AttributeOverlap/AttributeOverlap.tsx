/*
 * Has a worker lay out records by the values of their attributes, then draws the result as an SVG
 * below a row of HTML titles. The visible columns are the axes, so hiding or moving one makes a
 * new request, and the layout that comes back feeds the zoom, the tip, the part in view and the
 * drawing. Positions in the layout are in units of the drawing: the SVG scales them by its
 * viewBox, while the titles outside it have to multiply them by the same zoom. A picked value
 * leaves as a filter on the records of both sides.
 */
import { Columns3 } from 'lucide-react';
import { type CSSProperties, useDeferredValue, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { Record } from '../../../../shared/record-fields.ts';
import { getAttributeFields, type SchemaConfig } from '../../../../shared/use-cases.ts';
import { DiagramActionButton } from '../../../components/chart-card/DiagramActionButton.tsx';
import { ColumnSelector } from '../../../components/column-profile/ColumnSelector.tsx';
import { DiagramFooter } from '../../../components/diagram-card/DiagramFooter.tsx';
import type { ColumnDrag, ColumnLayout } from '../../../components/rich-table/column-layout.ts';
import type { TableType } from '../../../components/rich-table/table-types.ts';
import { useColumnLayout } from '../../../components/rich-table/use-column-layout.ts';
import { useUsecaseText } from '../../../lib/usecase-text.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useCountText } from '../../../providers/use-count-text.ts';
import { DiagramFigure } from '../drawing/DiagramSvg.tsx';
import { Placeholder } from '../drawing/Placeholder.tsx';
import { sidesLegend } from '../drawing/sides-legend.ts';
import { ZoomControls } from '../pan-zoom/ZoomControls.tsx';
import { toggleGroupFilter } from '../pointer/record-filters.ts';
import { usePointed } from '../pointer/use-pointed.ts';
import { graphJob, useGraphJob } from '../use-graph-job.ts';
import './AttributeOverlap.css';
import type { layOutOverlap, OverlapLayout } from './lay-out-overlap.ts';
import { OverlapDrawing } from './OverlapDrawing.tsx';
import { useCanvasZoom } from './use-canvas-zoom.ts';
import { usePartInView } from './use-part-in-view.ts';

/**
 * Only the type of layOutOverlap is imported here, so the layout code itself stays in the worker.
 * The URL is written out within the call, where a bundler can find the worker's file.
 */
const layOutInThread = graphJob<typeof layOutOverlap>(
  () => new Worker(new URL('./lay-out-worker.ts', import.meta.url), { type: 'module' }),
);

const EMPTY_HEIGHT = 380;
const LOADING_HEIGHT = 520;
/** In px: pictures of higher drawings would take the page half a minute. They show the part that the frame does. */
const HIGHEST_PICTURE = 3000;
/**
 * In px: titles shrink no further. At 10.5 px for a zoom of 1, they get there at a zoom of two
 * thirds.
 */
const SMALLEST_TITLE = 7;

export interface AttributeOverlapProps {
  recordsA: readonly Record[];
  /** Left out where there is one entity only. */
  recordsB?: readonly Record[];
  config: SchemaConfig;
  nameA: string;
  nameB?: string;
  /** Under which the records table hears of filters. */
  filterScope: string;
  /** Under which the order of the axes is kept. */
  axesKey: TableType;
}

/** Which values records take, from attribute to attribute, and where those of two entities meet. */
export function AttributeOverlap({
  recordsA,
  recordsB,
  config,
  nameA,
  nameB = '',
  filterScope,
  axesKey,
}: AttributeOverlapProps) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const countText = useCountText();
  const { fieldLabel } = useUsecaseText(config.id);
  const fields = useMemo(() => getAttributeFields(config), [config]);
  // An id without a field is its own label, so that a title is never blank.
  const labelOf = (id: string) => {
    const field = fields.find((each) => each.id === id);
    return field ? fieldLabel(field) : id;
  };
  const axes = useColumnLayout(
    axesKey,
    fields.map(({ id }) => id),
    { labelOf },
  );
  const { visibleKeys } = axes;
  // Depends on whether recordsB was given, not on what it holds: an empty list is still a
  // comparison, with badges and a legend for both sides.
  const isCompared = recordsB !== undefined;
  // Memoised, so renders for a zoom or a tip hand on the same request. Callers have to keep their
  // lists of records stable too: a list built anew in each render would make a new request each
  // time.
  const request = useMemo(
    () => ({ input: { recordsA, recordsB: recordsB ?? null, axisIds: visibleKeys, config } }),
    [recordsA, recordsB, visibleKeys, config],
  );
  // While other records or attributes are laid out, the drawing stays as it was.
  const layout = useGraphJob(layOutInThread, request)?.result;

  // The hooks down to usePartInView run without a layout as well, as React needs them in the same
  // order in each render. The early states are told apart only in the markup.
  const { frameRef, zoom, ...zoomControls } = useCanvasZoom(layout);
  const [tip, setTip] = usePointed<string>(layout);
  const drawing = useRef<SVGSVGElement>(null);
  // Hundreds of labels take their new size a little later, so that zooming stays smooth.
  const drawnZoom = useDeferredValue(zoom);
  const height = (layout?.viewHeight ?? 0) * zoom;
  // A view height of 2000 at a zoom of 1.5 makes 3000 px, which is still pictured whole. At 1.6 it
  // makes 3200, and the frame is marked for its width alone.
  const isPicturedWhole = height <= HIGHEST_PICTURE;
  const inView = usePartInView(drawing, layout, zoom, isPicturedWhole);

  const text = (key: string, values?: object) => t(`exploration.charts.attributeOverlap.${key}`, { ...values });
  const count = visibleKeys.length;
  // Asked before the layout, because the former drawing may still be held when the last axis is
  // hidden. The placeholder then has to win, and the zoom controls and the footer go as well. The
  // axis selector stays in all cases, or no axis could be brought back.
  const isEmpty = count === 0;
  // Titles and SVG get this same width, which keeps each title above its axis while the frame
  // scrolls.
  const width = (layout?.width ?? 0) * zoom;
  return (
    <>
      <DiagramFigure
        className="vr-overlap"
        tip={tip}
        tools={<AxisSelector axes={axes} labelOf={labelOf} />}
        over={!isEmpty && layout && <ZoomControls {...zoomControls} />}
      >
        {isEmpty ? (
          <Placeholder height={EMPTY_HEIGHT} text={text('noAxes')} />
        ) : !layout ? (
          <Placeholder height={LOADING_HEIGHT} isLoading text={t('exploration.diagrams.loadingFlow')} />
        ) : (
          <div
            ref={frameRef}
            className="vr-overlap-frame"
            data-column-scroller
            data-capture-whole={isPicturedWhole ? 'height' : 'width'}
          >
            <AxisTitles axes={layout.axes} drag={axes.drag} labelOf={labelOf} width={width} zoom={zoom} />
            <svg
              ref={drawing}
              role="img"
              aria-label={
                isCompared
                  ? text('ariaLabel', { a: nameA, b: nameB, count })
                  : text('ariaLabelSingle', { name: nameA, count })
              }
              viewBox={`0 ${layout.viewTop} ${layout.width} ${layout.viewHeight}`}
              style={{ width }}
            >
              <OverlapDrawing
                layout={layout}
                zoom={drawnZoom}
                inView={inView}
                isCompared={isCompared}
                onTip={setTip}
                onPick={(fieldId, values) => {
                  // A bar stands for records of both sides, so the filter gets both under one
                  // scope. Without a second entity, these are just the first one's.
                  const records = [...recordsA, ...(recordsB ?? [])];
                  toggleGroupFilter({ id: filterScope, records }, config, fieldId, values);
                }}
              />
            </svg>
          </div>
        )}
        <div className="vr-visually-hidden" role="status" aria-live="polite">
          {axes.drag.announcement}
        </div>
      </DiagramFigure>
      {!isEmpty && layout && (
        <DiagramFooter
          description={text(isCompared ? 'footer' : 'footerSingle', {
            axes: count,
            records: countText('exploration.charts.common.recordCount', recordsA.length),
            a: formatNumber(recordsA.length),
            b: formatNumber(recordsB?.length ?? 0),
            shared: formatNumber(layout.sharedCount),
          })}
          legend={isCompared ? sidesLegend(nameA, nameB) : []}
        />
      )}
    </>
  );
}

/**
 * The titles are HTML buttons placed by hand above the SVG, so that they can be dragged like the
 * headers of a table and keep a readable size when the drawing gets small.
 */
function AxisTitles({
  axes,
  drag,
  labelOf,
  width,
  zoom,
}: {
  axes: OverlapLayout['axes'];
  drag: ColumnDrag;
  labelOf: (id: string) => string;
  /**
   * In px, with the zoom already in it, unlike the x of the axes.
   */
  width: number;
  zoom: number;
}) {
  const { t } = useTranslation();
  const size = 10.5 * zoom;
  // The narrowest distance between neighbours. As the first axis is cut off, `at` points to the
  // one before: axes at 40, 200 and 300 give 160 and 100, so 100. It is multiplied by the zoom
  // only where it is handed to the styles.
  const gap = Math.min(...axes.slice(1).map(({ x }, at) => x - axes[at]!.x));
  // At a zoom of 0.6 the size would be 6.3, so the titles are drawn at 7 and marked as close.
  // Otherwise undefined leaves the attribute out, where false would be written as a value that a
  // selector for data-close still matches.
  return (
    <div
      className="vr-overlap-axes"
      // Names that no longer shrink with the drawing come close to each other.
      data-close={size < SMALLEST_TITLE || undefined}
      style={
        {
          width,
          fontSize: Math.max(SMALLEST_TITLE, size),
          '--vr-gap': `${gap * zoom}px`,
          '--vr-margin': `${(axes[0]?.x ?? 0) * zoom}px`,
        } as CSSProperties
      }
    >
      {axes.map(({ id, x }) => (
        <button
          key={id}
          {...drag.thProps(id)}
          type="button"
          title={t('exploration.charts.attributeOverlap.axisTitle', { attribute: labelOf(id) })}
          style={{ left: x * zoom }}
        >
          {labelOf(id)}
        </button>
      ))}
    </div>
  );
}

/**
 * Lists the axes in their current order, not just the visible ones, with isHidden telling which
 * are off. Its changes go through the same column layout that dragging a title uses, so both end
 * in a new request.
 */
function AxisSelector({ axes, labelOf }: { axes: ColumnLayout; labelOf: (id: string) => string }) {
  const { t } = useTranslation();
  const { order, visibility, resetOrder, isCustomOrder } = axes;
  // The count goes to the translation, which can choose a plural form by it; texts without a
  // number leave it undefined.
  const text = (key: string, count?: number) => t(`exploration.charts.attributeOverlap.${key}`, { count });
  return (
    <ColumnSelector
      columns={order.map((key) => ({ key, label: labelOf(key) }))}
      isHidden={visibility.isHidden}
      onToggle={visibility.toggle}
      onShowAll={visibility.showAll}
      onHideAll={visibility.hideAll}
      hiddenCount={visibility.hiddenCount}
      onResetOrder={resetOrder}
      orderCustomized={isCustomOrder}
      trigger={({ open, toggle, hiddenCount }) => (
        <DiagramActionButton
          {...toggle}
          icon={Columns3}
          label={hiddenCount > 0 ? text('axesHidden', hiddenCount) : text('axes')}
          title={text('axesTitle')}
          active={open}
          expanded={open}
          chevron
        />
      )}
    />
  );
}
