/*
 * Shows a promotional panel with a headline, two kinds of deployment, two buttons that open
 * outside pages, and the animated comparison beside them. It takes no props and is memoized, so a
 * render of its parent stops here.
 */
import { ArrowRight, BookOpen, Database, type LucideIcon, Zap } from 'lucide-react';
import { memo } from 'react';
import { Trans, useTranslation } from 'react-i18next';
import { Button } from '../../../../components/ui/Button.tsx';
import { ConcurrencyViz } from './ConcurrencyViz.tsx';
import './ScaleCTA.css';

/**
 * Target of the main button; the one below belongs to the secondary button.
 */
const SCALE_URL = 'https://vandrel.example/upgrade';
const DOCS_URL = 'https://docs.vandrel.example/vandrel';

/**
 * Returns a click handler rather than opening at once, so it can be called while rendering. The
 * new page gets no handle on this window through noopener, and void drops the result of
 * window.open.
 */
const openOutside = (url: string) => () => void window.open(url, '_blank', 'noopener');

/** Tells those who wait for many records where it goes faster. The counters above it change ten times a second. */
export const ScaleCTA = memo(function ScaleCTA() {
  // A change of language still gets through memo, since this hook triggers its own render.
  const { t } = useTranslation();
  return (
    <section className="vr-scale dark">
      <div className="vr-scale-text">
        <p className="vr-overline">{t('batch.cta.overline')}</p>
        <h2>
          {t('batch.cta.headlineLine1')}
          <br />
          <Trans i18nKey="batch.cta.headlineLine2" components={{ em: <em /> }} />
        </h2>
        <p>{t('batch.cta.body')}</p>
        <ul>
          <Deployment icon={Zap} name={t('batch.cta.saas.name')} meta={t('batch.cta.saas.meta')} />
          <Deployment icon={Database} name={t('batch.cta.selfHosted.name')} meta={t('batch.cta.selfHosted.meta')} />
        </ul>
        <div className="vr-scale-actions">
          <Button onClick={openOutside(SCALE_URL)}>
            {t('batch.cta.scaleButton')}
            <ArrowRight aria-hidden />
          </Button>
          <Button variant="secondary" onClick={openOutside(DOCS_URL)}>
            <BookOpen aria-hidden />
            {t('batch.cta.docsButton')}
          </Button>
        </div>
      </div>
      <ConcurrencyViz />
    </section>
  );
});

/**
 * The prop is renamed to Icon because JSX takes a lowercase tag for an HTML element.
 */
function Deployment({ icon: Icon, name, meta }: { icon: LucideIcon; name: string; meta: string }) {
  return (
    <li>
      <Icon size={16} aria-hidden />
      <b>{name}</b>
      <span>{meta}</span>
    </li>
  );
}
