import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import type { UseCaseId } from '../../../../shared/use-cases.ts';
import { useVandrel } from '../../../connection/VandrelStoreProvider.tsx';
import { vandrelBridge } from '../../../lib/bridge.ts';

export interface SampleChoice {
  /** There are sample files for the use case. */
  isAvailable: boolean;
  isChosen: boolean;
  choose: (isChosen: boolean) => void;
}

/** Whether a new profile begins with sample data: the first one of a use case does, unless the user says otherwise. */
export function useSampleChoice(useCaseId: UseCaseId): SampleChoice {
  const { profiles } = useVandrel();
  const [choice, choose] = useState<boolean>();
  const { data: isAvailable = false } = useQuery({
    queryKey: ['has-sample-files', useCaseId],
    queryFn: async () => {
      try {
        return (await vandrelBridge().sampleData.listFiles(useCaseId)).length > 0;
      } catch (error) {
        console.error('[ProfileForm] sampleData.listFiles failed', error);
        return false;
      }
    },
  });
  const isFirst = !profiles.some((profile) => profile.useCaseId === useCaseId);
  return { isAvailable, isChosen: isAvailable && (choice ?? isFirst), choose };
}
