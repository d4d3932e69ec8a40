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

/** What the surrounding application provides. */
export interface InventoryShell {
  /**
   * Returns who is working where right now. If another account is open when the change is saved, it isn't shown there.
   */
  beginLocalChange(): {
    storeId: string;
    author: Pick<OutboxOperationInput, "profileId" | "userId">;
    show(collection: "inventory", record: InventoryProduct): void;
  };
  /** Sends the waiting changes to the cloud. */
  sendNow(): void;
}

type QueuedProductChange =
  | { queued: true; clientMutationId: string; product: InventoryProduct }
  | { queued: false; reason: "inventory-product-sync-invalid" };

interface ReceivedComponents extends Omit<ComponentStockIntake, "productId" | "updates"> {
  /** The product that is made of the components. */
  product: InventoryProduct;
  updates: readonly ComponentStockIntakeUpdate[];
}

/** Logs the change for this device's report of movements, which needs it until the cloud reports it. */
function noteForReport(
  { storeId, clientMutationId: changeId, profileId }: OutboxOperationInput,
  change: ProductChange,
) {
  const { createdAt, product } = change;
  // Units that are typed into the product's form only get their lots when the product is saved.
  const movements =
    change.mode === "edit"
      ? describeHandMovements(change.baseline, { ...change.baseline, ...change.patch, stockLots: product.stockLots })
      : describeHandMovements(undefined, product);
  const entries = movements.map((movement) => ({ ...movement, changeId, createdAt, profileId }));
  if (entries.length > 0) appendInventoryMovementLog(storeId, ...entries);
}

/**
 * Creates the actions that change products. A change is on the device at once, even without a network or before the
 * sign-in has answered, and in the cloud as soon as possible. The actions reject, and nothing is saved, if the device
 * is full or the stock isn't what the person saw.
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

  /** Rejects if the product or a component group doesn't belong to the store. */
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
    // A group that was created on this device has to be in the cloud before anything can be added to it.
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

  /** Sends photos that are still stored as text in their products, if no other change brings them to the cloud. */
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
