import type { StoreRow } from "../../core/rules/storeRow";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { RecordServices, TeamNotices, Workplace } from "../../sales/records/recordServices";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { BalanceSettledAtDoor } from "../customOrders/finalPayment";
import type { Deliverer } from "./soldBefore";

/** What the steps of an order need of the application, read at the moment of a tap. */
export interface OrderFlowShell {
  data: { activeInventory: readonly InventoryProduct[] };
  settings: Workplace;
  actions: Pick<
    RecordServices,
    | "onCloudRecordsWritten"
    | "onLocalInventoryPlanApplied"
    | "onProductNeededInCloud"
    | "onRecordNeededInCloud"
    | "onRefreshRecords"
    | "onRemoteInventoryProductsMissing"
    | "onRemoteOperationalModulesChanged"
  > &
    Pick<TeamNotices, "onOrderNotification"> & { showNotification: ShowNotification };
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
  /** The sale that an order paid at the door becomes. */
  sale: StoreRow | null;
  deliveredOrderPatch: DeliveredOrderPatch;
  /** A fingerprint of the order before the change (`buildSaleFingerprint`). */
  baseFingerprint: string;
}

interface DeliveredOrderPatch extends BalanceSettledAtDoor, Deliverer {
  status: "delivered";
  paymentStatus: "paid" | "partial";
  deliveredAt: string;
  saleId: string;
  updatedAt: string;
}
