import type { SaasInstance } from '../../../../shared/saas-account.ts';
import { roleAtLeast } from '../../../account/organization-roles.ts';

export interface InstanceViewer {
  isPlatformAdmin: boolean;
  /** Of the organization that the instance belongs to, if it does to one. */
  managesOwner: boolean;
  /** On the instance; undefined where it wasn't read. */
  role: string | undefined;
  hasFullUi: boolean;
}

/** What somebody may do with a cloud instance. The account service has the last word. */
export function instanceRights({ organizationId, attached }: SaasInstance, viewer: InstanceViewer) {
  const { isPlatformAdmin, managesOwner, role, hasFullUi } = viewer;
  const mayTransfer = isPlatformAdmin || (organizationId ? managesOwner : !attached);
  const mayRename = mayTransfer || (role === undefined ? hasFullUi : roleAtLeast(role, 'MAINTAINER'));
  return { mayTransfer, mayRename };
}
