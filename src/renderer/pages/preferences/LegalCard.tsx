/*
 * Offers the licence terms in a dialog and reads them through the bridge only when they are asked
 * for. The open state drives both the dialog and the query, so a visit without a click causes no
 * read.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Card } from '../../components/Card.tsx';
import { Dialog, DialogBody, DialogContent, DialogHeader, DialogTitle } from '../../components/ui/Dialog.tsx';
import { SettingText } from '../../components/ui/Switch.tsx';
import { ViewState } from '../../components/ui/ViewState.tsx';
import { vandrelBridge } from '../../lib/bridge.ts';
import { ONCE_A_VISIT } from '../../lib/query-options.ts';

export function LegalCard() {
  const { t } = useTranslation();
  const [isOpen, setIsOpen] = useState(false);
  // The data outlives the closing of the dialog while the card stays mounted, since only "enabled"
  // changes then.
  const { data: terms, isError } = useQuery({
    ...ONCE_A_VISIT,
    queryKey: ['eula'],
    queryFn: () => vandrelBridge().legal.getEula(),
    enabled: isOpen,
  });
  // In the dialog, loading is shown only while there is neither text nor error. Text is tested
  // against undefined and not for truth, so an empty answer ends the loading as well.
  return (
    <Card title={t('preferences.legal.title')}>
      <button type="button" className="vr-setting" aria-haspopup="dialog" onClick={() => setIsOpen(true)}>
        <SettingText label={t('preferences.legal.eulaLabel')} description={t('preferences.legal.eulaBody')} />
        <span className="vr-setting-link">{t('preferences.legal.view')}</span>
      </button>
      <Dialog open={isOpen} onOpenChange={setIsOpen}>
        <DialogContent focusesBox>
          <DialogHeader>
            <DialogTitle>{t('preferences.legal.eulaLabel')}</DialogTitle>
          </DialogHeader>
          <DialogBody className="vr-eula">
            {terms !== undefined && <pre>{terms}</pre>}
            {isError && <ViewState kind="error">{t('preferences.legal.loadError')}</ViewState>}
            {terms === undefined && !isError && <ViewState kind="loading">{t('preferences.legal.loading')}</ViewState>}
          </DialogBody>
        </DialogContent>
      </Dialog>
    </Card>
  );
}
