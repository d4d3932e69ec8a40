import { useMemo } from "react";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import { ImportsPage } from "../../../suppliers/imports/ImportsPage";
import type { ImportsShell } from "../../../suppliers/imports/importsShell";
import { enterArrivedGoods } from "../../actions/arrivedGoods";
import { onConfigureInventoryProducts } from "../../actions/importReview";
import {
  deleteImport,
  followImports,
  queueReceipt,
  refreshImports,
  reverseReceipt,
  saveImport,
} from "../../actions/imports";
import { openTab } from "../../actions/selectTab";
import { setConfirmDialog, showNotification } from "../../services/notices";
import type { AccessFlags } from "../../settings/accessFlags";
import { canReachCloud } from "../../state/cloudSession";
import { useCollections } from "../../state/collections";
import { useOpenStore } from "../../state/openStore";
import { getStoreProducts } from "../../state/storeProducts";

export default function ImportsTab() {
  const { store, profile, flags } = useOpenStore();
  if (!store) return null;
  // Another person, or another store, finds nothing open.
  return <StoreImports key={`${store.id}:${profile?.id}`} store={store} flags={flags} />;
}

function StoreImports({ store, flags }: { store: StoreRecord; flags: AccessFlags }) {
  const { importsAvailable: canUseImports, canEditInventory } = flags;
  const activeInventory = useCollections((collections) => getStoreProducts(collections, store.id));
  const shell = useMemo<ImportsShell>(
    () => ({ ...actions, activeStoreId: store.id, activeInventory, canUseImports, canEditInventory }),
    [store.id, activeInventory, canUseImports, canEditInventory],
  );
  return <ImportsPage shell={shell} />;
}

const actions = {
  saveImport,
  deleteImport,
  refreshImports,
  followImports,
  enterReceipt: enterArrivedGoods,
  reverseReceipt,
  queueReceipt,
  onConfigureInventoryProducts,
  canReachCloud,
  showNotification,
  setConfirmDialog,
  // The menu says the same to whoever opens a page that is switched off.
  onLocked: () => openTab("imports"),
};
