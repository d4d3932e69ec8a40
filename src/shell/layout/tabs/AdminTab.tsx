/*
 * Connects the administration panel to the shell's shared state. The tab gathers the open store,
 * permission flags, device appearance, pending approvals, notification status and store goods
 * through hooks, and hands them down as props. Changes come back through callbacks, which write to
 * shared state or open another tab. Handlers that need nothing from a render live at module level,
 * so they keep one identity between renders. Nothing is drawn until there is both a store and a
 * profile.
 */
import { useEffect, useMemo } from "react";
import { AdministrationPanel } from "../../../admin/AdministrationPanel";
import { getPendingApprovalKey } from "../../../admin/approvals/approvalLists";
import type { DevicePreferences } from "../../../admin/settings/storeSettingsForm";
import type { ProductShelf } from "../../../catalog/settings/sellAllWholesale";
import { isDeveloperEmail } from "../../../core/rules/profiles";
import { isElectronicInvoicePilotStore } from "../../../integrations/electronicInvoice/pilotStores";
import type { DeviceNotices, StoreGoods } from "../../../store-settings/settingsSection";
import { onCloudRecordsWritten } from "../../actions/cloudRecords";
import { leaveAdministration } from "../../actions/leaveAdministration";
import { updateStoreInState } from "../../actions/record";
import { markDish } from "../../actions/restaurantOperations";
import { openTab } from "../../actions/selectTab";
import { getUnmeasuredOpener } from "../../actions/unmeasuredProducts";
import { readAllProducts } from "../../catalog/publicationRecords";
import { republishSavedStore } from "../../catalog/republishSavedStore";
import { disableDevicePushNotifications, usePushRegistration } from "../../notifications/deviceRegistration";
import { enableDeviceNotifications } from "../../notifications/enableNotifications";
import { runDeveloperTestPush, useTestPush } from "../../notifications/testPush";
import { setNightModeEnabled, setStoreDisplayColor, setTextScale } from "../../services/appearance";
import { setConfirmDialog, showNotification } from "../../services/notices";
import { adminPanelRequest, adminSettingsRequest, answerScreenRequests } from "../../settings/screenRequests";
import { useDeviceAppearance } from "../../state/appearance";
import { forgetApprovalsVisit, usePendingRequests } from "../../state/approvalsVisit";
import { useCollections } from "../../state/collections";
import { requestBottomBarEditor, useNavigation } from "../../state/navigation";
import { isAccountOwner, useOpenStore } from "../../state/openStore";
import { useSession } from "../../state/session";
import { getStoreProducts } from "../../state/storeProducts";
import { getStoreSales } from "../../state/storeRecords";
import { openSyncCenter } from "../../sync/syncCenter";
import { adminWindows } from "./administration/adminWindows";
import { useStoreShipping } from "./administration/storeShipping";

export default function AdminTab() {
  const { store, profile, flags } = useOpenStore();
  const stores = useCollections((collections) => collections.stores);
  const isOwner = useSession(isAccountOwner);
  const appearance = useDeviceAppearance();
  const administrationReturns = useNavigation((navigation) => navigation.administrationReturns);
  // The panel says darkModeEnabled where the shell says nightModeEnabled, so the name is
  // translated here, and keepDevicePreferences translates it back. The memo keeps one object until
  // the appearance changes.
  const device = useMemo<DevicePreferences>(() => {
    const { nightModeEnabled, primaryColor, textScale } = appearance;
    return { darkModeEnabled: nightModeEnabled, primaryColor, textScale };
  }, [appearance]);
  // Hooks must run in the same order at every render, so they all come before the early return
  // below. A missing store is therefore looked up as "" here.
  const pendingApprovalKey = getPendingApprovalKey(usePendingRequests(store?.id ?? ""));
  const deviceNotices = useDeviceNotices();
  const shipping = useStoreShipping(store?.id, profile?.id);
  // The opener is one of the memo's dependencies in useStoreGoods, so goods stays the same object
  // just as long as this function does.
  const goods = useStoreGoods(store?.id, getUnmeasuredOpener(flags));
  // forgetApprovalsVisit is returned as the effect's cleanup and not called by the effect itself:
  // it runs when the tab goes away, not when it appears.
  useEffect(() => forgetApprovalsVisit, []);
  // Moving this check above any of the hooks would change how many of them run between renders,
  // which React rejects.
  if (!store || !profile) return null;
  // Some props combine several conditions. Invoices can be tested when the person may edit
  // settings and the store is also a pilot store. The approval key is worked out above for
  // everybody, but reaches the panel as "" for somebody who may not manage store settings.
  return (
    <AdministrationPanel
      store={store}
      stores={stores}
      device={device}
      access={{
        canAdminister: flags.canManageStoreSettings,
        canEditSettings: flags.canEditStoreSettings,
        canManageStores: flags.isMatrixAdmin,
        canViewSalesChannels: flags.canViewSalesChannels,
        canTestInvoices: flags.canEditStoreSettings && isElectronicInvoicePilotStore(store),
        isAccountOwner: isOwner,
      }}
      canManagePayments={flags.canManagePayments}
      deviceNotices={deviceNotices}
      shipping={shipping}
      goods={goods}
      windows={adminWindows}
      scrollToOptionsSignal={administrationReturns}
      answerSettingsRequests={answerSettingsRequests}
      answerPanelRequests={answerPanelRequests}
      pendingApprovalKey={flags.canManageStoreSettings ? pendingApprovalKey : ""}
      onStoreSaved={showSavedStore}
      republishCatalog={republishSavedStore}
      readProducts={readAllProducts}
      onProductsWritten={showWrittenProducts}
      onDevicePreferencesChange={keepDevicePreferences}
      onExitAdministration={leaveAdministration}
      onOpenMobileNavEditor={requestBottomBarEditor}
      onOpenCatalog={openCatalog}
      onOpenSupport={openSupport}
      onOpenLocalSyncCenter={openSyncCenter}
      showNotification={showNotification}
      setConfirmDialog={setConfirmDialog}
    />
  );
}

