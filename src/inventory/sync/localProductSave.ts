import type { InventoryProduct } from "../../goods/model/productRecord";
import { receiveComponents } from "../../goods/stock/componentStockIntake";
import type { LocalTransaction } from "../../local-first/localWork";
import { commitOutboxOperation, createOutboxOperation } from "../../local-first/outbox";
import type { OutboxOperationInput } from "../../local-first/outboxTypes";
import { prepareRecord } from "../../local-first/recordCache";
import type { ComponentStockIntake } from "./componentStockIntake";
import { type ProductChange, rebaseProductEdit } from "./productChange";

interface ProductOperationInput extends OutboxOperationInput {
  payload: ProductChange & Record<string, unknown>;
}

/**
 * Saves a product on the device together with the change that the cloud has to learn of: both, or neither. An edit is
 * applied to the current record, since another window may have sold some units since this one read it.
 */
export async function saveProductWithOutboxOperation(input: ProductOperationInput): Promise<InventoryProduct> {
  const { storeId, entityId, payload } = input;
  const { product } = payload;
  if (!product.id || product.id !== entityId || product.storeId !== storeId) {
    throw new Error("inventory-product-sync-payload-invalid");
  }
  const { operation } = await commitOutboxOperation(input, ["inventory"], async (transaction) => {
    const stored = await transaction.get<InventoryProduct>("inventory", product.id);
    const current =
      stored && payload.mode === "edit"
        ? { ...stored, ...rebaseProductEdit(stored, payload), localFirst: product.localFirst }
        : product;
    const record = prepareRecord("inventory", storeId, current);
    await transaction.put("inventory", record);
    return { ...payload, product: record };
  });
  return operation.payload.product as InventoryProduct;
}

/** Does the same for a new product, within a transaction that also saves other records. */
export async function writeNewProduct(
  transaction: LocalTransaction,
  { payload, ...input }: ProductOperationInput,
): Promise<InventoryProduct> {
  const product = prepareRecord("inventory", input.storeId, payload.product);
  const operation = createOutboxOperation({ ...input, payload: { ...payload, product } });
  await Promise.all([transaction.put("inventory", product), transaction.put("outbox", operation)]);
  return product;
}

interface IntakeOperationInput extends OutboxOperationInput {
  payload: ComponentStockIntake & Record<string, unknown>;
}

/**
 * Does the same for component groups whose stock an intake has raised. Returns the groups as the device has saved them.
 */
export async function saveComponentGroupsWithOutboxOperation(
  input: IntakeOperationInput,
  groups: readonly InventoryProduct[],
): Promise<InventoryProduct[]> {
  const { storeId, payload } = input;
  if (groups.length === 0 || groups.some((group) => !group.id || group.storeId !== storeId)) {
    throw new Error("component-stock-intake-payload-invalid");
  }
  let saved: InventoryProduct[] = [];
  await commitOutboxOperation(input, ["inventory"], async (transaction) => {
    saved = await Promise.all(
      groups.map(async (group) => {
        const stored = await transaction.get<InventoryProduct>("inventory", group.id);
        const update = payload.updates.find(({ groupId }) => groupId === group.id);
        const { localFirst, updatedAt } = group;
        const raised = stored && update ? { ...receiveComponents(stored, update), localFirst, updatedAt } : group;
        const record = prepareRecord("inventory", storeId, raised);
        await transaction.put("inventory", record);
        return record;
      }),
    );
    return payload;
  });
  return saved;
}
