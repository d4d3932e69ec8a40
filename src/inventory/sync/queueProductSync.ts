import { firstText } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ComponentStockIntakeUpdate } from "../../goods/stock/componentStockIntake";
import { buildOutboxIdempotencyKey, createClientMutationId, enqueueNewOperations } from "../../local-first/outbox";
import type { OutboxOperationInput } from "../../local-first/outboxTypes";
import { isLocalFirstPending, markWaiting } from "../../local-first/recordStamps";
import { describeHandMovements } from "../movements/handMovements";
import { appendInventoryMovementLog } from "../movements/movementLog";
import type { ComponentStockIntake } from "./componentStockIntake";
import { saveComponentGroupsWithOutboxOperation, saveProductWithOutboxOperation } from "./localProductSave";
import type { ProductChange } from "./productChange";
import { sendEditedProduct, sendRestoredProduct } from "./restoredProduct";

/** What the application around it brings. */
export interface InventoryShell {
  /** Says who works where right now. A change that ends in another account isn't shown there. */
  beginLocalChange(): {
    storeId: string;
    author: Pick<OutboxOperationInput, "profileId" | "userId">;
    show(collection: "inventory", record: InventoryProduct): void;
  };
  /** Sends what waits for the cloud. */
  sendNow(): void;
}

type QueuedProductChange =
  | { queued: true; clientMutationId: string; product: InventoryProduct }
  | { queued: false; reason: "inventory-product-sync-invalid" };

interface ReceivedComponents extends Omit<ComponentStockIntake, "productId" | "updates"> {
  /** What is made of them. */
  product: InventoryProduct;
  updates: readonly ComponentStockIntakeUpdate[];
}

/** Until the cloud tells of it, this device's report of movements has it from here. */
function noteForReport(
  { storeId, clientMutationId: changeId, profileId }: OutboxOperationInput,
  change: ProductChange,
) {
  const { createdAt, product } = change;
  // What is typed into the product's form gets its lots only as it is saved.
  const movements =
    change.mode === "edit"
      ? describeHandMovements(change.baseline, { ...change.baseline, ...change.patch, stockLots: product.stockLots })
      : describeHandMovements(undefined, product);
  const entries = movements.map((movement) => ({ ...movement, changeId, createdAt, profileId }));
  if (entries.length > 0) appendInventoryMovementLog(storeId, ...entries);
}

/**
 * Changes of products: on the device at once, also without a network or before the sign-in has answered, and in the cloud as
 * soon as it can be. They reject, with nothing kept, when the device is full or the stock isn't what the person saw.
 */
export function createInventoryActions(shell: InventoryShell) {
  /** Begins a change of one product. */
  function openOperation(product: InventoryProduct, idPrefix: string) {
    const { storeId: openStoreId, author, show } = shell.beginLocalChange();
    const clientMutationId = createClientMutationId(idPrefix);
    const storeId = firstText(product.storeId, openStoreId);
    const change = {
      storeId,
      entityType: "product",
      operationType: "update",
      entityId: firstText(product.id),
    } as const;
    const idempotencyKey = buildOutboxIdempotencyKey({ ...change, provider: clientMutationId });
    const announce = (saved: readonly InventoryProduct[]) => {
      for (const record of saved) show("inventory", record);
      shell.sendNow();
    };
    return { operation: { ...change, ...author, clientMutationId, idempotencyKey }, announce };
  }

  async function queueInventoryProductSync(
    change: ProductChange,
    save = saveProductWithOutboxOperation,
  ): Promise<QueuedProductChange> {
    const { operation, announce } = openOperation(change.product, "inventory-product");
    const { storeId, entityId: id, clientMutationId } = operation;
    if (!id || !storeId) return { queued: false, reason: "inventory-product-sync-invalid" };
    const kind = "inventory-product-sync";
    const known = change.mode === "edit" ? await sendEditedProduct(change, storeId, operation) : change;
    const product = markWaiting({ ...known.product, id, storeId }, kind, clientMutationId);
    const saved = await save({ ...operation, payload: { kind, ...known, product } });
    noteForReport(operation, change);
    announce([saved]);
    return { queued: true, clientMutationId, product: saved };
  }

  /** Rejects for a product or a group of components that isn't the store's. */
  async function queueComponentStockIntake(
    received: ReceivedComponents,
  ): Promise<{ queued: true; clientMutationId: string; changeId: string }> {
    const { product, variantId, quantity } = received;
    const { operation, announce } = openOperation(product, "component-intake");
    const { clientMutationId, idempotencyKey: changeId, entityId: productId, storeId } = operation;
    const updates = await Promise.all(
      received.updates.map(async (update) => {
        return { ...update, group: await sendRestoredProduct(update.group, storeId, operation) };
      }),
    );
    const kind = "component-stock-intake";
    const groups = updates.map(({ group }) => markWaiting(group, kind, clientMutationId));
    // A group that was made here has to be in the cloud before anything can be added to it.
    const waiting = updates.filter(({ group }) => isLocalFirstPending(group));
    const saved = await saveComponentGroupsWithOutboxOperation(
      {
        ...operation,
        dependencies: [...new Set(waiting.map(({ group }) => firstText(group.localFirst?.clientMutationId)))],
        payload: { kind, productId, variantId, quantity, updates: updates.map(({ group, ...update }) => update) },
      },
      groups,
    );
    announce(saved);
    return { queued: true, clientMutationId, changeId };
  }

  /** For photos that still lie in their products as text, and that no other change brings to the cloud. */
  async function queueInventoryMediaSync(products: readonly InventoryProduct[]): Promise<string[]> {
    const changes = products.map((product) => {
      const { operation } = openOperation(product, "inventory-media");
      return { input: { ...operation, payload: { kind: "inventory-media-sync", product } }, writes: [] };
    });
    await enqueueNewOperations(changes);
    shell.sendNow();
    return changes.map(({ input }) => input.clientMutationId);
  }

  return { queueInventoryProductSync, queueComponentStockIntake, queueInventoryMediaSync };
}
