import type { InvoiceScanClient } from "../../core/backend/invoiceScanClient";
import type { TeamProfile } from "../../core/rules/profiles";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { AppliedInvoice, PosDraftRequest } from "../invoiceScanner/scannerPanel";
import type { SupplierPayableRecord, SupplierPaymentRecord } from "../payables";
import type { SupplierPurchaseRecord } from "../purchases";
import type { SupplierRecord } from "../supplierRecord";

/** What the page of suppliers gets from the application around it. */
export interface SuppliersShell {
  data: {
    suppliers: readonly SupplierRecord[];
    purchases: readonly SupplierPurchaseRecord[];
    payables: readonly SupplierPayableRecord[];
    payments: readonly SupplierPaymentRecord[];
    inventory: readonly InventoryProduct[];
    /** False while no suppliers can also mean that the store wasn't read yet. */
    areSuppliersKnown: boolean;
    /** The same for what the store owes, and for what came in. */
    areDebtsKnown: boolean;
    arePurchasesKnown: boolean;
  };
  settings: {
    activeStoreId: string;
    accountOwnerUid: string;
    profileInviteSessionId: string;
    actorProfile: TeamProfile | null;
    isOnline: boolean;
    restaurantMode: boolean;
    invoiceScannerEnabled: boolean;
  };
  actions: {
    showNotification: ShowNotification;
    /** Each is on the device when it answers, and throws an error with a stable code where it can't be. */
    onSaveSupplier: (supplier: Partial<SupplierRecord>) => Promise<SupplierRecord>;
    onCreatePurchase: (purchase: Partial<SupplierPurchaseRecord>, invoiceFile: File | null) => Promise<unknown>;
    onPayPayable: (payableId: string, payment: { amount: number; notes: string }) => Promise<unknown>;
    onCreateStandaloneInvoice: (
      /** With an `id` of the form's own, another attempt takes the place of the first. */
      invoice: Pick<SupplierPurchaseRecord, "contains" | "purchaseDate"> & { id?: string },
      file: File,
    ) => Promise<unknown>;
    /** False where the period has no invoices, or their file couldn't be made: it has said so. */
    onExportInvoices: (period: { startDate: string; endDate: string }) => Promise<boolean>;
    /** Missing for whoever may not make products. */
    onCreateProductForSupplier?: (supplier: SupplierRecord) => void;
    /** Leads to products that an invoice has brought, to be given a price. Missing for whoever may not change them. */
    onPriceProducts?: (productIds: readonly string[]) => void;
    /** What purchases are paid out of, as the store's finances say. Undefined where this device can't tell. */
    readAvailableFunds: () => Promise<number | undefined>;
    onProductNeededInCloud: (product: InventoryProduct) => Promise<void>;
    onPrepareInvoiceScannerPosDraft: (request: PosDraftRequest) => Promise<void>;
    onInvoiceScannerApplied: (applied: AppliedInvoice) => void;
  };
  invoiceScannerClient: InvoiceScanClient;
}
