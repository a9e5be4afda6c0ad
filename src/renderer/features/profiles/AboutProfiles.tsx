/*
 * Two cards explain what profiles are and how the person and company schemas differ. All text
 * comes from the translations; Trans turns a code tag in the first text into an element, so
 * translations have to keep that tag's name.
 */
import { Building2, User } from 'lucide-react';
import { Trans, useTranslation } from 'react-i18next';
import { Card } from '../../components/Card.tsx';
import './AboutProfiles.css';

export function AboutProfiles() {
  const { t } = useTranslation();
  return (
    <div className="vr-about-profiles">
      <Card title={t('profiles.page.aboutTitle')}>
        <p>
          <Trans i18nKey="profiles.page.aboutBody" components={{ code: <code /> }} />
        </p>
      </Card>
      <Card title={t('profiles.page.schemasTitle')}>
        <ul>
          <li>
            <User aria-hidden />
            <b>{t('profiles.schema.person')}</b>
            {t('profiles.page.personDesc')}
          </li>
          <li>
            <Building2 aria-hidden />
            <b>{t('profiles.schema.company')}</b>
            {t('profiles.page.companyDesc')}
          </li>
        </ul>
      </Card>
    </div>
  );
}
