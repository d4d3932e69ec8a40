import { firstText } from "../../core/rules/text";
import type { InventoryProduct, ProductPatch } from "../../goods/model/productRecord";
import { createCloudProduct, takeOverCloudProduct, updateCloudProduct } from "../../inventory/sync/cloudProduct";
import { forgetUploads, readOwnProduct, uploadPhotosOfChange } from "../../inventory/sync/inventoryMediaSync";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { dropRecordStamps } from "../../local-first/recordStamps";
import { type OutboxHandler, refuse } from "../../local-first/sync/outboxHandlerTable";
import { requireEarlierChanges } from "../../local-first/sync/requireEarlierChanges";
import type { SyncSession } from "../../local-first/sync/syncSession";
import {
  findImportSource,
  getImportKey,
  knowsImport,
  receiveImportOnce,
  reverseImport,
} from "../imports/importedStock";
import { type ImportStockChange, identifyUnits } from "../imports/importStockChange";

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
  return { summary: { productId, sourceKey: getImportKey(identifyUnits(change)) } };
};

/** Undefined, here and below, for what the cloud can't take. */
type Sending = Promise<InventoryProduct | undefined>;

function sendReversal(session: SyncSession, operation: OutboxOperation, change: ImportStockChange): Sending {
  const takeBack = (current: InventoryProduct) => reverseImport(current, identifyUnits(change), change.receiptEntry);
  return updateCloudProduct(session, operation, change.product.id, takeBack);
}

async function sendReceipt(session: SyncSession, operation: OutboxOperation, change: ImportStockChange): Sending {
  const { product } = change;
  const source = findImportSource(product);
  if (!source) return undefined;
  const receive = (current: InventoryProduct): ProductPatch | undefined =>
    receiveImportOnce(current, source, product.updatedAt ?? operation.createdAtLocal, change);
  const add = async () => {
    const synced = await updateCloudProduct(session, operation, product.id, receive);
    // Its variant can be gone by now: then somebody has to say where the units are.
    return synced && knowsImport(synced, source) ? synced : undefined;
  };
  const create = async () => {
    const uploaded = await uploadPhotosOfChange(session, operation, product);
    return createCloudProduct(session, operation, dropRecordStamps(uploaded));
  };
  // Another device that received the same import can make the product in between.
  return (await add()) ?? (await create()) ?? add();
}
