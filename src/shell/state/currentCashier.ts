import { findOpenTurn } from "../../pos/register/cashTurns";
import { useCollections } from "./collections";
import { useOpenStore } from "./openStore";
import { useSession } from "./session";
import { getActiveStore, getActiveStoreId, getEffectiveProfile } from "./storeViews";

/**
 * The person who takes a payment besides the sales, and the drawer that it goes into. Such payments are for
 * made-to-order work or store credit.
 */
export function readCashier() {
  const session = useSession.getState();
  const collections = useCollections.getState();
  const activeStoreId = getActiveStoreId(session);
  const selectedProfile = getEffectiveProfile(session, collections);
  const cashierMode = Boolean(getActiveStore(session, collections)?.cashierMode);
  const { sellerMode } = useOpenStore.getState().flags;
  const turn = findOpenTurn({
    data: collections,
    settings: { activeStoreId, selectedProfile, cashierMode, sellerMode },
  });
  return { activeStoreId, selectedProfile, shiftId: turn?.id };
}
