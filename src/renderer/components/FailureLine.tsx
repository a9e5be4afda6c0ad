import type { Ref } from 'react';
import './FailureLine.css';

/** Why something was refused, beside the button that tried it. What a prompt can save takes `showWhole` as its `ref`. */
export function FailureLine({ ref, children }: { ref?: Ref<HTMLParagraphElement>; children: string }) {
  return (
    <p ref={ref} role="alert" className="vr-failure-line">
      {children}
    </p>
  );
}
