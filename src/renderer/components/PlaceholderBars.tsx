import './PlaceholderBars.css';

const OPACITIES = [1, 0.8, 0.6, 0.4];

/** Holds the room of content whose shape isn't known yet. */
export function PlaceholderBars() {
  return (
    <div className="vr-placeholder-bars" aria-hidden>
      {OPACITIES.map((opacity) => (
        <div key={opacity} style={{ opacity }}>
          <span />
        </div>
      ))}
    </div>
  );
}
