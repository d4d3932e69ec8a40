import { useMemo, useState } from "react";
import { normalizePhotoAspectRatio } from "../../../catalog/displayStyle";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import type { TeamProfile } from "../../../core/rules/profiles";
import { readRawRestaurantSettings } from "../../../core/rules/restaurantMode";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { normalizeCatalogWholesaleSettings } from "../../../goods/model/wholesaleSettings";
import { InventoryScreen } from "../../../inventory/screen/InventoryScreen";
import { loadStockHistory } from "../../../inventory/stock/lots/loadStockHistory";
import { readStockAlertThreshold } from "../../../notifications/stockThresholds";
import { cartSettings } from "../../../pos/settings/cartSettings";
import { getSupplierName, type SupplierRecord } from "../../../suppliers/supplierRecord";
import { isOnItsWay } from "../../../ui/EmptyList";
import { onCloudRecordsWritten } from "../../actions/cloudRecords";
import { deleteRecord, deleteRecordWithUndo } from "../../actions/deleteRecordWithUndo";
import { startImportReview } from "../../actions/importReview";
import { onCatalogImportDraftProcessed, queueImportedProduct } from "../../actions/imports";
import {
  correctStock,
  createCategory,
  queueComponentStockIntake,
  queueInventoryProductSync,
} from "../../actions/inventory";
import { saveStoreSettings } from "../../actions/saveStoreSettings";
import { saveVariableTypes } from "../../actions/saveVariableTypes";
import { openPublicCatalog, openTab } from "../../actions/selectTab";
import { createSupplier } from "../../actions/suppliers";
import { linkSharing } from "../../catalog/linkSharing";
import { readMovementRecords } from "../../loading/readMovementRecords";
import { readAllRecords, useShownList } from "../../loading/wholeLists";
import { setConfirmDialog, showNotification } from "../../services/notices";
import type { AccessFlags } from "../../settings/accessFlags";
import { mayOpenTab } from "../../settings/tabAccess";
import { useCollections } from "../../state/collections";
import { useDeviceScope } from "../../state/deviceScope";
import { forgetImportDraft, keepImportDraft, useImportDrafts } from "../../state/importDrafts";
import { useOpenStore } from "../../state/openStore";
import { isDeletionPending } from "../../state/pendingDeletions";
import { useRequests } from "../../state/requests";
import { useSession } from "../../state/session";
import { getStoreProducts } from "../../state/storeProducts";
import { getStoreRecords, getStoreSales } from "../../state/storeRecords";
import { getActiveStoreId } from "../../state/storeViews";
import { SuppliersDialog } from "./SuppliersDialog";

export default function InventoryTab() {
  const { store, profile, flags } = useOpenStore();
  const chosenProfileId = useSession(({ selectedProfile }) => selectedProfile?.id);
  if (!store) return null;
  // Another person, or another store, finds nothing open. An owner who works alone stays the same person all along.
  const key = `${store.id}:${chosenProfileId}`;
  return <StoreInventory key={key} store={store} profile={profile} flags={flags} />;
}

interface StoreInventoryProps {
  store: StoreRecord;
  profile: TeamProfile | null;
  flags: AccessFlags;
}

function StoreInventory({ store, profile, flags }: StoreInventoryProps) {
  const { identity } = useDeviceScope();
  const inventory = useCollections((collections) => getStoreProducts(collections, store.id));
  const storeSales = useCollections((collections) => getStoreSales(collections.sales, store.id));
  const suppliers = useCollections((collections) => getStoreRecords(collections.suppliers, store.id));
  const initialEditProductId = useRequests((requests) => requests.initialEditProductId);
  const initialViewProductId = useRequests((requests) => requests.initialViewProductId);
  const areUnmeasuredRequested = useRequests((requests) => requests.areUnmeasuredRequested);
  const goodsToPrice = useRequests((requests) => requests.goodsToPrice);
  const initialCreateBarcode = useRequests((requests) => requests.initialCreateBarcode);
  const initialSupplierForCreate = useRequests((requests) => requests.initialSupplierForCreate);
  const { drafts: catalogImportDrafts, requested: requestedImportDrafts } = useImportDrafts();
  const productsOnDevice = useShownList("inventory", store.id);
  const [areSuppliersOpen, setAreSuppliersOpen] = useState(false);
  return (
    <>
      <InventoryScreen
        {...actions}
        {...readInventorySettings(store, flags)}
        storeId={store.id}
        storeName={store.name || "Quorvi"}
        profileId={profile?.id ?? ""}
        selectedProfile={profile}
        isMatrixAdmin={flags.isMatrixAdmin}
        readAllProducts={() => readAllRecords("inventory", store.id)}
        onOpenTrends={mayOpenTab("trends", flags) ? openTrends : undefined}
        onOpenCatalog={store.catalogEnabled === true ? openStoreCatalog : undefined}
        onOpenSuppliers={mayOpenTab("suppliers", flags) ? () => setAreSuppliersOpen(true) : undefined}
        localPreferenceUid={identity || "anon"}
        inventory={inventory}
        storeSales={storeSales}
        onLoadRecords={() => readMovementRecords(store)}
        suppliers={useMemo(() => listSupplierChoices(suppliers), [suppliers])}
        productsOnDevice={productsOnDevice}
        isInitialInventoryLoaded={inventory.length > 0 || !isOnItsWay(productsOnDevice)}
        initialEditProductId={initialEditProductId}
        initialViewProductId={initialViewProductId}
        areUnmeasuredRequested={areUnmeasuredRequested}
        goodsToPrice={goodsToPrice}
        initialCreateBarcode={initialCreateBarcode}
        initialSupplierForCreate={initialSupplierForCreate}
        catalogImportDrafts={catalogImportDrafts}
        requestedImportDrafts={requestedImportDrafts}
      />
      {areSuppliersOpen && (
        <SuppliersDialog restaurantMode={flags.restaurantMode} onClose={() => setAreSuppliersOpen(false)} />
      )}
    </>
  );
}

