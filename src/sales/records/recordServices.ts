import type { TeamProfile } from "../../core/rules/profiles";
import type { StoreRow } from "../../core/rules/storeRow";
import type { AuthorizationEvent } from "../../customers/authorizations/authorizationLog";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { InventoryPlanEntry } from "../../goods/stock/inventoryPlan";
import type { ReturningCollection } from "../../local-first/restoredRecords";
import type { OrderNotice } from "../../notifications/eventTargets";
import type { DownPaymentFinanceRecord, LayawayRecord, OrderRecord, SaleRecord } from "./saleRecords";

/** Where sales and orders are made or changed, and by whom. */
export interface Workplace {
  activeStoreId: string;
  /** Account that owns the store's records in the cloud. */
  shippingOwnerUid: string;
  selectedProfile: TeamProfile | null;
  isOnline: boolean;
}

/** Collections whose records can go straight to the cloud: somebody else has to agree, or to take over. */
type DirectCollection =
  | "shifts"
  | "authorization_logs"
  | "discount_requests"
  | "saved_carts"
  | "sales"
  | "orders"
  | "layaways"
  | "finances"
  | "inventory"
  | "customers";

interface CommittedTransaction {
  clientMutationId: string;
  storeId: string;
  /** Whether changes may go to the cloud now. */
  syncAllowed: boolean;
  transactionType: "sale" | "order" | "layaway";
}

/** How the application follows what was stored: its other pages, the outbox, and the store's other devices. */
export interface RecordServices {
  /** Stock that the device has just stored, for the other pages to show. The records below come in the same way. */
  onLocalInventoryPlanApplied: (inventoryPlan: readonly InventoryPlanEntry[]) => void;
  onLocalSaleCreated: (sale: SaleRecord) => void;
  onLocalOrderCreated: (order: OrderRecord) => void;
  onLocalLayawayCreated: (layaway: LayawayRecord) => void;
  onLocalFinanceCreated: (finance: DownPaymentFinanceRecord | StoreRow) => void;
  onLocalTransactionCommitted: (transaction: CommittedTransaction) => void;
  /** Reads what changed in a collection of the cloud. The promise tells whether that was possible. */
  onRefreshRecords: (
    collection:
      | "inventory"
      | "sales"
      | "orders"
      | "layaways"
      | "finances"
      | "authorization_logs"
      | "discount_requests"
      | "customers"
      | "shifts",
  ) => unknown;
  /** Takes products off the device that the cloud has deleted. */
  onRemoteInventoryProductsMissing: (productIds: string[]) => void;
  /**
   * Follows records that were written straight to the cloud, which has taken them. Changed fields are enough. The reason is
   * what other devices are told.
   */
  onCloudRecordsWritten: (collection: DirectCollection, records: readonly StoreRow[], reason?: string) => void;
  onCloudRecordDeleted: (collection: DirectCollection, id: string, reason?: string) => void;
  /** Sends what came back from a backup to the cloud, with all that belongs to it, because it is about to be changed there. */
  onRecordNeededInCloud: (collection: ReturningCollection, record: { id: string }) => Promise<void>;
  /** Does the same for a product. */
  onProductNeededInCloud: (product: InventoryProduct) => Promise<void>;
  /** Tells the store's other devices that the cloud has changes of this one. */
  onRemoteOperationalModulesChanged: (modules: readonly string[], reason: string) => unknown;
}

/** Notices to colleagues, on whatever device they are. */
export interface TeamNotices {
  /** Tells the people who may decide it that a request waits for them. */
  onAuthorizationRequested: (event: AuthorizationEvent) => unknown;
  /** Tells the people who look after the stock what is running out. */
  onInventoryThresholdNotification: (changes: readonly InventoryPlanEntry[], source?: string) => unknown;
  onOrderNotification: (notice: OrderNotice) => unknown;
  onCustomOrderNotification: (notice: OrderNotice) => unknown;
  onShippingNotification: (notice: OrderNotice) => unknown;
}
