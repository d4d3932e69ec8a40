import { rememberLast } from "../../core/runtime/rememberLast";
import { type AccessFlags, getAccessFlags } from "../settings/accessFlags";
import type { Collections } from "./collections";
import type { Session } from "./session";
import { getActiveStore, getEffectiveProfile, isMatrixAdmin } from "./storeViews";

/** Dozens of components ask with each change of the state, and nearly always get what they had. */
const readFlags = rememberLast(getAccessFlags);

/** What the profile in use may see and do right now. */
export function getCurrentAccess(
  session: Session,
  collections: Pick<Collections, "stores" | "profiles" | "inventory">,
): AccessFlags {
  return readFlags({
    store: getActiveStore(session, collections),
    profile: getEffectiveProfile(session, collections),
    isMatrixAdmin: isMatrixAdmin(session),
    hasInventoryRows: collections.inventory.length > 0,
    isOnline: session.isOnline,
  });
}
