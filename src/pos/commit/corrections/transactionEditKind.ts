import { type DocumentData, deleteField } from "firebase/firestore";
import { getCloudTime } from "../../../core/backend/cloudTime";
import { sanitizeForCloudWrite } from "../../../core/rules/cloudValues";
import type { StoreRow } from "../../../core/rules/storeRow";
import type { InventoryPlanEntry } from "../../../goods/stock/inventoryPlan";
import type { InventoryTransactionClient } from "../../../inventory/stock/inventoryTransactionClient";
import type { CloudCopies } from "../../../local-first/sync/cloudCopies";
import type { SaleItem } from "../../../sales/records/saleItems";
import type { LayawayRecord, OrderRecord, SaleRecord } from "../../../sales/records/saleRecords";
import type { EditedTransaction } from "../../sale/posSaleState";
import type { SaleInCommit } from "../../sale/saleInCommit";
import { type CloudChange, getCloudPlace } from "../inCloud/cloudTransaction";

/** One change of a record. Sent again, as after a lost answer, it stays the same one. */
export interface EditAttempt {
  /** This id also names the log entry. If that exists, the change has arrived. */
  id: string;
  startedAt: string;
}

/** The records that go together, whole. */
export interface EditedRecords {
  sale?: SaleRecord;
  order?: OrderRecord | null;
  layaway?: LayawayRecord;
}

export interface PreparedEdit {
  client: InventoryTransactionClient;
  /** The records after the change. */
  records: EditedRecords;
  inventoryPlan: InventoryPlanEntry[];
  itemsToSell: SaleItem[];
  itemsToRestore: readonly SaleItem[];
  /** The log entry of the change, and the approval that it used. */
  logs: StoreRow[];
}

/** What is different between changing a sale, an order and store credit. */
export interface TransactionEdit {
  /** The step to report when the cloud refuses. */
  phase: string;
  /** The message on the console. */
  failure: string;
  /** True if another device's change in between is overwritten, as long as the record can still be changed. */
  overwrites: boolean;
  /** Reads the cloud's records. Throws an `EditRefusal` if they can't be changed any more. */
  read(commit: SaleInCommit, edited: EditedTransaction, cloud: CloudCopies): Promise<EditedRecords>;
  /** Works out what changes, from the cloud's own records and stock. Nothing is written yet. */
  prepare(commit: SaleInCommit, attempt: EditAttempt, stored: EditedRecords): Promise<PreparedEdit>;
  /** The message for the cashier once it is done. */
  describe(records: EditedRecords): string;
}

/** Why a record can't be changed as asked. Whoever charges reads it as it stands. */
export class EditRefusal extends Error {}

/** A record as the cloud has it, under its id. */
export function withId<Row extends { id: string }>(fields: DocumentData, id: string): Row {
  return { ...fields, id } as Row;
}

/**
 * The condition that the record is still the one that the change was worked out from. If it was voided or changed in
 * between, its stock has moved already, and nothing of the change is written.
 */
export function expectUnchanged<Row extends object>(stored: Row, fields: readonly (keyof Row & string)[]) {
  const isComparable = (value: unknown) => typeof value !== "object" || value === null;
  const known = fields.filter((field) => isComparable(stored[field])).map((field) => [field, stored[field]]);
  return { precondition: { fieldEquals: Object.fromEntries(known) } };
}

/** Prepares a record that the cloud already has. Undefined fields are kept, so that the cloud clears them. */
export function prepareCloudChange(record: object): object {
  const removed = Object.entries(record).filter(([, value]) => value === undefined);
  // The SDK's marks come last: cleaning takes them away.
  return { ...sanitizeForCloudWrite(record), ...Object.fromEntries(removed.map(([name]) => [name, deleteField()])) };
}

/** Writes down, together with the change, who made it and what it changed. */
export function logEdit(
  client: InventoryTransactionClient,
  commit: CloudChange,
  { id }: EditAttempt,
  fields: { type: string; [field: string]: unknown },
): StoreRow {
  const { activeStoreId: storeId, selectedProfile } = commit.shell.settings;
  const now = getCloudTime();
  const log = sanitizeForCloudWrite({
    ...fields,
    id,
    storeId,
    status: "completed",
    profileId: selectedProfile?.id ?? "",
    profileName: selectedProfile?.name ?? "",
    date: now,
    editedAt: now,
    updatedAt: now,
  });
  client.set(getCloudPlace(commit, "authorization_logs", id), log);
  return log;
}
