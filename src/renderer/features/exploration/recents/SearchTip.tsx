/*
 * Shows one tip, picked at random, under a translated heading.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import './SearchTip.css';

/**
 * Each entry is the last part of a translation key, so a new one needs its text in the
 * translations too.
 */
const TIPS = [
  'emptyProfile',
  'idAsName',
  'enterHarder',
  'staring',
  'entitiesToResolve',
  'notImported',
  'carKeys',
  'sameName',
  'eyesClosed',
  'anything',
  'searchBox',
  'redButton',
  'coffee',
  'ownName',
  'logo',
];

/** Another one at each visit. */
export function SearchTip() {
  const { t } = useTranslation();
  // The initializer runs once per mount, so the tip doesn't change when the component renders
  // again.
  const [tip] = useState(() => TIPS[Math.floor(Math.random() * TIPS.length)]);
  return (
    <section className="vr-search-tip">
      <h2 className="vr-overline">{t('exploration.workspace.searchTips.title')}</h2>
      <p>{t(`exploration.workspace.searchTips.tips.${tip}`)}</p>
    </section>
  );
}
