import { useMemo } from "react";
import type { AdminWindowProps } from "../../../../admin/adminSections";
import { ProfilesSection } from "../../../../admin/team/ProfilesSection";
import {
  describeLastCounts,
  getProfileCashBalances,
  listDrawerGuests,
} from "../../../../admin/team/profileCashBalances";
import { profileInviteClient } from "../../../access/profileInviteClient";
import { deletionActions } from "../../../actions/deletion";
import { updateStoreInState } from "../../../actions/record";
import { saveStoreSettings } from "../../../actions/saveStoreSettings";
import { onProfileRemoved, onProfileSaved } from "../../../actions/team";
import { useIsCashKnown } from "../../../loading/reachableDrawers";
import { setConfirmDialog, showNotification } from "../../../services/notices";
import { useCollections } from "../../../state/collections";
import { isAccountOwner, useOpenStore } from "../../../state/openStore";
import { useSession } from "../../../state/session";
import { getAllStoreSales, getStoreOrders, getStoreRecords, getStoreSales } from "../../../state/storeRecords";

export default function ProfilesWindow(props: AdminWindowProps) {
  const { store, profile, flags } = useOpenStore();
  const canWriteProfiles = useSession(isAccountOwner);
  const stores = useCollections((collections) => collections.stores);
  const profiles = useCollections((collections) => collections.profiles);
  const shifts = useCollections((collections) => collections.shifts);
  const sales = useCollections((collections) => collections.sales);
  const orders = useCollections((collections) => collections.orders);
  const layaways = useCollections((collections) => collections.layaways);
  const finances = useCollections((collections) => collections.finances);
  const storeId = store?.id ?? "";
  const booksClosedAt = store?.financesClosedAt;
  const isCashKnown = useIsCashKnown(store?.cashierMode ? storeId : "");
  const drawers = useMemo(() => {
    const turns = getStoreRecords(shifts, storeId);
    const sold = {
      storeSales: getStoreSales(sales, storeId),
      allSales: getAllStoreSales(sales, storeId),
      orders: getStoreOrders(orders, storeId),
      layaways: getStoreRecords(layaways, storeId),
      storeFinances: getStoreRecords(finances, storeId),
    };
    return {
      cashBalances: getProfileCashBalances(turns, sold),
      // Nobody should seem to lack money because its record is still on its way to this device.
      lastCounts: isCashKnown ? describeLastCounts(turns, sold, booksClosedAt) : undefined,
    };
  }, [shifts, sales, orders, layaways, finances, storeId, booksClosedAt, isCashKnown]);
  if (!store || !profile) return null;
  const team = profiles.filter((other) => other.storeId === store.id);
  return (
    <ProfilesSection
      {...props}
      store={store}
      accountStores={stores}
      editor={profile}
      profiles={team}
      cashBalances={drawers.cashBalances}
      lastCounts={drawers.lastCounts}
      guests={listDrawerGuests(getStoreRecords(shifts, storeId), team, canWriteProfiles)}
      canWriteProfiles={canWriteProfiles}
      client={profileInviteClient}
      saveCashierMode={
        flags.canEditStoreSettings ? () => saveStoreSettings({ cashierMode: true }, { storeId: store.id }) : undefined
      }
      onProfileSaved={onProfileSaved}
      onProfileRemoved={onProfileRemoved}
      onDeleteProfileWithRecords={deletionActions.deleteProfileWithRecords}
      onStoreSaved={(id, changes) => updateStoreInState(id, (current) => ({ ...current, ...changes }))}
      showNotification={showNotification}
      setConfirmDialog={setConfirmDialog}
    />
  );
}
