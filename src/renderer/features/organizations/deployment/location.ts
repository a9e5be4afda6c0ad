import type { InstanceLocation } from '../../../../shared/ipc-contracts/cloud-account.ts';
import { isUndeployed } from '../../../../shared/saas-account.ts';
import type { InstanceSettings } from '../../../../shared/saas-instance-settings.ts';
import type { SaasOrganizationInstance } from '../../../../shared/saas-organization.ts';

/** Where a profile is to be deployed; empty texts stand for nowhere. */
export interface LocationChoice {
  awsAccount: string;
  awsRegion: string;
}

type Options = Pick<InstanceSettings, 'awsAccountOptions'>;

export function storedLocation(settings: InstanceSettings | null | undefined): LocationChoice {
  return { awsAccount: settings?.awsAccount ?? '', awsRegion: settings?.awsRegion ?? '' };
}

export function canMove(instance: SaasOrganizationInstance, { awsAccountOptions }: Options): boolean {
  return Boolean(awsAccountOptions?.length) && !instance.protected && isUndeployed(instance);
}

export function regionsOf({ awsAccountOptions }: Options, account: string): readonly string[] {
  return awsAccountOptions?.find((option) => option.account === account)?.regions ?? [];
}

export function isOffered(options: Options, { awsAccount, awsRegion }: LocationChoice): boolean {
  return regionsOf(options, awsAccount).includes(awsRegion);
}

/** Keeps the region where the account has it, and takes the only one where there is no choice. */
export function inAccount(options: Options, awsAccount: string, { awsRegion }: LocationChoice): LocationChoice {
  const regions = regionsOf(options, awsAccount);
  if (regions.includes(awsRegion)) return { awsAccount, awsRegion };
  const [only = ''] = regions.length === 1 ? regions : [];
  return { awsAccount, awsRegion: only };
}

/** What of the location differs from the stored one; null for nothing. */
export function locationChange(settings: InstanceSettings, choice: LocationChoice): InstanceLocation | null {
  const stored = storedLocation(settings);
  const change: InstanceLocation = {
    ...(choice.awsAccount !== stored.awsAccount && { awsAccount: choice.awsAccount }),
    ...(choice.awsRegion !== stored.awsRegion && { awsRegion: choice.awsRegion }),
  };
  return Object.keys(change).length > 0 ? change : null;
}
