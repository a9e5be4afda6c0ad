import { useEffect, useRef, useState } from 'react';

/** Copies a text, and tells for a moment that it did. */
export function useCopied(copiedMs = 1500): { copied: boolean; copy: (text: string) => Promise<void> } {
  const [copied, setCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  const copy = async (text: string) => {
    try {
      await navigator.clipboard.writeText(text);
    } catch {
      return; // the value stands there to be copied by hand
    }
    if (timer.current) return; // a second click copies again, but the mark ends with the first
    setCopied(true);
    timer.current = setTimeout(() => {
      timer.current = undefined;
      setCopied(false);
    }, copiedMs);
  };
  return { copied, copy };
}
