import { firstText } from "../../core/rules/text";
import type { InventoryProduct, ProductPatch } from "../../inventory/model/productRecord";
import { createCloudProduct, takeOverCloudProduct, updateCloudProduct } from "../../inventory/sync/cloudProduct";
import { forgetUploads, readOwnProduct, uploadPhotosOfChange } from "../../inventory/sync/inventoryMediaSync";
import type { InventoryShell } from "../../inventory/sync/queueProductSync";
import { commitOutboxOperation, createClientMutationId } from "../../local-first/outbox";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { prepareRecord } from "../../local-first/recordCache";
import { dropRecordStamps, markWaiting } from "../../local-first/recordStamps";
import { type OutboxHandler, refuse } from "../../local-first/sync/outboxHandlerTable";
import { requireEarlierChanges } from "../../local-first/sync/requireEarlierChanges";
import type { SyncSession } from "../../local-first/sync/syncSession";
import {
  findImportSource,
  getImportKey,
  type ImportReceiptEntry,
  receiveImport,
  reverseImport,
} from "./importReceipts";

interface ReceivedImport {
  plan?: { entries?: readonly (ImportReceiptEntry & { inventoryProductId?: string })[] };
  receipt: { id?: string; importId?: string };
  mode?: "apply" | "reversal";
}

/** What the device keeps of one product of a receipt until the cloud has it. */
interface ImportStockChange {
  product: InventoryProduct;
  mode: "apply" | "reversal";
  importId: string;
  receiptId: string;
  receiptEntry: ImportReceiptEntry | null;
}

/** Merchandise that arrived with an import, or was taken back: on the device at once, and in the cloud when it can be. */
export function createImportStockActions(shell: InventoryShell) {
  /** `products` are as the receipt leaves them. Rejects when the device can't keep one of them. */
  async function applyImportInventoryProducts(
    products: readonly InventoryProduct[],
    received: ReceivedImport,
  ): Promise<void> {
    const { storeId: openStoreId, author, show } = shell.beginLocalChange();
    const ownProducts = products.filter(({ id }) => id);
    const saving = ownProducts.map(async (given) => {
      const storeId = firstText(given.storeId, openStoreId);
      const clientMutationId = createClientMutationId("import-inventory");
      const updatedAt = given.updatedAt || new Date().toISOString();
      const product = markWaiting({ ...given, storeId, updatedAt }, "import-inventory", clientMutationId);
      const change = describeChange(product, received);
      const record = { storeId, entityType: "product", operationType: "upsert", entityId: given.id } as const;
      const idempotencyKey = [storeId, "product", change.mode, given.id, getImportKey(readSource(change))].join(":");
      let saved: InventoryProduct = product;
      const { deduplicated } = await commitOutboxOperation(
        { ...record, ...author, clientMutationId, idempotencyKey },
        ["inventory"],
        async (device) => {
          const stored = await device.get<InventoryProduct>("inventory", given.id);
          const { localFirst } = product;
          const current = stored ? { ...stored, ...workIn(stored, change), localFirst, updatedAt } : product;
          saved = prepareRecord("inventory", storeId, current);
          await device.put("inventory", saved);
          return change;
        },
      );
      if (!deduplicated) show("inventory", saved);
    });
    await Promise.all(saving);
    shell.sendNow();
  }
  return { applyImportInventoryProducts };
}

function describeChange(
  product: InventoryProduct,
  { plan, receipt, mode = "apply" }: ReceivedImport,
): ImportStockChange {
  const receiptEntry = plan?.entries?.find(({ inventoryProductId }) => inventoryProductId === product.id) ?? null;
  const source = findImportSource(product);
  const importId = firstText(receipt.importId, source?.importId);
  return { product, mode, importId, receiptId: firstText(receipt.id, source?.receiptId), receiptEntry };
}

/** By which the receipt is known, whether or not the product tells of it. */
function readSource({ product, importId, receiptId, receiptEntry }: ImportStockChange) {
  const importItemId = firstText(
    receiptEntry?.itemId,
    receiptEntry?.importItemId,
    findImportSource(product)?.importItemId,
  );
  return { importId, importItemId, receiptId: firstText(receiptId, receiptEntry?.receiptId) };
}

/** Nothing for what the product holds already. */
function workIn(current: InventoryProduct, change: ImportStockChange): ProductPatch | undefined {
  const { mode, product, receiptEntry } = change;
  if (mode === "reversal") return receiptEntry ? reverseImport(current, readSource(change), receiptEntry) : undefined;
  const source = findImportSource(product);
  return source && receiveImport(current, product, source);
}

/** The cloud adds the units to what it has by then, or takes them back, once for each receipt. */
export const syncImportInventoryProduct: OutboxHandler = async (operation, session) => {
  const product = readOwnProduct(operation);
  const productId = firstText(product?.id, operation.entityId);
  if (!product) return refuse("import-inventory-product-invalid", { productId });
  await requireEarlierChanges(operation);
  const change = { ...(operation.payload as unknown as ImportStockChange), product };
  const synced = await (change.mode === "reversal" ? sendReversal : sendReceipt)(session, operation, change);
  if (!synced) return refuse("import-inventory-product-id-conflict", { productId });
  await takeOverCloudProduct(session, operation, synced);
  forgetUploads(operation);
  session.noteCloudChange(["inventory"], "outbox-import-inventory");
  const source = findImportSource(product);
  return { summary: { productId, sourceKey: source ? getImportKey(source) : "" } };
};

/** Undefined, here and below, for what the cloud can't take. */
type Sending = Promise<InventoryProduct | undefined>;

async function sendReversal(session: SyncSession, operation: OutboxOperation, change: ImportStockChange): Sending {
  if (!change.receiptEntry || !getImportKey(readSource(change))) return undefined;
  return updateCloudProduct(session, operation, change.product.id, (current) => workIn(current, change));
}

async function sendReceipt(session: SyncSession, operation: OutboxOperation, change: ImportStockChange): Sending {
  const product = await uploadPhotosOfChange(session, operation, change.product);
  const add = async () =>
    findImportSource(product) &&
    updateCloudProduct(session, operation, product.id, (current) => workIn(current, { ...change, product }));
  const create = () => createCloudProduct(session, operation, dropRecordStamps(product));
  // Another device that received the same import can make the product in between.
  return (await add()) ?? (await create()) ?? add();
}
