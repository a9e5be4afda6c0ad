import type { TFunction } from 'i18next';

/**
 * What a rule says of itself or compares, in the page's language. Engines answer in English: the words of shipped rules
 * are known, also where they run elsewhere, and a configuration that has words of its own keeps them.
 */
export function translatedRule(description: string, t: TFunction): string {
  const texts: object = t('exploration.ruleTexts', { returnObjects: true });
  return Object.hasOwn(texts, description) ? (texts as { [english: string]: string })[description]! : description;
}
