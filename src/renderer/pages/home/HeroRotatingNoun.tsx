/*
 * Shows a noun that is typed, held and deleted letter by letter, then followed by the next. The
 * state holds the text so far, and each change of it sets the timer for the step after, as
 * `nextTyping` decides.
 */
import { useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useMayLoop } from '../../lib/use-may-loop.ts';
import { nextTyping, type TypingPace } from './typed-word.ts';

interface HeroRotatingNounProps extends Partial<TypingPace> {
  words?: readonly string[];
}

/** Types one word after the other. Without motion, and for screen readers, the first one stands. */
export function HeroRotatingNoun({ words, typeMs = 95, deleteMs = 45, holdMs = 1300 }: HeroRotatingNounProps) {
  const { t } = useTranslation();
  // A caller that passes `words` should keep the same array between renders: a new one reruns the
  // effect and starts the pending wait again.
  const nouns = useMemo(
    () => words ?? ['person', 'company', 'entity'].map((noun) => t(`home.hero.rotatingNoun.${noun}`)),
    [words, t],
  );
  const mayLoop = useMayLoop();
  const [typing, setTyping] = useState({ text: '', word: 0, isDeleting: false });

  useEffect(() => {
    if (!mayLoop) return;
    const next = nextTyping(typing, nouns, { typeMs, deleteMs, holdMs });
    const timer = setTimeout(() => setTyping(next.typing), next.afterMs);
    // Clears the pending step, so there is at most one timer at a time and none after unmounting.
    return () => clearTimeout(timer);
  }, [typing, nouns, typeMs, deleteMs, holdMs, mayLoop]);

  return (
    <em>
      <span className="vr-visually-hidden">{nouns[0]}</span>
      <span aria-hidden className="vr-home-typed">
        {mayLoop ? typing.text : nouns[0]}
      </span>
    </em>
  );
}
