/*
 * Checks that deleting a record of an older, unmanaged deployment is rejected with an error that
 * names the profile.
 */
import { expect, it } from 'vitest';
import { startOlderDeployment } from '../../../../test/deployments/older-service.ts';
import { createUnmanagedProfile } from '../unmanaged.ts';
import { deleteRecords } from './record-changes.ts';

it('says who can delete records of a deployment that offers no way to', async () => {
  const deployment = await startOlderDeployment({ isOpen: true });
  try {
    await createUnmanagedProfile({ draft: { name: 'Older', apiUrl: deployment.apiUrl } });
    // A string given to toThrow has to be only a part of the message.
    await expect(deleteRecords(['r'])).rejects.toThrow('"Older" deletes no records for others.');
  } finally {
    deployment.close();
  }
});
