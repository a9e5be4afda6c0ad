import { useCallback } from 'react';
import { useTranslation } from 'react-i18next';

/** An e-mail domain as the cloud account stores it. */
export function normalizeDomain(domain: string): string {
  return domain.trim().toLowerCase().replace(/^@/, '').replace(/\.$/, '');
}

export interface DomainChanges {
  /** Normalized, each once. */
  entered: string[];
  add: string[];
  /** As they were stored. */
  remove: string[];
}

export function domainChanges(before: readonly string[], enteredTexts: readonly string[]): DomainChanges {
  const entered = new Set(enteredTexts.map(normalizeDomain).filter((domain) => domain !== ''));
  const known = new Set(before.map(normalizeDomain));
  return {
    entered: [...entered],
    add: [...entered].filter((domain) => !known.has(domain)),
    remove: before.filter((domain) => !entered.has(normalizeDomain(domain))),
  };
}

/** The first one, and how many others there are, in the words of `more`. */
export function domainSummary([first, ...others]: readonly string[], more: (count: number) => string): string {
  if (first === undefined) return '';
  return others.length === 0 ? `@${first}` : `@${first}, ${more(others.length)}`;
}

export function domainList(domains: readonly string[]): string {
  return domains.map((domain) => `@${domain}`).join(', ');
}

export function useDomainSummary(): (domains: readonly string[]) => string {
  const { t } = useTranslation();
  return useCallback((domains) => domainSummary(domains, (count) => t('organizations.domainsMore', { count })), [t]);
}
