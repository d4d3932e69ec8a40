import type { InventoryProduct } from "../goods/model/productRecord";
import type { LocalTransaction } from "../local-first/localWork";
import type { OutboxOperationInput } from "../local-first/outboxTypes";
import { prepareRecord } from "../local-first/recordCache";
import type { ShowNotification } from "../ui/feedback/notification";
import type { SupplierPayableRecord } from "./payables";
import type { SupplierPayer } from "./purchaseMoney";
import type { SupplierPurchaseRecord } from "./purchases";
import type { SupplierRecord } from "./supplierRecord";

type SupplierCollection =
  "suppliers" | "supplier_purchases" | "supplier_payables" | "supplier_payments" | "finances" | "inventory";

/** What the pages know of the open store. */
export interface SupplierSituation {
  suppliers: readonly SupplierRecord[];
  inventory: readonly InventoryProduct[];
  payables: readonly SupplierPayableRecord[];
  payer: SupplierPayer;
  storeName: string;
  restaurantMode: boolean;
  /** Whose account the store is of. */
  ownerUid: string;
  canReachCloud: boolean;
}

/** What the application brings for those who record what a store does with its suppliers. */
export interface SupplierShell {
  /** Says who works where right now. A change that ends in another account isn't shown there. */
  beginLocalChange(): {
    storeId: string;
    author: Pick<OutboxOperationInput, "profileId" | "userId">;
    show(collection: SupplierCollection, ...records: (object | null)[]): void;
  };
  readSituation(): SupplierSituation;
  /** All purchases of the open store, however old. Rejects while the device has only some of them. */
  readPurchases(): Promise<readonly SupplierPurchaseRecord[]>;
  /** Shows what was written straight to the cloud. */
  onCloudRecordsWritten(
    collection: "supplier_purchases",
    records: readonly Pick<SupplierPurchaseRecord, "id">[],
    reason: string,
  ): void;
  /** Sends what waits for the cloud. */
  sendNow(): void;
  showNotification: ShowNotification;
}

export function beginSupplierChange(shell: SupplierShell) {
  const change = shell.beginLocalChange();
  if (!change.storeId) throw new Error("supplier-store-missing");
  return { ...change, now: new Date().toISOString() };
}

export interface KeptRecord {
  collection: SupplierCollection;
  record: object;
}

/** Gives them as the device holds them from then on. */
export async function keepOnDevice(
  transaction: LocalTransaction,
  storeId: string,
  records: readonly KeptRecord[],
): Promise<KeptRecord[]> {
  const kept = records.map(({ collection, record }) => {
    return { collection, record: prepareRecord(collection, storeId, record) };
  });
  await Promise.all(kept.map(({ collection, record }) => transaction.put(collection, record)));
  return kept;
}
