import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { TeamProfile } from "../../core/rules/profiles";
import { readStored, removeStored, writeStored } from "../../core/runtime/deviceStorage";
import { isInviteMode } from "../state/invite";

/**
 * A device that is lost stays signed in. Giving its profile another PIN shuts it out: each device notes which PIN opened
 * the profile on it, by the time when that one was given, and asks again once the profile has another. The cloud itself
 * shuts out devices of the staff.
 */
export function noteOpenedPin(profile: TeamProfile): void {
  // If the device has no room, the older note has to go: it would shut out somebody who has just typed the new PIN.
  if (!writeStored(keyOf(profile), describePin(profile))) removeStored(keyOf(profile));
}

/** True also if nothing was noted yet. */
export function isOpenedByItsPin(profile: TeamProfile): boolean {
  return isInviteMode() || (readStored(keyOf(profile)) ?? describePin(profile)) === describePin(profile);
}

const keyOf = ({ storeId, id }: TeamProfile) => `quorvi-opened-pin-${getAccountDataOwner()}-${storeId}-${id}`;

/** The hash won't do: the same PIN gets another one where an older form of it is replaced. */
const describePin = ({ credentialUpdatedAt }: TeamProfile) => credentialUpdatedAt ?? "";
