import { useTranslation } from 'react-i18next';
import { Card } from '../../components/Card.tsx';
import { useVandrel } from '../../connection/VandrelStoreProvider.tsx';
import { useDataDir } from '../../lib/use-data-dir.ts';

const COPYRIGHT = '© 2026 Brannick';

export function AboutCard() {
  const { t } = useTranslation();
  // The ellipsis stands for as long as the hook has no folder to give. The title attribute below
  // repeats the value, so a shortened path can be read in full.
  const dataDir = useDataDir(useVandrel().activeProfile) ?? '…';
  return (
    <Card title={t('preferences.about.title')}>
      <dl className="vr-facts">
        <dt>{t('preferences.about.dataDir')}</dt>
        <dd className="vr-cut" title={dataDir}>
          {dataDir}
        </dd>
        <dt>{t('preferences.about.copyright')}</dt>
        <dd>{COPYRIGHT}</dd>
      </dl>
    </Card>
  );
}
