import { ViewState } from '../../../components/ui/ViewState.tsx';
import './Placeholder.css';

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
  return (
    <div className="vr-diagram-placeholder" style={{ height }}>
      <ViewState kind={isLoading ? 'loading' : 'empty'}>{text}</ViewState>
    </div>
  );
}
