/*
 * Draws the switch that hides the interface's frame and the choice of language. Both controls show
 * what their provider holds and ask it for a change, so a failed change leaves the shown value as
 * it was. The switch also shares a module variable with its ref callback, which carries the focus
 * from the old button to the new one.
 */
import { useTranslation } from 'react-i18next';
import type { Locale } from '../../../shared/i18n/index.ts';
import type { LocalePreference } from '../../../shared/ipc-contracts/preferences.ts';
import { Card } from '../../components/Card.tsx';
import { Select } from '../../components/ui/Select.tsx';
import { SwitchRow } from '../../components/ui/Switch.tsx';
import { useAutoHideUI } from '../../providers/AutoHideUIProvider.tsx';
import { useLocale } from '../../providers/LocaleProvider.tsx';
import { onOrOff, trackPreference } from './preference-changed.ts';
import { SettingRow } from './SettingRow.tsx';

/** Each language in its own words, so that whoever landed in a foreign one finds the way back. */
const LANG_NAME: Record<Locale, string> = { en: 'English', de: 'Deutsch' };
/**
 * Sorted by the shown name and not by the id: "Deutsch" comes before "English" although en is
 * listed first.
 */
const LANGUAGE_OPTIONS = (Object.keys(LANG_NAME) as Locale[])
  .map((id) => ({ id, label: LANG_NAME[id] }))
  .sort((a, b) => a.label.localeCompare(b.label));

export function InterfaceCard() {
  const { t } = useTranslation();
  return (
    <Card title={t('preferences.interface.title')}>
      <AutoHideSwitch />
      <hr />
      <LanguageChoice />
    </Card>
  );
}

// Turning the switch swaps the frame, and the page in it begins anew: its new switch takes the focus over.
let wasTurned = false;
/**
 * React also calls this ref with null when the old button goes. That call must return before the
 * flag is cleared, or the new button would find nothing to take over.
 */
function takeFocusOver(button: HTMLButtonElement | null): void {
  if (!button || !wasTurned) return;
  wasTurned = false;
  button.focus();
}

function AutoHideSwitch() {
  const { t } = useTranslation();
  const { enabled, setEnabled } = useAutoHideUI();
  const toggle = () => {
    trackPreference('auto-hide', onOrOff(!enabled));
    // Set before the request, so that it holds whenever the new button mounts. Component state
    // would not do, since it goes with the old page.
    wasTurned = true;
    setEnabled(!enabled).catch(() => {
      // Nothing was swapped, so the flag is taken back; otherwise some later mount would pull the
      // focus to the switch.
      wasTurned = false;
    });
  };
  return (
    <SwitchRow
      ref={takeFocusOver}
      label={t('preferences.autoHide.label')}
      description={t('preferences.autoHide.body')}
      checked={enabled}
      onClick={toggle}
    />
  );
}

function LanguageChoice() {
  const { t } = useTranslation();
  const { preference, resolved, setLocale } = useLocale();
  const choose = (language: LocalePreference) => {
    // Counted as a choice before it is stored, so a choice that fails to be stored is counted too.
    trackPreference('language', language);
    setLocale(language).catch(() => {});
  };
  // The preference may be "system", which has no entry in LANG_NAME. The description therefore
  // names the resolved language: with "system" resolved to de it says "Deutsch".
  return (
    <SettingRow
      label={t('preferences.language.label')}
      description={
        preference === 'system'
          ? t('preferences.language.followSystem', { language: LANG_NAME[resolved] })
          : t('preferences.language.appWide')
      }
    >
      <Select
        aria-label={t('preferences.language.label')}
        value={preference}
        onChange={(event) => choose(event.target.value as LocalePreference)}
      >
        <option value="system">{t('preferences.language.system')}</option>
        {LANGUAGE_OPTIONS.map(({ id, label }) => (
          <option key={id} value={id} lang={id}>
            {label}
          </option>
        ))}
      </Select>
    </SettingRow>
  );
}
