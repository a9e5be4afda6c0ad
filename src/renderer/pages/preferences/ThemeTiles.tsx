/*
 * Offers the three theme preferences as tiles, each with a small drawing of the result. The chosen
 * tile follows the preference of the theme provider, and a click asks that provider for the
 * change. The drawings get their colours as CSS custom properties, which the stylesheet can use.
 */
import { type LucideIcon, Monitor, Moon, Sun } from 'lucide-react';
import type { CSSProperties } from 'react';
import { useTranslation } from 'react-i18next';
import type { ThemePreference } from '../../../shared/ipc-contracts/preferences.ts';
import { ChoiceTiles } from '../../components/ChoiceTiles.tsx';
import { useTheme } from '../../providers/ThemeProvider.tsx';
import { trackPreference } from './preference-changed.ts';
import './ThemeTiles.css';

/**
 * The order here is the order on screen. Each id is also part of the translation keys, so a new
 * tile needs a label and a body.
 */
const TILES: { id: ThemePreference; icon: LucideIcon }[] = [
  { id: 'system', icon: Monitor },
  { id: 'light', icon: Sun },
  { id: 'dark', icon: Moon },
];

export function ThemeTiles() {
  const { t } = useTranslation();
  const { preference, setTheme } = useTheme();
  const choose = (theme: ThemePreference) => {
    trackPreference('theme', theme);
    // A failure is swallowed; the selected tile still shows what the provider holds.
    setTheme(theme).catch(() => {});
  };
  return (
    <ChoiceTiles
      label={t('preferences.appearance.title')}
      value={preference}
      onChange={choose}
      options={TILES.map(({ id, icon }) => ({
        value: id,
        icon,
        label: t(`preferences.theme.${id}.label`),
        description: t(`preferences.theme.${id}.body`),
        preview: <ThemePreview kind={id} />,
      }))}
    />
  );
}

/**
 * PreviewMock hands each of these colours on as one custom property.
 */
interface Miniature {
  bg: string;
  side: string;
  sideB: string;
  line: string;
}

// Not the tokens: each miniature shows its own theme, whichever is on.
const LIGHT: Miniature = { bg: '#ffffff', side: '#f3f4f6', sideB: '#eef0f3', line: '#e5e7eb' };
const DARK: Miniature = { bg: '#0a0d14', side: '#161b27', sideB: '#1f2735', line: '#1f2735' };

/**
 * "system" passes both conditions below and draws the light mock, then the dark one; "light" and
 * "dark" draw one each. Its frame takes the light border, since only "dark" asks for the dark one.
 */
function ThemePreview({ kind }: { kind: ThemePreference }) {
  return (
    <span
      className="vr-theme-preview"
      style={{ '--frame': (kind === 'dark' ? DARK : LIGHT).sideB, '--split': DARK.sideB } as CSSProperties}
    >
      {kind !== 'dark' && <PreviewMock {...LIGHT} />}
      {kind !== 'light' && <PreviewMock {...DARK} />}
    </span>
  );
}

function PreviewMock({ bg, side, sideB, line }: Miniature) {
  // The cast is needed because CSSProperties knows no custom properties.
  return (
    <span
      className="vr-preview-mock"
      style={{ '--bg': bg, '--side': side, '--side-border': sideB, '--line': line } as CSSProperties}
    >
      <span>
        <i />
        <i />
        <i />
      </span>
    </span>
  );
}
