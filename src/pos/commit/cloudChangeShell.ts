import type { InventoryProduct } from "../../goods/model/productRecord";
import type { RecordServices, TeamNotices, Workplace } from "../../sales/records/recordServices";

/** What a change of a sale or order in the cloud needs of the application, on whatever page. */
export interface CloudChangeShell {
  data: { activeInventory: readonly InventoryProduct[] };
  settings: Workplace & { restaurantMode: boolean };
  actions: Omit<RecordServices, "onLocalTransactionCommitted" | "onCloudRecordsWritten" | "onCloudRecordDeleted"> &
    Pick<TeamNotices, "onInventoryThresholdNotification" | "onOrderNotification" | "onCustomOrderNotification">;
}
