import { useTranslation } from 'react-i18next';

/** Puts a form schema's message into the page's language, if it is a key; the schema library's own stay as they are. */
export function useValidationText(): (message: string | undefined) => string | undefined {
  const { t, i18n } = useTranslation();
  return (message) => (message && i18n.exists(message) ? t(message) : message);
}
