import { useMemo } from "react";
import { useShallow } from "zustand/react/shallow";
import { invoiceScanClient } from "../../../core/backend/backendClients";
import { resolveStoreMediaOwner } from "../../../core/backend/storeOwnership";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import type { TeamProfile } from "../../../core/rules/profiles";
import { listPaidDrawers } from "../../../finance/drawer/reachableDrawers";
import type { FinanceRecord } from "../../../finance/records/financeRecord";
import { listPaymentWallets } from "../../../finance/wallets/configuredWallets";
import type { GoodsToPrice } from "../../../goods/model/goodsToPrice";
import { noteDispatchedGoods } from "../../../suppliers/invoiceScanner/application/noteDispatchedGoods";
import { SuppliersPage } from "../../../suppliers/screen/SuppliersPage";
import type { SuppliersShell } from "../../../suppliers/screen/suppliersShell";
import { getSupplierName, type SupplierRecord } from "../../../suppliers/supplierRecord";
import { onProductNeededInCloud } from "../../actions/restoredRecords";
import { onPrepareInvoiceScannerPosDraft } from "../../actions/scannedInvoices";
import { openTab } from "../../actions/selectTab";
import {
  cancelSupplierPurchase,
  createStandaloneSupplierInvoice,
  createSupplierPurchase,
  exportSupplierInvoices,
  findPurchaseExpense,
  paySupplierPayable,
  readCloudPurchases,
  saveSupplier,
  tellLackedGoods,
} from "../../actions/suppliers";
import { readAvailableFunds } from "../../loading/availableFunds";
import { useReachableDrawers } from "../../loading/reachableDrawers";
import { useShownList } from "../../loading/wholeLists";
import { touchLocalSyncMarkers } from "../../services/localSyncMarkers";
import { showNotification } from "../../services/notices";
import type { AccessFlags } from "../../settings/accessFlags";
import { useCollections } from "../../state/collections";
import { useInvite } from "../../state/invite";
import { useOpenStore } from "../../state/openStore";
import { useSession } from "../../state/session";
import { getStoreProducts } from "../../state/storeProducts";
import { getStoreRecords } from "../../state/storeRecords";
import { getActiveStoreId, getEffectiveProfile } from "../../state/storeViews";

interface SuppliersTabProps {
  /** Closes what the page stands in, where it leads to another one. */
  onLeave?: () => void;
}

export default function SuppliersTab({ onLeave }: SuppliersTabProps) {
  const { store, profile, flags } = useOpenStore();
  if (!store) return null;
  // Another person, or another store, finds nothing open.
  const key = `${store.id}:${profile?.id}`;
  return <StoreSuppliers key={key} store={store} profile={profile} flags={flags} onLeave={onLeave} />;
}

interface StoreSuppliersProps extends SuppliersTabProps {
  store: StoreRecord;
  profile: TeamProfile | null;
  flags: AccessFlags;
}

function StoreSuppliers({ store, profile, flags, onLeave }: StoreSuppliersProps) {
  const { restaurantMode, canEditInventory, canViewResults } = flags;
  const data = useSupplierRecords(store.id, restaurantMode);
  const isOnline = useSession((session) => session.isOnline);
  const uid = useSession(({ authUser }) => authUser?.uid ?? "");
  const invited = useInvite(({ session }) => session);
  const shell = useMemo<SuppliersShell>(() => {
    const { accountOwnerUid, profileInviteSessionId } = resolveStoreMediaOwner(store.id, uid, invited);
    const createProduct = (supplier: SupplierRecord) => {
      askForProductOf(supplier);
      onLeave?.();
    };
    const priceProducts = (goods: readonly GoodsToPrice[]) => {
      askForPricesOf(goods);
      onLeave?.();
    };
    return {
      data,
      settings: {
        activeStoreId: store.id,
        accountOwnerUid,
        profileInviteSessionId,
        isOnline,
        restaurantMode,
        actorProfile: profile,
        mayKeepBooks: canViewResults,
        invoiceScannerEnabled: true,
      },
      actions: {
        ...actions,
        onCreateProductForSupplier: canEditInventory ? createProduct : undefined,
        onPriceProducts: canEditInventory ? priceProducts : undefined,
      },
      invoiceScannerClient: invoiceScanClient,
    };
  }, [data, store.id, profile, uid, invited, isOnline, restaurantMode, canEditInventory, canViewResults, onLeave]);
  return <SuppliersPage shell={shell} isInWindow={onLeave !== undefined} />;
}

function useSupplierRecords(storeId: string, restaurantMode: boolean): SuppliersShell["data"] {
  const lists = useCollections(
    useShallow((collections) => ({
      suppliers: getStoreRecords(collections.suppliers, storeId),
      purchases: getStoreRecords(collections.supplier_purchases, storeId),
      payables: getStoreRecords(collections.supplier_payables, storeId),
      payments: getStoreRecords(collections.supplier_payments, storeId),
      inventory: getStoreProducts(collections, storeId),
    })),
  );
  const turns = useReachableDrawers();
  const finances = useCollections((collections) => getStoreRecords<FinanceRecord>(collections.finances, storeId));
  const drawers = useMemo(() => {
    const paid = restaurantMode ? listPaidDrawers(finances) : [];
    return paid.length > 0 ? paid : turns;
  }, [restaurantMode, finances, turns]);
  const wallets = listPaymentWallets(finances);
  const suppliersOnDevice = useShownList("suppliers", storeId);
  const debtsOnDevice = useShownList("supplier_payables", storeId);
  const purchasesOnDevice = useShownList("supplier_purchases", storeId);
  return useMemo(
    () => ({ ...lists, wallets, drawers, suppliersOnDevice, debtsOnDevice, purchasesOnDevice }),
    [lists, wallets, drawers, suppliersOnDevice, debtsOnDevice, purchasesOnDevice],
  );
}

/** The inventory opens it in the editor of products. */
function askForProductOf(supplier: SupplierRecord): void {
  const initialSupplierForCreate = { id: supplier.id, name: getSupplierName(supplier) };
  openTab("inventory", { initialCreateBarcode: "__new__", initialSupplierForCreate });
}

/** Asks for products' new prices. One product opens in the editor at once; several are listed beneath it. */
function askForPricesOf(goodsToPrice: readonly GoodsToPrice[]): void {
  const [initialEditProductId = "", ...others] = new Set(goodsToPrice.map(({ productId }) => productId));
  openTab("inventory", others.length > 0 ? { goodsToPrice } : { initialEditProductId });
}

const actions: SuppliersShell["actions"] = {
  showNotification,
  onSaveSupplier: saveSupplier,
  onCreatePurchase: createSupplierPurchase,
  onPayPayable: paySupplierPayable,
  onCancelPurchase: cancelSupplierPurchase,
  findPurchaseExpense,
  onCreateStandaloneInvoice: createStandaloneSupplierInvoice,
  onExportInvoices: exportSupplierInvoices,
  readAvailableFunds,
  onProductNeededInCloud,
  onPrepareInvoiceScannerPosDraft,
  onInvoiceScannerApplied({ sourceId = "", dispatched = [], received = [] }) {
    const session = useSession.getState();
    const profile = getEffectiveProfile(session, useCollections.getState());
    noteDispatchedGoods(getActiveStoreId(session), sourceId, dispatched, profile);
    // The device's own products still are as they were before the invoice.
    void tellLackedGoods(received);
    // Every device reads what the invoice has changed, this one at once.
    void touchLocalSyncMarkers(["inventory", "suppliers", "finances"], { reason: "invoice-scanner-applied" });
    void readCloudPurchases();
  },
};
