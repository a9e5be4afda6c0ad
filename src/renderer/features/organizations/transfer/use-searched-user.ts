import { useFindUsers } from '../../../account/organization-queries.ts';
import { useSettled } from '../../../lib/use-settled.ts';
import { EMAIL_PATTERN } from '../email-pattern.ts';

const SEARCH_DELAY_MS = 400;

/** Looks for the account of an e-mail address once that is typed. */
export function useSearchedUser(text: string) {
  const typed = text.trim();
  const address = EMAIL_PATTERN.test(typed) ? typed : '';
  const isSettled = useSettled(address, SEARCH_DELAY_MS) === address;
  const { data: users = [], isFetching } = useFindUsers(isSettled ? address : '');
  return { users, isSearching: address !== '' && (!isSettled || isFetching) };
}
