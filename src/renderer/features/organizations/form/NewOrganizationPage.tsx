/*
 * Lets only admin accounts reach the empty organization form and shows others a notice.
 */
import { useTranslation } from 'react-i18next';
import { isAdminAccount } from '../../../../shared/saas-account.ts';
import { useAuth } from '../../../account/AuthProvider.tsx';
import { PageNotice } from '../PageNotice.tsx';
import { OrganizationForm } from './OrganizationForm.tsx';

export function NewOrganizationPage() {
  const { t } = useTranslation();
  const { account, resolved } = useAuth();
  // Shows nothing until the account is known, or the signed-out notice could flash up first.
  if (!resolved) return null;
  if (!account) return <PageNotice text={t('organizations.page.signedOut')} />;
  if (!isAdminAccount(account)) return <PageNotice text={t('organizations.form.createNotAllowed')} />;
  return <OrganizationForm canEditName canEditDomains />;
}
