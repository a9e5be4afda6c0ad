import { useQuery } from '@tanstack/react-query';
import { useTranslation } from 'react-i18next';
import { Card } from '../../components/Card.tsx';
import { useVandrel } from '../../connection/VandrelStoreProvider.tsx';
import { vandrelBridge } from '../../lib/bridge.ts';
import { ONCE_A_VISIT } from '../../lib/query-options.ts';

const COPYRIGHT = '© 2026 Brannick';

export function AboutCard() {
  const { t } = useTranslation();
  const dataDir = useDataDir() ?? '…';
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

/** Where the active profile keeps its data. */
function useDataDir(): string | undefined {
  const { activeProfile } = useVandrel();
  const { data: defaultDir } = useQuery({
    ...ONCE_A_VISIT,
    queryKey: ['default-data-dir', activeProfile?.id],
    queryFn: () => vandrelBridge().app.defaultDataDir(activeProfile?.id ?? ''),
    enabled: activeProfile !== null,
  });
  return activeProfile?.dataDir || defaultDir;
}
