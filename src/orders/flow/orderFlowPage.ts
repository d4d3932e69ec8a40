import type { TeamProfile } from "../../core/rules/profiles";
import type { InventoryProduct } from "../../inventory/model/productRecord";
import type { StoreRow } from "../../pos/sale/posShell";
import type { InventoryPlanEntry } from "../../pos/stock/inventoryPlan";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";

/** What moves an order forward needs of the page that it is on, as it is when somebody taps. */
export interface OrderFlowPage {
  activeStoreId: string;
  /** The account that the store belongs to. */
  shippingOwnerUid: string;
  selectedProfile: Pick<TeamProfile, "id" | "name"> | null;
  activeInventory: readonly InventoryProduct[];
  isOnline: boolean;
  showNotification: (text: string, type?: "success" | "error") => void;
  setConfirmDialog: (request: ConfirmRequest) => void;
  /** The cloud has taken them: every page shows them, and the other devices are told. Changed fields are enough. */
  onCloudRecordsWritten: (collection: "orders" | "sales", records: readonly StoreRow[]) => void;
  /** What the device has just stored of its products, for the pages to show. */
  onLocalInventoryPlanApplied: (inventoryPlan: readonly InventoryPlanEntry[]) => void;
  /** The cloud has deleted them. */
  onRemoteInventoryProductsMissing: (productIds: string[]) => void;
  /** Reads what the cloud has changed of them. */
  onRefreshRecords: (collection: "inventory" | "orders") => unknown;
  /** Tells the store's other devices. */
  onRemoteOperationalModulesChanged: (modules: readonly string[], reason: string) => unknown;
  /** Keeps a delivery on the device, for the cloud to learn of it later. */
  onQueueOfflineDelivery: (delivery: OrderDelivery) => Promise<unknown>;
}

/** An order that is handed over. */
export interface OrderDelivery {
  order: StoreRow;
  /** What was paid at the door becomes a sale then. */
  sale: StoreRow | null;
  deliveredOrderPatch: DeliveredOrderPatch;
  /** What the order was like before (`buildSaleFingerprint`). */
  baseFingerprint: string;
}

export interface DeliveredOrderPatch {
  status: "delivered";
  paymentStatus: "paid";
  deliveredAt: string;
  saleId: string;
  updatedAt: string;
}
