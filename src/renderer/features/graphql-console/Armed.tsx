/*
 * Buttons that ask for a second click before they delete or clear something. Both hand their
 * callback to one hook, which holds the armed flag and a timer, and draw that flag as text and
 * data-armed.
 */
import { Trash2 } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';

const ARMED_MS = 2600;

/** A first click arms, a second one acts; left alone, it forgets the first. */
function useArmed(act: () => void): { isArmed: boolean; click: () => void } {
  const [isArmed, setIsArmed] = useState(false);
  useEffect(() => {
    if (!isArmed) return;
    const timer = setTimeout(() => setIsArmed(false), ARMED_MS);
    // Runs on disarming and on unmounting, so a timer from an earlier arming cannot cut a later
    // one short.
    return () => clearTimeout(timer);
  }, [isArmed]);
  return {
    isArmed,
    // The flag is the one of the render that made this closure: the first click sees false and
    // only arms, a second within 2600 ms sees true, disarms and acts.
    click: () => {
      setIsArmed(!isArmed);
      if (isArmed) act();
    },
  };
}

export function ConfirmDelete({ label, onDelete }: { label: string; onDelete: () => void }) {
  const { t } = useTranslation();
  const { isArmed, click } = useArmed(onDelete);
  const title = isArmed ? t('gqlConsole.library.clickToConfirm') : label;
  return (
    <button type="button" className="gql-act" data-armed={isArmed || undefined} title={title} onClick={click}>
      {isArmed ? t('gqlConsole.library.confirm') : <Trash2 aria-label={label} />}
    </button>
  );
}

export function ConfirmClear({ onClear }: { onClear: () => void }) {
  const { t } = useTranslation();
  const { isArmed, click } = useArmed(onClear);
  return (
    <button type="button" className="gql-clear" data-armed={isArmed || undefined} onClick={click}>
      {t(`gqlConsole.library.${isArmed ? 'clickToConfirm' : 'clearAll'}`)}
    </button>
  );
}
