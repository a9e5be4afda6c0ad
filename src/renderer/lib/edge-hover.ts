import { useEffect, useMemo, useRef, useState } from 'react';

const HIDE_DELAY_MS = 500;

/** A panel that hides at an edge of the window and comes back while the pointer or the focus is there. */
export function useEdgeHover() {
  const [visible, setVisible] = useState(false);
  const hideTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(hideTimer.current), []);

  const actions = useMemo(
    () => ({
      reveal() {
        clearTimeout(hideTimer.current);
        setVisible(true);
      },
      scheduleHide() {
        clearTimeout(hideTimer.current);
        hideTimer.current = setTimeout(() => setVisible(false), HIDE_DELAY_MS);
      },
    }),
    [],
  );
  return { visible, ...actions };
}