function readInventorySettings(
  store: StoreRecord,
  { restaurantMode, canEditInventory, customOrdersEnabled }: AccessFlags,
) {
  return {
    restaurantMode,
    restaurant: restaurantMode ? readRawRestaurantSettings(store) : undefined,
    canEdit: canEditInventory,
    catalogCategories: store.catalogCategories,
    variableTypes: store.variableTypes,
    catalogWatermark: store.catalogWatermark,
    stockAlertThreshold: readStockAlertThreshold(store),
    photoAspectRatio: normalizePhotoAspectRatio(store.catalogPhotoAspectRatio),
    weightSalesEnabled: store.weightSalesEnabled !== false,
    madeToOrderSalesEnabled: customOrdersEnabled,
    wholesaleSalesEnabled: !restaurantMode && store.wholesaleSalesEnabled !== false,
    wholesaleSettings: normalizeCatalogWholesaleSettings(store),
    scannerModeSetting: cartSettings.read(store).scannerMode,
  } as const;
}

function listSupplierChoices(suppliers: readonly SupplierRecord[]): { id: string; name: string }[] {
  return suppliers
    .filter(({ status }) => status !== "deleted")
    .map((supplier) => ({ id: supplier.id, name: getSupplierName(supplier) }))
    .sort((a, b) => a.name.localeCompare(b.name));
}

/** Opens the catalog's page, or for people who may only show it, the catalog as buyers see it. */
function openStoreCatalog(): void {
  const { canManageCatalog } = useOpenStore.getState().flags;
  if (canManageCatalog) openTab("catalog");
  else openPublicCatalog();
}

const openTrends = () => openTab("trends");

const actions = {
  showNotification,
  setConfirmDialog,
  queueInventoryProductSync,
  loadStockHistory,
  correctStock,
  queueComponentStockIntake,
  queueDelete: (product: { id: string; storeId?: string }) => deleteRecordWithUndo("inventory", product.id, product),
  deleteProduct: (product: { id: string; storeId?: string }) => deleteRecord("inventory", product.id, product),
  isOtherStore: (storeId: string) =>
    storeId !== getActiveStoreId(useSession.getState()) &&
    useCollections.getState().stores.some(({ id }) => id === storeId),
  isBeingDeleted: (productId: string) => isDeletionPending("inventory", productId),
  onProductsRestored: (products: readonly InventoryProduct[]) =>
    onCloudRecordsWritten(
      "inventory",
      products.map((product) => ({ ...product })),
      "inventory-backup-restored",
    ),
  onShareProduct: linkSharing.shareProduct,
  createCategory,
  createSupplier,
  saveVariableTypes,
  saveWholesalePricing: saveStoreSettings,
  savePhotoAspectRatio: (ratio: string) => saveStoreSettings({ catalogPhotoAspectRatio: ratio }),
  /** The sale goes on, for which somebody had scanned an unknown code. */
  onExternalProductCreated({ name }: { name: string }) {
    const { restaurantMode } = useOpenStore.getState().flags;
    openTab("pos");
    showNotification(
      restaurantMode
        ? `${name || "Plato"} quedó disponible en el menú.`
        : `${name || "Producto"} creado. Escanea o busca para venderlo.`,
    );
  },
  keepImportDraft,
  forgetImportDraft,
  queueImportedProduct,
  onCatalogImportDraftProcessed,
  onPrepareDrafts: startImportReview,
  onImportReviewStarted: () => useImportDrafts.setState({ requested: 0 }),
  onInitialEditConsumed: () => useRequests.setState({ initialEditProductId: "" }),
  onUnmeasuredShown: () => useRequests.setState({ areUnmeasuredRequested: false }),
  onUnpricedShown: () => useRequests.setState({ goodsToPrice: [] }),
  onInitialViewConsumed: () => useRequests.setState({ initialViewProductId: "" }),
  onInitialCreateConsumed: () => useRequests.setState({ initialCreateBarcode: "", initialSupplierForCreate: null }),
};
