import { useEffect, useState } from 'react';

/** The text as far as it is typed: one more character every `rateMs`, from the first again when the text changes. */
export function useTypedOut(text: string | null, rateMs: number): string | null {
  const [typed, setTyped] = useState({ text, length: 1 });
  if (typed.text !== text) setTyped({ text, length: 1 });

  useEffect(() => {
    if (text === null) return;
    const timer = setInterval(() => {
      setTyped((before) => {
        if (before.length + 1 >= text.length) clearInterval(timer);
        return { text, length: before.length + 1 };
      });
    }, rateMs);
    return () => clearInterval(timer);
  }, [text, rateMs]);

  return text === null ? null : text.slice(0, typed.text === text ? typed.length : 1);
}
