import { useTranslation } from 'react-i18next';
import { Button } from './Button.tsx';

/** The way out of a failure that may be over by now. */
export function RetryButton({ disabled = false, onClick }: { disabled?: boolean; onClick: () => void }) {
  const { t } = useTranslation();
  return (
    <Button variant="outline" size="sm" disabled={disabled} onClick={onClick}>
      {t('ui.tryAgain')}
    </Button>
  );
}
