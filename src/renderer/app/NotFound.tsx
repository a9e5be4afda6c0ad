import { useTranslation } from 'react-i18next';
import { ViewState } from '../components/ui/ViewState.tsx';

/** For addresses of old links and of agents, such as that of a profile that was deleted. */
export function NotFound() {
  const { t } = useTranslation();
  return <ViewState kind="empty">{t('nav.notFound')}</ViewState>;
}
