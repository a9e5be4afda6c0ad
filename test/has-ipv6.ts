import { networkInterfaces } from 'node:os';

/** Many containers have none, and so no "::1". */
export const hasIpv6 = Object.values(networkInterfaces())
  .flat()
  .some((own) => own?.address === '::1');
