import { readStored } from "../runtime/deviceStorage";

/** The key for the person who signed in last and hasn't signed out since. */
export const LAST_UID_KEY = "quorvi:local-boot-last-uid:v1";

/** The key for what a device of the staff keeps of the store that admitted it. */
export const INVITE_SESSION_KEY = "quorvi-profile-invite-session-v1";

/** A store was left open here: whoever comes back most likely goes on in it. */
export function wasStoreLeftOpen(): boolean {
  return [LAST_UID_KEY, INVITE_SESSION_KEY].some((key) => readStored(key) !== null);
}
