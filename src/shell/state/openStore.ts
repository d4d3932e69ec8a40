import { create } from "zustand";
import { shallow } from "zustand/shallow";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { StoreRecord } from "../../core/rules/accountRecords";
import type { TeamProfile } from "../../core/rules/profiles";
import { type AccessFlags, getAccessFlags } from "../settings/accessFlags";
import { useCollections } from "./collections";
import { type Session, useSession } from "./session";
import { getActiveStore, getEffectiveProfile, isMatrixAdmin } from "./storeViews";

export interface OpenStore {
  store: StoreRecord | null;
  /** The profile in use, chosen or not. */
  profile: TeamProfile | null;
  flags: AccessFlags;
}

/** The open store, who works in it, and what they may see and do right now. A sale or a new product changes none of it. */
export const useOpenStore = create<OpenStore>(readOpenStore);

function readOpenStore(): OpenStore {
  const [session, collections] = [useSession.getState(), useCollections.getState()];
  const store = getActiveStore(session, collections);
  const profile = getEffectiveProfile(session, collections);
  const flags = getAccessFlags({
    store,
    profile,
    isMatrixAdmin: isMatrixAdmin(session),
    hasInventoryRows: collections.inventory.length > 0,
    isOnline: session.isOnline,
  });
  return { store, profile, flags };
}

/** Worked out once for the dozens of components that ask. They hear of it only when it has changed. */
const followState = () =>
  useOpenStore.setState((before) => {
    const { store, profile, flags } = readOpenStore();
    const current = { store, profile: keepSame(before.profile, profile), flags: keepSame(before.flags, flags) };
    return shallow(before, current) ? before : current;
  });

const keepSame = <Value>(before: Value, now: Value): Value => (shallow(before, now) ? before : now);

useSession.subscribe(followState);
useCollections.subscribe(followState);

/** The person whose account it is goes from store to store as they like. */
export function isAccountOwner({ authUser }: Session): boolean {
  return authUser !== null && !authUser.isAnonymous && getAccountDataOwner() === authUser.uid;
}
