/*
 * Holds the pending edits to a profile's location and flags, and derives from them what a save
 * would send and whether it can be sent. Everything is measured against the stored settings, so
 * edits that match them fall away when fresh settings arrive. While settings are missing there are
 * no flags to compare with, and flag edits are kept as they are.
 */
import { useState } from 'react';
import type { InstanceSettings } from '../../../../shared/saas-instance-settings.ts';
import type { SaasOrganizationInstance } from '../../../../shared/saas-organization.ts';
import { useEdited } from '../use-edits.ts';
import { editFlag, type FlagEdits, featureFlagChanges, hasFlagProblems } from './flag-edits.ts';
import { canMove, isOffered, type LocationChoice, locationChange, storedLocation } from './location.ts';

/**
 * Shared by all uses of the hook; that is fine because `editFlag` copies the map before changing
 * it.
 */
const NO_EDITS: FlagEdits = new Map();

/** How a profile is to be deployed, laid over what is stored. */
export function useDeploymentEdits(instance: SaasOrganizationInstance, settings: InstanceSettings | null | undefined) {
  const stored = storedLocation(settings);
  const [awsAccount, setAccount] = useEdited(stored.awsAccount);
  const [awsRegion, setRegion] = useEdited(stored.awsRegion);
  const [edits, setEdits] = useState(NO_EDITS);
  const flags = settings?.featureFlags ?? [];
  const open = openFlagEdits(flags, edits);
  // Setting state during render makes React render again at once. Comparing sizes is enough, as
  // `openFlagEdits` can only drop entries, and it is needed: `open` may be a new map each time, so
  // comparing identities would loop.
  if (open.size !== edits.size) setEdits(open);

  const location = { awsAccount, awsRegion };
  // Where the profile can't move, a differing location is neither sent nor counted as invalid.
  const move = settings && canMove(instance, settings) ? locationChange(settings, location) : null;
  return {
    location,
    setLocation(choice: LocationChoice) {
      setAccount(choice.awsAccount);
      setRegion(choice.awsRegion);
    },
    flagEdits: open,
    setFlagEdits: setEdits,
    changes: { flags: featureFlagChanges(flags, open), location: move },
    /** Whether something of it can't be saved. */
    isInvalid: hasFlagProblems(flags, open) || (settings && move ? !isOffered(settings, location) : false),
  };
}

/** What was saved is no edit any more. */
function openFlagEdits(flags: InstanceSettings['featureFlags'], edits: FlagEdits): FlagEdits {
  // With '7' typed over a stored 4 the edit stays; once 7 is stored, `editFlag` finds both alike
  // and removes it.
  return flags.reduce((open, flag) => {
    const edit = open.get(flag.key);
    return edit ? editFlag(open, flag, edit) : open;
  }, edits);
}
