import type { ImportSource, InventoryProduct } from "../../goods/model/productRecord";
import { createClientMutationId, createOutboxOperation } from "../../local-first/outbox";
import type { OutboxOperation, OutboxOperationInput } from "../../local-first/outboxTypes";
import { type EnteredUnits, getImportKey } from "./importedStock";

/** The change of one line of a receipt, which the device keeps until the cloud has it. */
export interface ImportStockChange {
  mode: "apply" | "reversal";
  /** The product on this device after the change. */
  product: InventoryProduct;
  importId: string;
  receiptId: string;
  receiptEntry: EnteredUnits & { itemId: string };
  /** The units that were ordered of the line, over all its deliveries. */
  orderedQuantity?: number;
  /** True when this till knew of no earlier delivery of the line. */
  isFirstEntry?: boolean;
}

export const identifyUnits = ({ importId, receiptId, receiptEntry }: ImportStockChange): ImportSource => ({
  importId,
  receiptId,
  importItemId: receiptEntry.itemId,
});

/** Creates the operations for a receipt's changes, in the order in which the cloud has to apply them. */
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