/**
 * The default turns an undefined store id into "", so the selectors below can run before a store
 * is open.
 */
function useStoreGoods(storeId = "", onOpenUnmeasured: StoreGoods["onOpenUnmeasured"]): StoreGoods {
  const products = useCollections((collections) => getStoreProducts(collections, storeId));
  const sales = useCollections((collections) => getStoreSales(collections.sales, storeId));
  // Without the memo the panel would get a new goods object at every render. markDish is an import
  // that never changes, so it isn't a dependency.
  return useMemo(
    () => ({ products, sales, onOpenUnmeasured, onSoldOutChange: markDish }),
    [products, sales, onOpenUnmeasured],
  );
}

function useDeviceNotices(): DeviceNotices {
  // Comparing with true makes a missing status count as not registered, the same as a disabled
  // one.
  const isRegistered = usePushRegistration(({ status }) => status?.enabled === true);
  const isDeveloper = useSession(({ authUser }) => isDeveloperEmail(authUser?.email));
  const isTestPushRunning = useTestPush(({ isRunning }) => isRunning);
  // The test push is undefined for anybody who isn't a developer, so the panel has no handler to
  // call. This object is new at every render, unlike the goods.
  return {
    isRegistered,
    onRequestNotifications: enableDeviceNotifications,
    onDisableNotifications: disableDevicePushNotifications,
    onTestPush: isDeveloper ? runDeveloperTestPush : undefined,
    isTestPushRunning,
  };
}

/**
 * Both wrappers bind a request channel and pass on whatever answerScreenRequests returns. The
 * catalog tab files its section requests on this same settings channel.
 */
const answerSettingsRequests = (open: (section: string) => void) => answerScreenRequests(adminSettingsRequest, open);

const answerPanelRequests = (open: (section: string) => void) => answerScreenRequests(adminPanelRequest, open);

/**
 * A shallow merge: with a store { name: "A", phone: "1" } and changes { phone: "2" } the result is
 * { name: "A", phone: "2" }. A nested object among the changes replaces the old one as a whole, so
 * its other fields must be sent too.
 */
const showSavedStore = (storeId: string, changes: object) =>
  updateStoreInState(storeId, (store) => ({ ...store, ...changes }));

const showWrittenProducts: ProductShelf["onProductsWritten"] = (changes) =>
  onCloudRecordsWritten("inventory", changes, "wholesale-published");

/**
 * All three settings are written even if one changed, so the caller has to send the complete set:
 * a field left out would overwrite the current value with undefined.
 */
function keepDevicePreferences({ darkModeEnabled, primaryColor, textScale }: DevicePreferences): void {
  setNightModeEnabled(darkModeEnabled);
  setStoreDisplayColor(primaryColor);
  setTextScale(textScale);
}

const openCatalog = () => openTab("catalog");
const openSupport = () => openTab("support");
