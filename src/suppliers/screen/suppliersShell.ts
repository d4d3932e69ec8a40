import type { InvoiceScanClient } from "../../core/backend/invoiceScanClient";
import type { TeamProfile } from "../../core/rules/profiles";
import type { ReachableDrawer } from "../../finance/drawer/reachableDrawers";
import type { FinanceRecord } from "../../finance/records/financeRecord";
import type { GoodsToPrice } from "../../goods/model/goodsToPrice";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { PaymentWallet } from "../../sales/records/paymentWallet";
import type { ListCompleteness } from "../../ui/EmptyList";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { AppliedInvoice, PosDraftRequest } from "../invoiceScanner/scannerPanel";
import type { SupplierPayableRecord, SupplierPaymentRecord } from "../payables";
import type { GivenPayment } from "../payPayable";
import type { MoneySource } from "../purchaseMoney";
import type { SupplierPurchaseRecord } from "../purchases";
import type { SupplierRecord } from "../supplierRecord";

/** What the shell provides to the page of suppliers. */
export interface SuppliersShell {
  data: {
    suppliers: readonly SupplierRecord[];
    purchases: readonly SupplierPurchaseRecord[];
    payables: readonly SupplierPayableRecord[];
    payments: readonly SupplierPaymentRecord[];
    inventory: readonly InventoryProduct[];
    /** The accounts out of which suppliers can be paid. */
    wallets: readonly PaymentWallet[];
    /** The drawers with cash for that. */
    drawers: readonly ReachableDrawer[];
    /** How many of the lists' records are here: until all are, none of them says that there is nothing. */
    suppliersOnDevice: ListCompleteness;
    debtsOnDevice: ListCompleteness;
    purchasesOnDevice: ListCompleteness;
  };
  settings: {
    activeStoreId: string;
    accountOwnerUid: string;
    profileInviteSessionId: string;
    actorProfile: TeamProfile | null;
    /** Whether the person looks after the money, and may delete expenses that others have recorded. */
    mayKeepBooks: boolean;
    isOnline: boolean;
    restaurantMode: boolean;
    invoiceScannerEnabled: boolean;
  };
  actions: {
    showNotification: ShowNotification;
    /**
     * Saves a supplier. This and the next three actions resolve once the change is stored on the device, and reject
     * with a stable code when that fails.
     */
    onSaveSupplier: (supplier: Partial<SupplierRecord>, shown?: SupplierRecord) => Promise<SupplierRecord>;
    onCreatePurchase: (
      purchase: Partial<SupplierPurchaseRecord> & MoneySource,
      invoiceFile: File | null,
    ) => Promise<unknown>;
    onPayPayable: (payableId: string, payment: GivenPayment) => Promise<unknown>;
    /** Takes a purchase back in the cloud, with its goods and its expense or debt. */
    onCancelPurchase: (purchase: SupplierPurchaseRecord) => Promise<void>;
    /** Returns the expense of a purchase that was paid at once, if the device has it. */
    findPurchaseExpense: (purchaseId: string) => FinanceRecord | undefined;
    onCreateStandaloneInvoice: (
      /** The form can give an `id`, so that another attempt replaces the first. */
      invoice: Pick<SupplierPurchaseRecord, "contains" | "purchaseDate"> & { id?: string },
      file: File,
    ) => Promise<unknown>;
    /** Resolves to false when no file was saved, after telling the person why. */
    onExportInvoices: (period: { startDate: string; endDate: string }) => Promise<boolean>;
    /** Missing for people who may not create products. */
    onCreateProductForSupplier?: (supplier: SupplierRecord) => void;
    /**
     * Opens products that came with an invoice, to set their prices. Missing for people who may not change products.
     */
    onPriceProducts?: (goods: readonly GoodsToPrice[]) => void;
    /** Reads the money that is available for purchases. Resolves to undefined when this device can't tell. */
    readAvailableFunds: () => Promise<number | undefined>;
    onProductNeededInCloud: (product: InventoryProduct) => Promise<void>;
    onPrepareInvoiceScannerPosDraft: (request: PosDraftRequest) => Promise<void>;
    onInvoiceScannerApplied: (applied: AppliedInvoice) => void;
  };
  invoiceScannerClient: InvoiceScanClient;
}
