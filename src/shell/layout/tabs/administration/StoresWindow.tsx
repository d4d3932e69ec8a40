/*
 * Feeds the administration's stores section from the shell's state and hands it the actions that
 * change stores. Opening the window rereads the stores, and so does filling one; the list itself
 * comes from the collections, so it follows them without a copy of its own.
 */
import { useEffect } from "react";
import type { AdminWindowProps } from "../../../../admin/adminSections";
import { StoresSection } from "../../../../admin/stores/StoresSection";
import { refreshStores } from "../../../actions/accountStores";
import { deletionActions } from "../../../actions/deletion";
import { storeActions } from "../../../actions/stores";
import { touchLocalSyncMarkers } from "../../../services/localSyncMarkers";
import { setStoreReadyNotice, showNotification } from "../../../services/notices";
import { useCollections } from "../../../state/collections";
import { isAccountOwner, useOpenStore } from "../../../state/openStore";
import { useSession } from "../../../state/session";

export default function StoresWindow(props: AdminWindowProps) {
  const { store } = useOpenStore();
  const stores = useCollections((collections) => collections.stores);
  const accountUid = useSession(({ authUser }) => authUser?.uid ?? "");
  const isOwner = useSession(isAccountOwner);
  // The void makes the effect return undefined; React would take a returned promise for a cleanup
  // function.
  useEffect(() => void refreshStores(), []);
  // Stands after the hooks, since React needs the same hooks in the same order on each render,
  // with a store or without.
  if (!store) return null;
  return (
    <StoresSection
      {...props}
      store={store}
      stores={stores}
      accountUid={accountUid}
      isAccountOwner={isOwner}
      actions={storeActions}
      deletion={deletionActions}
      onStoreReady={() => setStoreReadyNotice(true)}
      onStoreFilled={tellFilledStore}
      showNotification={showNotification}
    />
  );
}

function tellFilledStore(storeId: string): void {
  void touchLocalSyncMarkers(["inventory", "customers"], { storeId, reason: "store-import" });
  // The products brought their categories, which stand on the store's record.
  void refreshStores();
}
