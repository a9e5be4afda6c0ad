/*
 * Gives a profile's own data directory, or else the default one that the bridge names for its id;
 * without a profile nothing is asked.
 */
import { useQuery } from '@tanstack/react-query';
import type { Profile } from '../../shared/ipc-contracts/profiles.ts';
import { vandrelBridge } from './bridge.ts';
import { ONCE_A_VISIT } from './query-options.ts';

/** Where a local profile keeps its records. */
export function useDataDir(profile: Profile | null | undefined): string | undefined {
  const { data: defaultDir } = useQuery({
    ...ONCE_A_VISIT,
    queryKey: ['default-data-dir', profile?.id],
    queryFn: () => vandrelBridge().app.defaultDataDir(profile?.id ?? ''),
    enabled: Boolean(profile),
  });
  // With `||`, an empty `dataDir` falls back to the default too.
  return profile?.dataDir || defaultDir;
}
