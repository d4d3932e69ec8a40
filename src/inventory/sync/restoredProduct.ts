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
 * For whoever is about to change a product. One that came back from a backup, or from the device's history, goes to the cloud
 * first, as it was: the change would find nothing there. Gives the product with what the device then notes on it.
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

/** The same for those of the products that came back. Gives the changes that bring them, for whatever builds on them. */
export async function sendRestoredProducts(ids: readonly string[], storeId: string, author: Author): Promise<string[]> {
  const known = await Promise.all(
    [...new Set(ids)].filter(Boolean).map((id) => getLocalDbRecord<InventoryProduct>("inventory", id)),
  );
  const missing = known.filter((product) => product !== null && isMissingInCloud(product)) as InventoryProduct[];
  const sent = await Promise.all(missing.map((product) => sendRestoredProduct(product, storeId, author)));
  return sent.map(({ localFirst }) => localFirst?.clientMutationId ?? "");
}

/** An edit says what it changed of a product that the cloud has. */
export async function sendEditedProduct(edit: ProductEdit, storeId: string, author: Author): Promise<ProductEdit> {
  const baseline = await sendRestoredProduct(edit.baseline, storeId, author);
  return baseline === edit.baseline
    ? edit
    : { ...edit, baseline, product: { ...edit.product, localFirst: baseline.localFirst } };
}

/**
 * What was sold of it before took its units from the device's count alone, and this is the count that goes up: sent after the
 * product, such a sale would take them again.
 */
export async function requireEarlierSales(operation: OutboxOperation, productId: string): Promise<void> {
  const queue = await listQueuedChanges(operation.storeId);
  const isAwaited = queue.some(
    ({ status, createdAt, stockProductIds }) =>
      status !== "conflict" && createdAt < getOperationTime(operation) && stockProductIds.includes(productId),
  );
  if (isAwaited) throw new Error("earlier-change-pending");
}
