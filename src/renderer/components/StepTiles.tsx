/*
 * Draws a numbered list of steps and derives the state of each from its position alone, so the
 * caller moves it on by changing one number. It keeps no state and takes no clicks.
 */
import { Check } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import './StepTiles.css';
import { Panel } from './ui/Panel.tsx';

export type StepTilesProps = {
  /** Their labels differ from each other. */
  steps: { label: string; description: string }[];
  /** Counted from 0; past the last one every step is done. */
  current: number;
};

/** Where one is on a screen of several steps. */
export function StepTiles({ steps, current }: StepTilesProps) {
  const { t } = useTranslation();
  return (
    <Panel padding="none">
      <ol className="vr-steps">
        {steps.map(({ label, description }, index) => {
          // People count from 1: index 0 is marked 1 and headed with 01.
          const number = index + 1;
          // With three steps and `current` 1, the first is done, the second is current and the
          // third is neither. At 3 all are done and none is current.
          const isDone = index < current;
          return (
            <li
              key={label}
              className="vr-step"
              data-done={isDone || undefined}
              aria-current={index === current ? 'step' : undefined}
            >
              <span className="vr-step-marker">{isDone ? <Check aria-hidden /> : number}</span>
              <span className="vr-step-text">
                <span className="vr-overline">
                  {t('ui.stepTiles.step', { number: String(number).padStart(2, '0') })}
                </span>
                <b>{label}</b>
                <span>{description}</span>
              </span>
            </li>
          );
        })}
      </ol>
    </Panel>
  );
}
