import './FailureLine.css';

/** Why something was refused, beside the button that tried it. */
export function FailureLine({ children }: { children: string }) {
  return (
    <p role="alert" className="vr-failure-line">
      {children}
    </p>
  );
}
