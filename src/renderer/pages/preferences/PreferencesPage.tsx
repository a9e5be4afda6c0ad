/*
 * Sets the cards of the page one below the other. It holds no setting and passes no props: each
 * card reads and writes its own, so a card can be moved or taken out without touching the others.
 */
import { useTranslation } from 'react-i18next';
import { PageLayout } from '../../components/page/PageLayout.tsx';
import { AboutCard } from './AboutCard.tsx';
import { InterfaceCard } from './InterfaceCard.tsx';
import { LegalCard } from './LegalCard.tsx';
import { McpCard } from './McpCard.tsx';
import './PreferencesPage.css';
import { PrivacyCard } from './PrivacyCard.tsx';
import { ScreeningCard } from './ScreeningCard.tsx';
import { ThemeTiles } from './ThemeTiles.tsx';
import { ToolsCard } from './ToolsCard.tsx';
import { UpdatesCard } from './UpdatesCard.tsx';

/** The settings of this installation. Each change is stored as it is made. */
export function PreferencesPage() {
  const { t } = useTranslation();
  // The header carries the title for appearance because the theme tiles follow directly. Some
  // cards draw nothing until their state is read, so the page may grow after the first render.
  return (
    <PageLayout
      header={{
        overline: t('preferences.overline'),
        title: t('preferences.appearance.title'),
        description: t('preferences.appearance.lead'),
      }}
    >
      <ThemeTiles />
      <InterfaceCard />
      <PrivacyCard />
      <ScreeningCard />
      <LegalCard />
      <UpdatesCard />
      <McpCard />
      <ToolsCard />
      <AboutCard />
    </PageLayout>
  );
}
