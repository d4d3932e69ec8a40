import type { DrawerPayout } from "../finance/drawer/payouts";
import type { InventoryProduct } from "../goods/model/productRecord";
import type { SoldGoods } from "../inventory/movements/lackedUnits";
import type { LocalTransaction } from "../local-first/localWork";
import type { OutboxOperationInput } from "../local-first/outboxTypes";
import { prepareRecord } from "../local-first/recordCache";
import type { SendRestored } from "../local-first/restoredRecords";
import type { ShowNotification } from "../ui/feedback/notification";
import type { SupplierPayableRecord } from "./payables";
import type { SupplierPayer } from "./purchaseMoney";
import type { SupplierPurchaseRecord } from "./purchases";
import type { SupplierRecord } from "./supplierRecord";

type SupplierCollection =
  "suppliers" | "supplier_purchases" | "supplier_payables" | "supplier_payments" | "finances" | "inventory";

/** What the pages know about the open store. */
export interface SupplierSituation {
  suppliers: readonly SupplierRecord[];
  inventory: readonly InventoryProduct[];
  payables: readonly SupplierPayableRecord[];
  payer: SupplierPayer;
  /** What a restaurant's drawer has paid for purchases that nobody has entered yet. */
  payouts: readonly DrawerPayout[];
  storeName: string;
  restaurantMode: boolean;
  /** The user whose account the store belongs to. */
  ownerUid: string;
  canReachCloud: boolean;
}

/** What the shell provides for the actions of suppliers. */
export interface SupplierShell {
  /**
   * Returns who is working in which store right now. If another account is open when the change ends, `show` does
   * nothing.
   */
  beginLocalChange(): {
    storeId: string;
    author: Pick<OutboxOperationInput, "profileId" | "userId">;
    show(collection: SupplierCollection, ...records: (object | null)[]): void;
    sendRestored: SendRestored;
  };
  readSituation(): SupplierSituation;
  /** Reads all purchases of the open store, however old. Rejects while the device has only some of them. */
  readPurchases(): Promise<readonly SupplierPurchaseRecord[]>;
  /** Reads what the open store has sold and ordered lately. Rejects while the device has only some of it. */
  readSoldGoods(): Promise<SoldGoods>;
  /** Shows records that were written directly to the cloud. */
  onCloudRecordsWritten(
    collection: "supplier_purchases",
    records: readonly Pick<SupplierPurchaseRecord, "id">[],
    reason: string,
  ): void;
  /** Shows what the cloud has taken back with a purchase. */
  onPurchaseCancelled(purchase: SupplierPurchaseRecord): void;
  /** Sends the queued changes to the cloud. */
  sendNow(): void;
  /** Does so for a change that the cloud makes itself, and needs them. Resolves once it has what it takes of them. */
  settleChanges(storeId: string): Promise<void>;
  showNotification: ShowNotification;
  /** Tells what took a while to find out. It doesn't take the place of what matters more. */
  showLateAnswer: ShowNotification;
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

/** Writes the records and returns them as the device stores them. */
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
