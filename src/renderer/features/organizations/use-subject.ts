import { useState } from 'react';

/**
 * What a page of an organization is about, together with the dialog that gives or takes it away: once that is done, the lists
 * have forgotten it before the page is left.
 */
export function useSubject<T>(organizationId: string | undefined, listed: T | undefined) {
  const [asked, setAsked] = useState<{ organizationId: string | undefined; about: T }>();
  const about = asked?.organizationId === organizationId ? asked?.about : undefined;
  return {
    subject: listed ?? about,
    dialog: {
      isOpen: about !== undefined,
      setIsOpen: (isOpen: boolean) => setAsked(isOpen && listed ? { organizationId, about: listed } : undefined),
    },
  };
}

export type SubjectDialog = ReturnType<typeof useSubject>['dialog'];
