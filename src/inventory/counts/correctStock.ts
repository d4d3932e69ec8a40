import { getCloudTime } from "../../core/backend/cloudTime";
import { toFields } from "../../core/rules/cloudValues";
import { firstText, toText } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { buildOutboxIdempotencyKey, commitOutboxOperation } from "../../local-first/outbox";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { prepareRecord } from "../../local-first/recordCache";
import { markWaiting } from "../../local-first/recordStamps";
import { type OutboxHandler, refuse } from "../../local-first/sync/outboxHandlerTable";
import { refuseProduct, takeOverCloudProduct, updateCloudProduct } from "../sync/cloudProduct";
import { OUTDATED_EDIT } from "../sync/outdatedEdit";
import type { InventoryShell } from "../sync/queueProductSync";
import { sendRestoredProduct } from "../sync/restoredProduct";
import { assertPredecessorSynced } from "../sync/syncedProduct";
import { ADJUSTMENT_UNSUPPORTED, type CorrectedUnits } from "./closeCount";
import { type CountedStock, correctCountedStock } from "./countedStock";

export const STOCK_COUNT_CORRECTION = "stock-count-correction";

interface StockCorrection extends CountedStock {
  /** The id of a single count of an item. It makes sure that the correction is only applied once. */
  countId: string;
  /** The product, or the group that the component belongs to. */
  product: InventoryProduct;
}

/** Corrects the stock on the device at once, even without a network. The cloud and the other devices follow. */
export function createStockCorrector({ beginLocalChange, sendNow }: InventoryShell) {
  /**
   * Returns undefined if the correction was applied before. Rejects if a count can't correct the product, or if the
   * device is full.
   */
  return async function correctStock(correction: StockCorrection): Promise<CorrectedUnits | undefined> {
    const { countId, product, ...counted } = correction;
    const { storeId: openStoreId, author, show } = beginLocalChange();
    const storeId = firstText(product.storeId, openStoreId);
    const change = { storeId, entityType: "product", operationType: "update", entityId: product.id } as const;
    const idempotencyKey = buildOutboxIdempotencyKey({ ...change, provider: countId });
    const input = { ...change, ...author, clientMutationId: countId, idempotencyKey };
    await sendRestoredProduct(product, storeId, author);
    const corrected: { record?: InventoryProduct; units?: CorrectedUnits } = {};
    const { deduplicated } = await commitOutboxOperation(input, ["inventory"], async (transaction) => {
      const current = (await transaction.get<InventoryProduct>("inventory", product.id)) ?? product;
      const stock = correctCountedStock(current, { ...counted, physicalStock: undefined });
      if (!stock) throw new Error(ADJUSTMENT_UNSUPPORTED);
      const { patch, ...units } = stock;
      const updated = { ...current, ...patch, updatedAt: new Date().toISOString() };
      corrected.units = units;
      corrected.record = prepareRecord("inventory", storeId, markWaiting(updated, STOCK_COUNT_CORRECTION, countId));
      await transaction.put("inventory", corrected.record);
      const { id, name, localFirst } = current;
      return { kind: STOCK_COUNT_CORRECTION, product: { id, name, localFirst }, ...counted };
    });
    if (deduplicated || !corrected.record) return undefined;
    show("inventory", corrected.record);
    sendNow();
    return corrected.units;
  };
}

export type StockCorrector = ReturnType<typeof createStockCorrector>;

/** Applies the count to the product's current state in the cloud, once however often it is sent. */
export const syncStockCorrection: OutboxHandler = async (operation, session) => {
  const correction = readCorrection(operation);
  if (!correction) return refuse("stock-count-correction-invalid");
  const { product, ...counted } = correction;
  await assertPredecessorSynced(product);
  let isPossible = true;
  const synced = await updateCloudProduct(session, operation, product.id, (current) => {
    const patch = correctCountedStock(current, counted)?.patch;
    isPossible = patch !== undefined;
    return patch;
  });
  if (!synced) return refuseProduct(session, operation, product.id);
  await takeOverCloudProduct(session, operation, synced);
  // The product got variants or codes meanwhile, so the person who counted it has to look at it again.
  if (!isPossible) return refuse(OUTDATED_EDIT, { productId: product.id });
  session.noteCloudChange(["inventory"], "inventory-verification-adjustment");
  return { summary: { productId: product.id } };
};

function readCorrection({ payload, entityId }: OutboxOperation): Omit<StockCorrection, "countId"> | undefined {
  const product = toFields(payload.product) as unknown as InventoryProduct;
  const correction = Number(payload.correction);
  if (!entityId || product.id !== entityId || !Number.isFinite(correction)) return undefined;
  const componentId = toText(payload.componentId);
  // A device whose clock is ahead would date the count in the future, and sales until then wouldn't reduce the stock.
  const countedAt = [toText(payload.countedAt), getCloudTime()].sort()[0] ?? "";
  // Older versions didn't send the counted stock.
  const physicalStock = typeof payload.physicalStock === "number" ? payload.physicalStock : undefined;
  return { product, componentId, correction, countedAt, physicalStock };
}
