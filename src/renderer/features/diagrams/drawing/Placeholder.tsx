import { useDiagramHeight } from '../../../components/diagram-card/diagram-height.ts';
import { ViewState } from '../../../components/ui/ViewState.tsx';
import './Placeholder.css';

/** Two lines: its text and the legend. They come with the diagram. */
const FOOTER_HEIGHT = 58;

/** Holds the room of a diagram that is loaded, or has nothing to draw. */
export function Placeholder({
  height,
  text,
  isLoading = false,
}: {
  height: number;
  text: string;
  isLoading?: boolean;
}) {
  const given = useDiagramHeight()?.height;
  return (
    <div className="vr-diagram-placeholder" style={{ height: isLoading && given ? given + FOOTER_HEIGHT : height }}>
      <ViewState kind={isLoading ? 'loading' : 'empty'}>{text}</ViewState>
    </div>
  );
}
