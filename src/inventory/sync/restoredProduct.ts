import type { InventoryProduct } from "../../goods/model/productRecord";
import { getLocalDbRecord } from "../../local-first/localDatabase";
import { getOperationTime, listQueuedChanges } from "../../local-first/outboxQueue";
import type { OutboxOperation, OutboxOperationInput } from "../../local-first/outboxTypes";
import { isMissingInCloud } from "../../local-first/recordStamps";
import { type RestoredRecord, returnRecords } from "../../local-first/restoredRecords";
import type { ProductEdit } from "./productChange";

type Author = Pick<OutboxOperationInput, "profileId" | "userId">;

/**
 * Prepares a product that is about to be changed. If it came back from a backup, or from the device's history, it is
 * first sent to the cloud as it was, because the change would find nothing there. Returns the product with the mark
 * that the device then has on it.
 */
export async function sendRestoredProduct(
  product: InventoryProduct,
  storeId: string,
  author: Author,
): Promise<InventoryProduct> {
  if (!isMissingInCloud(product)) return product;
  const [returned] = await returnProducts([product], storeId, author);
  // Another window may have sent it meanwhile.
  const held = returned ?? (await getLocalDbRecord<InventoryProduct>("inventory", product.id));
  return { ...product, localFirst: held?.localFirst };
}

/**
 * Does the same for all restored products among the ids. Returns the ids of the changes that send them, for operations
 * that depend on these.
 */
export async function sendRestoredProducts(ids: readonly string[], storeId: string, author: Author): Promise<string[]> {
  const returned = await returnProducts(
    [...new Set(ids)].map((id) => ({ id })),
    storeId,
    author,
  );
  return returned.map(({ localFirst }) => localFirst?.clientMutationId ?? "");
}

/** They bring their stock and photos along, as new products do. */
async function returnProducts(
  products: readonly Pick<InventoryProduct, "id">[],
  storeId: string,
  { profileId, userId }: Author,
): Promise<InventoryProduct[]> {
  const restored = products.map((record): RestoredRecord<"inventory"> => ({ collection: "inventory", record }));
  const returned = await returnRecords(restored, storeId, { profileId, userId }, ({ record: product }) => {
    const creation = { mode: "create", isRestored: true, createdAt: new Date().toISOString(), lotIdPrefix: "" };
    const payload = { kind: "inventory-product-sync", ...creation, product };
    return { entityType: "product", operationType: "update", payload };
  });
  return returned.map(({ record }) => record as InventoryProduct);
}

/**
 * Sends a restored product before its edit, because an edit only says what it changed of a product that the cloud has.
 */
export async function sendEditedProduct(edit: ProductEdit, storeId: string, author: Author): Promise<ProductEdit> {
  const baseline = await sendRestoredProduct(edit.baseline, storeId, author);
  return baseline === edit.baseline
    ? edit
    : { ...edit, baseline, product: { ...edit.product, localFirst: baseline.localFirst } };
}

/**
 * Throws while earlier sales of a restored product are still waiting. They have already reduced the device's stock,
 * which is sent with the product. If they were sent after the product, they would take their units again.
 */
export async function requireEarlierSales(operation: OutboxOperation, productId: string): Promise<void> {
  const queue = await listQueuedChanges(operation.storeId);
  const isAwaited = queue.some(
    ({ status, createdAt, stockProductIds }) =>
      status !== "conflict" && createdAt < getOperationTime(operation) && stockProductIds.includes(productId),
  );
  if (isAwaited) throw new Error("earlier-change-pending");
}
