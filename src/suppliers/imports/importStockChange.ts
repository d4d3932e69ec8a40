import type { ImportSource, InventoryProduct } from "../../goods/model/productRecord";
import { createClientMutationId, createOutboxOperation } from "../../local-first/outbox";
import type { OutboxOperation, OutboxOperationInput } from "../../local-first/outboxTypes";
import { type EnteredUnits, getImportKey } from "./importedStock";

/** What the device keeps of one line of a receipt until the cloud has it. */
export interface ImportStockChange {
  mode: "apply" | "reversal";
  /** As the line leaves it on the device. */
  product: InventoryProduct;
  importId: string;
  receiptId: string;
  receiptEntry: EnteredUnits & { itemId: string };
  /** Of the line, with all its deliveries. */
  orderedQuantity?: number;
  /** As far as the till knew, none of the line had come in before. */
  isFirstEntry?: boolean;
}

export const identifyUnits = ({ importId, receiptId, receiptEntry }: ImportStockChange): ImportSource => ({
  importId,
  receiptId,
  importItemId: receiptEntry.itemId,
});

/** The changes of a receipt in the order in which the cloud has to take them. */
export function planImportStockOperations(
  change: Pick<OutboxOperationInput, "storeId" | "profileId" | "userId" | "dependencies">,
  lines: readonly ImportStockChange[],
): OutboxOperation[] {
  return lines.map((line) =>
    createOutboxOperation({
      ...change,
      entityType: "product",
      operationType: "upsert",
      entityId: line.product.id,
      clientMutationId: createClientMutationId("import-inventory"),
      idempotencyKey: [change.storeId, "product", line.mode, line.product.id, getImportKey(identifyUnits(line))].join(
        ":",
      ),
      payload: { ...line },
    }),
  );
}
