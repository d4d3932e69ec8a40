import type { StoreRow } from "../../core/rules/storeRow";
import type { RecordServices, TeamNotices } from "../../sales/records/recordServices";
import type { OrderFlowShell } from "../flow/orderFlowShell";

/** What a cancellation needs besides: the records that go with an order, and who hears of it. */
export interface CancellationShell extends OrderFlowShell {
  data: OrderFlowShell["data"] &
    Record<"allSales" | "orders" | "layaways" | "storeFinances" | "shifts", readonly StoreRow[]>;
  settings: OrderFlowShell["settings"] & {
    cloudSyncEnabled: boolean;
    /** When the store's books were last closed. */
    financesClosedAt?: unknown;
    /** Whether the store's own accounts pay for guides, since 99Envios doesn't deduct them from what it collects. */
    paysForGuides?: boolean;
    /** Whether cashiers count their drawers. */
    cashierMode: boolean;
    sellerMode: boolean;
  };
  actions: OrderFlowShell["actions"] &
    Pick<
      RecordServices,
      "onLocalOrderCreated" | "onLocalSaleCreated" | "onLocalTransactionCommitted" | "onCloudRecordDeleted"
    > &
    Pick<TeamNotices, "onCustomOrderNotification" | "onShippingNotification">;
}

/** The open store's sales, voided or not. */
export function listStoreSales({ data, settings }: CancellationShell): StoreRow[] {
  return data.allSales.filter(({ storeId = settings.activeStoreId }) => storeId === settings.activeStoreId);
}
