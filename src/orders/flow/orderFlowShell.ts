import type { StoreRow } from "../../core/rules/storeRow";
import type { PosActions, PosData, PosSettings } from "../../pos/sale/posShell";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";

/** What moves an order forward needs of the application, as it is when somebody taps: a part of the sale screen's shell. */
export interface OrderFlowShell {
  data: Pick<PosData, "activeInventory">;
  settings: Pick<PosSettings, "activeStoreId" | "shippingOwnerUid" | "selectedProfile" | "isOnline">;
  actions: Pick<
    PosActions,
    | "showNotification"
    | "onCloudRecordsWritten"
    | "onLocalInventoryPlanApplied"
    | "onRefreshRecords"
    | "onRemoteInventoryProductsMissing"
    | "onRemoteOperationalModulesChanged"
    | "onOrderNotification"
  >;
}

export interface OrderDeliveryShell extends OrderFlowShell {
  actions: OrderFlowShell["actions"] & {
    setConfirmDialog: (request: ConfirmRequest) => void;
    /** Keeps a delivery on the device, for the cloud to learn of it later. */
    onQueueOfflineDelivery: (delivery: OrderDelivery) => Promise<unknown>;
  };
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
  paymentStatus: "paid" | "partial";
  deliveredAt: string;
  saleId: string;
  updatedAt: string;
}
