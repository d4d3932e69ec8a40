import { useShallow } from "zustand/react/shallow";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { useCollections } from "./collections";
import { getCurrentAccess } from "./currentAccess";
import { type Session, useSession } from "./session";
import { getActiveStore, getEffectiveProfile } from "./storeViews";

/** The open store, who works in it, and what they may do. A sale or a new product changes none of it. */
export function useOpenStore() {
  const session = useSession();
  const store = useCollections((collections) => getActiveStore(session, collections));
  const profile = useCollections(useShallow((collections) => getEffectiveProfile(session, collections)));
  const flags = useCollections(useShallow((collections) => getCurrentAccess(session, collections)));
  return { store, profile, flags };
}

/** The person whose account it is goes from store to store as they like. */
export function isAccountOwner({ authUser }: Session): boolean {
  return authUser !== null && !authUser.isAnonymous && getAccountDataOwner() === authUser.uid;
}
