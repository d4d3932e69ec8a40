/*
 * Gathers what the store's settings need for parcels: the data's owner, the profile, the store's
 * orders, and the calls that reread those orders or connect and disconnect the shipping account.
 */
import { useMemo } from "react";
import { getAccountDataOwner } from "../../../../core/backend/accountDataOwner";
import type { StoreShipping } from "../../../../store-settings/settingsSection";
import { disconnectStoreAccount, openEnvios99Connect } from "../../../actions/shippingAccount";
import { readInTurn } from "../../../loading/refreshCollections";
import { useCollections } from "../../../state/collections";
import { getStoreOrders } from "../../../state/storeRecords";

/** What the store's settings need to know about its parcels. */
export function useStoreShipping(storeId = "", profileId = ""): StoreShipping {
  const orders = useCollections((collections) => getStoreOrders(collections.orders, storeId));
  // Keeps the object's identity until the store, the profile or the orders change. The owner is
  // read at those moments too, not on each render.
  return useMemo(
    () => ({
      ownerUid: getAccountDataOwner(),
      profileId,
      orders,
      onRefreshOrders: () => readInTurn("orders", storeId),
      onConnectEnvios99Account: openEnvios99Connect,
      onDisconnectEnvios99Account: disconnectStoreAccount,
    }),
    [storeId, profileId, orders],
  );
}
