import { useTranslation } from 'react-i18next';
import { BrandMark } from './BrandMark.tsx';
import { PageLayout } from './page/PageLayout.tsx';
import './ComingPage.css';

/** Holds the place of a page that isn't built yet. */
export function ComingPage({ title }: { title: string }) {
  const { t } = useTranslation();
  return (
    <PageLayout header={{ overline: t('nav.brand.tagline'), title }}>
      <BrandMark size={72} className="vr-coming-mark" />
    </PageLayout>
  );
}
