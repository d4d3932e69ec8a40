import type { Fields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { giveUpOperation } from "../../local-first/discardOperation";
import type { LocalStoreName } from "../../local-first/localDatabaseSchema";
import { writeLocalDb } from "../../local-first/localTransaction";
import type { LocalTransaction } from "../../local-first/localWork";
import { announceOutboxChange, createOutboxOperation } from "../../local-first/outbox";
import type { OutboxOperation, OutboxOperationInput } from "../../local-first/outboxTypes";
import { isRestoredCopy } from "../../local-first/recordStamps";
import { mergeCloudImportsIntoLocal, readKnownImports } from "./cloudImports";
import type { ImportRecord } from "./importRecord";
import {
  buildImportRowKey,
  deleteImportLocally,
  type ImportActivity,
  importStoreNames,
  type LocalImportRecord,
  listImports,
  saveImportLocally,
} from "./importStore";
import type { ImportRecordInput } from "./normalizeImport";
import { describeEarlierImport, toCloudImportRecord } from "./sentImport";
import { type ConfiguredImportProduct, recordImportProductConfiguration } from "./transferStore";

interface ImportShell {
  beginLocalChange(): { storeId: string; author: Pick<OutboxOperationInput, "profileId" | "userId"> };
  canReachCloud(): boolean;
  /** Reads all imports that the cloud has of the store. Rejects when it can't read them all. */
  readCloudImports(storeId: string): Promise<Fields[]>;
  /** Sends the queued changes to the cloud. */
  sendNow(): void;
}

interface ImportsReading {
  /** The imports, newest first. */
  imports: ImportRecord[];
  /**
   * Where the list comes from. "device" means that the cloud wasn't reachable, "failed" that reading it failed; both
   * give the device's own imports.
   */
  source: "cloud" | "device" | "failed";
}

/**
 * Creates the actions for merchandise from abroad. Each stores its change on the device in one transaction with the
 * operation for the cloud.
 */
export function createImportActions(shell: ImportShell) {
  /**
   * Changes an import together with whatever belongs to the change, such as the stock that it brings. `change` writes
   * all of it in the transaction and returns the changed import. `storeNames` lists the tables that it needs besides
   * those of imports.
   */
  async function commitImportChange<Result extends { importRecord: LocalImportRecord | null } | null>(
    { id, storeId }: Pick<ImportRecord, "id" | "storeId">,
    change: (transaction: LocalTransaction) => Promise<Result>,
    storeNames: readonly LocalStoreName[] = [],
  ): Promise<Result> {
    const { author } = shell.beginLocalChange();
    const allStoreNames = new Set<LocalStoreName>([...importStoreNames, "outbox", ...storeNames]);
    const result = await writeLocalDb([...allStoreNames], async (transaction) => {
      const known = await transaction.get<LocalImportRecord>("imports", buildImportRowKey(storeId, id));
      const changed = await change(transaction);
      if (changed?.importRecord) {
        const importRecord = toCloudImportRecord(changed.importRecord);
        const isInCloud = changed.importRecord.syncMode === "cloud" && !(known && isRestoredCopy(known));
        const earlierImport = known && describeEarlierImport(known, changed.importRecord);
        const knownTransfer = known?.inventoryTransfer ?? null;
        const payload = { importRecord, earlierImport, knownTransfer, isInCloud };
        const record = { storeId, entityType: "import", operationType: "upsert" } as const;
        await transaction.put(
          "outbox",
          createOutboxOperation({ ...record, ...author, entityId: changed.importRecord.id, payload }),
        );
      }
      return changed;
    });
    announceOutboxChange();
    shell.sendNow();
    return result;
  }

  /** Saves an import and adds the given activities to its history. `opened` is the saved version that was edited. */
  async function saveImport(
    given: ImportRecordInput,
    opened: ImportRecord | null = null,
    ...activities: ImportActivity[]
  ): Promise<LocalImportRecord> {
    const storeId = firstText(given.storeId, shell.beginLocalChange().storeId);
    const { importRecord } = await commitImportChange({ id: firstText(given.id), storeId }, async (transaction) => {
      return { importRecord: await saveImportLocally(transaction, given, storeId, opened, ...activities) };
    });
    return importRecord;
  }

  /** Records what happened to a product of an import that was handed to the inventory's own form. */
  const recordImportProduct = (product: ConfiguredImportProduct) =>
    commitImportChange({ ...product, id: product.importId }, (transaction) =>
      recordImportProductConfiguration(transaction, product),
    );

  /** Deletes an import. Its goods that are already in the inventory stay there. */
  async function deleteImport(importId: string): Promise<void> {
    const { storeId, author } = shell.beginLocalChange();
    const record = { storeId, entityType: "import", operationType: "delete", entityId: importId } as const;
    await writeLocalDb([...importStoreNames, "outbox"], async (transaction) => {
      await deleteImportLocally(transaction, storeId, importId);
      // An edit that the cloud has refused would hold back the deletion, so it is given up.
      const refused = await transaction.list<OutboxOperation>("outbox", "status", "conflict");
      const ofImport = refused.filter(({ entityType, entityId }) => entityType === "import" && entityId === importId);
      await Promise.all(ofImport.map((operation) => giveUpOperation(transaction, operation)));
      await transaction.put("outbox", createOutboxOperation({ ...record, ...author, payload: { importId } }));
    });
    announceOutboxChange();
    shell.sendNow();
  }

  /** Reads the open store's imports, with the changes of other devices. */
  async function refreshImports(): Promise<ImportsReading> {
    const { storeId } = shell.beginLocalChange();
    if (!storeId || !shell.canReachCloud()) return { imports: await listImports(storeId), source: "device" };
    try {
      const known = await readKnownImports(storeId);
      const cloudRecords = await shell.readCloudImports(storeId);
      return { imports: await mergeCloudImportsIntoLocal(cloudRecords, storeId, known), source: "cloud" };
    } catch (error) {
      console.warn("The store's imports could not be read from the cloud:", error);
      return { imports: await listImports(storeId), source: "failed" };
    }
  }

  return { commitImportChange, saveImport, recordImportProduct, deleteImport, refreshImports };
}
