/*
 * Turns the start constants into one flat record, falling back where a name or id is missing.
 */
import { constants } from '../frame/start/constants.ts';

/** The user's data for the embedded application. */
export function userRecord({ fullName, loginName, userDetails, userEmails } = constants) {
  const email = userEmails[0] ?? '';
  // "A B C" gives "A" and "B C"; a blank name gives an empty first part, so the login name steps
  // in.
  const [firstName, ...otherNames] = fullName.trim().split(/\s+/);
  const userId = userDetails && 'userId' in userDetails ? userDetails.userId : undefined;
  return {
    email,
    first_name: firstName || loginName,
    last_name: otherNames.join(' '),
    user_id: userDetails?.id || userId || email,
  };
}
