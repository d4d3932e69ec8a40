import type { StoreRow } from "../../core/rules/storeRow";
import type { PosActions, PosData, PosSettings } from "../../pos/sale/posShell";
import type { OrderFlowShell } from "../flow/orderFlowShell";

/** What a cancellation needs besides: the records that go with an order, and who hears of it. */
export interface CancellationShell extends OrderFlowShell {
  data: OrderFlowShell["data"] & Pick<PosData, "allSales" | "orders" | "layaways" | "storeFinances">;
  settings: OrderFlowShell["settings"] & Pick<PosSettings, "cloudSyncEnabled">;
  actions: OrderFlowShell["actions"] &
    Pick<
      PosActions,
      | "onLocalOrderCreated"
      | "onLocalSaleCreated"
      | "onLocalTransactionCommitted"
      | "onCloudRecordDeleted"
      | "onCustomOrderNotification"
      | "onShippingNotification"
    >;
}

/** Those of the open store, voided or not. */
export function listStoreSales({ data, settings }: CancellationShell): StoreRow[] {
  return data.allSales.filter(({ storeId = settings.activeStoreId }) => storeId === settings.activeStoreId);
}
