/*
 * Sets a panel's caption with its note 16 units below, both starting at the same x, so panels
 * share one heading style.
 */
import { DiagramText } from '../drawing/DiagramText.tsx';

export function PanelTitle({
  at: { x, y },
  title,
  note,
}: {
  at: { x: number; y: number };
  title: string;
  note: string;
}) {
  return (
    <>
      <DiagramText x={x} y={y} size={11} look="caption" className="vr-rule-panel-title">
        {title}
      </DiagramText>
      <DiagramText x={x} y={y + 16} size={11.5} look="note">
        {note}
      </DiagramText>
    </>
  );
}
