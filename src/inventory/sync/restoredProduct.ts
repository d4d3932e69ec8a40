import type { InventoryProduct } from "../../goods/model/productRecord";
import { getLocalDbRecord } from "../../local-first/localDatabase";
import { writeLocalDb } from "../../local-first/localTransaction";
import { announceOutboxChange, createClientMutationId } from "../../local-first/outbox";
import { getOperationTime, listQueuedChanges } from "../../local-first/outboxQueue";
import type { OutboxOperation, OutboxOperationInput } from "../../local-first/outboxTypes";
import { isMissingInCloud, markReturning } from "../../local-first/recordStamps";
import { writeNewProduct } from "./localProductSave";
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
  { profileId, userId }: Author,
): Promise<InventoryProduct> {
  if (!isMissingInCloud(product)) return product;
  const kind = "inventory-product-sync";
  const clientMutationId = createClientMutationId("restored-product");
  const { localFirst } = await writeLocalDb(["inventory", "outbox"], async (transaction) => {
    const stored = (await transaction.get<InventoryProduct>("inventory", product.id)) ?? product;
    // Another window has sent it meanwhile.
    if (!isMissingInCloud(stored)) return stored;
    const returning = markReturning({ ...stored, storeId }, kind, clientMutationId);
    const change = { storeId, entityType: "product", operationType: "update", entityId: product.id } as const;
    const createdAt = new Date().toISOString();
    const creation = { mode: "create", isRestored: true, product: returning, createdAt, lotIdPrefix: "" } as const;
    return writeNewProduct(transaction, {
      ...change,
      profileId,
      userId,
      clientMutationId,
      payload: { kind, ...creation },
    });
  });
  announceOutboxChange();
  return { ...product, localFirst };
}

/**
 * Does the same for all restored products among the ids. Returns the ids of the changes that send them, for operations
 * that depend on these.
 */
export async function sendRestoredProducts(ids: readonly string[], storeId: string, author: Author): Promise<string[]> {
  const known = await Promise.all(
    [...new Set(ids)].filter(Boolean).map((id) => getLocalDbRecord<InventoryProduct>("inventory", id)),
  );
  const missing = known.filter((product) => product !== null && isMissingInCloud(product)) as InventoryProduct[];
  const sent = await Promise.all(missing.map((product) => sendRestoredProduct(product, storeId, author)));
  return sent.map(({ localFirst }) => localFirst?.clientMutationId ?? "");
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
