import { useTranslation } from 'react-i18next';

/** What a profile is, by the tags of its connection. */
export const TAG_LABEL_KEY: Record<string, string> = {
  local: 'profiles.page.badgeLocal',
  managed: 'profiles.page.badgeManaged',
  private: 'profiles.page.badgePrivate',
  external: 'profiles.page.badgeExternal',
  attached: 'profiles.page.badgeAttached',
  'no-auth': 'profiles.page.badgeNoAuth',
};

/** The badges in the header of a profile's form. */
export function useInstanceBadges(tags: readonly string[]): { label: string }[] {
  const { t } = useTranslation();
  return tags.map((tag) => ({ label: t(TAG_LABEL_KEY[tag] ?? tag) }));
}
