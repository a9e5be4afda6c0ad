/*
 * Checks when a profile may move, how the region follows a change of account, and what part of a
 * location is sent as a change. The three sample accounts cover the cases: 'dedicated' has a
 * single region, 'partner' has two, and neither has the stored region.
 */
import { expect, it } from 'vitest';
import type { InstanceSettings } from '../../../../shared/saas-instance-settings.ts';
import type { SaasOrganizationInstance } from '../../../../shared/saas-organization.ts';
import { canMove, inAccount, isOffered, locationChange } from './location.ts';

const settings: InstanceSettings = {
  awsAccount: 'shared',
  awsRegion: 'eu-west-1',
  awsAccountOptions: [
    { account: 'shared', regions: ['eu-west-1', 'eu-central-1'] },
    { account: 'dedicated', regions: ['us-east-1'] },
    { account: 'partner', regions: ['us-east-1', 'us-east-2'] },
  ],
  featureFlags: [],
};

it.each([
  ['CREATED', false, true],
  ['DESTROYED', false, true],
  ['CREATED', true, false],
  ['READY', false, false],
])('in the state %s, protected: %s, can move: %s', (state, isProtected, expected) => {
  // The cast lets the test give just the two fields that vary between the cases.
  const instance = { state, protected: isProtected } as SaasOrganizationInstance;
  expect(canMove(instance, settings)).toBe(expected);
  // Without accounts to choose from, even a state that allows a move doesn't help.
  expect(canMove(instance, { awsAccountOptions: [] })).toBe(false);
});

it('takes a region along to another account only where that has it', () => {
  const stored = { awsAccount: 'shared', awsRegion: 'eu-west-1' };
  const dedicated = inAccount(settings, 'dedicated', stored);
  expect(dedicated).toEqual({ awsAccount: 'dedicated', awsRegion: 'us-east-1' });
  const partner = inAccount(settings, 'partner', stored);
  // 'partner' lacks eu-west-1 and has two regions, so none is picked and the location isn't
  // offered until someone chooses.
  expect([partner.awsRegion, isOffered(settings, partner)]).toEqual(['', false]);
  // From 'dedicated' the region us-east-1 is kept, because 'partner' has it too.
  expect(inAccount(settings, 'partner', dedicated).awsRegion).toBe('us-east-1');

  expect(locationChange(settings, stored)).toBeNull();
  expect(locationChange(settings, { ...stored, awsRegion: 'eu-central-1' })).toEqual({ awsRegion: 'eu-central-1' });
  expect(locationChange(settings, dedicated)).toEqual(dedicated);
});
