/*
 * Sends a queued creation or edit of a product to the cloud. syncInventoryProduct rebuilds the
 * change from the operation's payload and hands it to sendNew or sendEdit, which upload photos
 * first, write to the cloud and then let the device take over the result. A refusal that is
 * returned means that the cloud can't accept the change, while an error that is thrown leaves the
 * operation for another attempt. Both paths have to stand being repeated, since an answer can get
 * lost after the write.
 */
import { isRecord } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import type { InventoryProduct, ProductPatch } from "../../goods/model/productRecord";
import { isStockEditConflict } from "../../goods/stock/stockEditConflict";
import { listProductsWithWaitingStock } from "../../goods/stock/waitingStock";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { dropRecordStamps } from "../../local-first/recordStamps";
import { type OutboxHandler, type OutboxHandlerResult, refuse } from "../../local-first/sync/outboxHandlerTable";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { createCloudProduct, refuseProduct, takeOverCloudProduct, updateCloudProduct } from "./cloudProduct";
import { forgetUploads, readOwnProduct, uploadPhotosOfChange } from "./inventoryMediaSync";
import { buildInventorySyncDiagnostic, type InventorySyncPhase } from "./inventorySyncDiagnostic";
import { OUTDATED_EDIT } from "./outdatedEdit";
import {
  hasReceivedStockLot,
  isStockCommand,
  type ProductChange,
  type ProductCreation,
  type ProductEdit,
  rebaseFieldEdit,
  rebaseStockCommand,
} from "./productChange";
import {
  hasEditedPhotos,
  joinProductPhotos,
  keepRemoteListMedia,
  mergeProductEditWithMedia,
  stripInventoryMediaFields,
} from "./productMedia";
import { requireEarlierSales } from "./restoredProduct";
import { followSameCategory } from "./sameCategory";
import { assertPredecessorSynced } from "./syncedProduct";

/** Brings a new or edited product to the cloud. */
export const syncInventoryProduct: OutboxHandler = async (operation, session) => {
  const queued = readChange(operation);
  // Even a payload that can't be read has to name its product in the refusal, so the operation's
  // entity id steps in.
  const productId = firstText(queued?.product.id, operation.entityId);
  if (!queued) return refuse("inventory-product-sync-payload-invalid", { productId });
  const change = await followSameCategory(operation.storeId, queued);
  const refusal =
    change.mode === "edit" ? await sendEdit(session, operation, change) : await sendNew(session, operation, change);
  if (refusal) return refusal;
  // A refusal or an error has left the function before this line. What is known of the uploads is
  // thus dropped only after the change has arrived.
  forgetUploads(operation);
  session.noteCloudChange(["inventory"], "outbox-inventory-product");
  return { summary: { productId, mode: change.mode } };
};

/**
 * Checks the stored payload before it is treated as a change. Another kind, a missing product, or
 * an edit without baseline or patch gives undefined, which the caller turns into a refusal. Any
 * mode except create is read as an edit.
 */
function readChange(operation: OutboxOperation): ProductChange | undefined {
  const { payload, createdAtLocal, clientMutationId } = operation;
  const product = readOwnProduct(operation);
  if (payload.kind !== "inventory-product-sync" || !product) return undefined;
  const createdAt = firstText(payload.createdAt, product.updatedAt, createdAtLocal);
  // Lots are recognized by their ids, so the prefix has to be the same at every attempt. The
  // clientMutationId meets that where the payload has no prefix.
  const origin = { product, createdAt, lotIdPrefix: firstText(payload.lotIdPrefix, clientMutationId) };
  if (payload.mode === "create") return { ...origin, mode: "create", isRestored: payload.isRestored === true };
  const { baseline, patch } = payload;
  if (!isRecord(baseline) || !isRecord(patch)) return undefined;
  return { ...origin, mode: "edit", baseline: baseline as unknown as InventoryProduct, patch };
}

/** The reason why the cloud can't accept the change, now or later. Undefined if it has arrived. */
type Refusal = OutboxHandlerResult | undefined;

async function sendNew(
  session: SyncSession,
  operation: OutboxOperation,
  { product, isRestored }: ProductCreation,
): Promise<Refusal> {
  if (isRestored) await requireEarlierSales(operation, product.id);
  const uploaded = await uploadPhotosOfChange(session, operation, product);
  // A restored product may still be in the cloud. If it can't be created, an update that writes no
  // fields fetches the copy that is there. A product that is simply new gets no such second way
  // and is refused.
  const created =
    (await createCloudProduct(session, operation, dropRecordStamps(uploaded))) ??
    (isRestored ? await updateCloudProduct(session, operation, product.id, () => undefined) : undefined);
  if (!created) return refuseProduct(session, operation, product.id);
  await takeOverCloudProduct(session, operation, created);
}

async function sendEdit(session: SyncSession, operation: OutboxOperation, edit: ProductEdit): Promise<Refusal> {
  const { baseline, patch, product } = edit;
  // Both variables live outside the try because the catch needs them. The phase is set before its
  // step begins, so it names the step that failed, and cloudProduct tells whether the cloud's copy
  // had been read.
  let phase: InventorySyncPhase = "predecessor";
  let cloudProduct: InventoryProduct | undefined;
  try {
    await assertPredecessorSynced(baseline);
    phase = "media-upload";
    // A stock command is written without photos, as rebaseForCloud returns it before it looks at
    // them, so nothing is uploaded for it.
    const hasNewPhotos = !isStockCommand(edit) && hasEditedPhotos(baseline, patch);
    const photographed = hasNewPhotos ? await uploadPhotosOfChange(session, operation, product) : undefined;
    phase = "transaction-read";
    const synced = await updateCloudProduct(session, operation, product.id, (current) => {
      cloudProduct = current;
      phase = "transaction-classify";
      // The lot is in the cloud already, so an earlier attempt got through. Adding it again would
      // count its units twice: 7 + 5 = 12 would become 17. Undefined writes no fields, and the
      // rest goes on as after a success.
      if (hasReceivedStockLot(current, edit)) return undefined;
      phase = isStockCommand(edit) ? "stock-command" : "product-edit";
      const fields = rebaseForCloud(current, edit, photographed);
      phase = "transaction-write";
      return fields;
    });
    if (!synced) return refuseProduct(session, operation, product.id);
    phase = "acknowledge";
    await takeOverCloudProduct(session, operation, synced);
  } catch (error) {
    const failed = { baseline, patch, current: cloudProduct, phase, isStockCommand: isStockCommand(edit), error };
    const syncDiagnostics = buildInventorySyncDiagnostic(failed);
    // The only difference may be a sale on this device that hasn't reached the cloud yet. Then the edit is tried again
    // after the sale.
    const isSoldHere = (await listProductsWithWaitingStock(operation.storeId)).has(product.id);
    // The error is thrown on, with the diagnostic attached, if the cloud's copy was never read, if
    // a sale of the product waits here, or if it isn't a conflict of stock or prices. Only what
    // remains is refused.
    if (!cloudProduct || isSoldHere || !isStockEditConflict(error)) {
      throw Object.assign(error as Error, { syncDiagnostics });
    }
    // The person who made the edit looks at the product as it is now, and decides again.
    await takeOverCloudProduct(session, operation, cloudProduct);
    return refuse(OUTDATED_EDIT, { productId: product.id, syncDiagnostics });
  }
}

/** Returns what the edit writes to the cloud. Photos stay as they are there, unless the edit chose others. */
function rebaseForCloud(
  current: InventoryProduct,
  edit: ProductEdit,
  photographed: InventoryProduct | undefined,
): ProductPatch {
  const command = rebaseStockCommand(current, edit);
  if (command) return command;
  const fields = { ...stripInventoryMediaFields(edit.patch), ...keepRemoteListMedia(edit.patch, current) };
  if (!photographed) return rebaseFieldEdit(current, { ...edit, patch: fields });
  // An empty updatedAt counts as missing here, so the time of the edit takes its place.
  const chosenAt = photographed.updatedAt || edit.createdAt;
  const chosen = mergeProductEditWithMedia(current, fields, photographed, chosenAt);
  const joined = joinProductPhotos(chosen, { current, opened: edit.baseline, uploaded: photographed, chosenAt });
  // The joined photos come last and win over those in chosen. The whole patch is still compared
  // with the baseline, just like an edit without photos.
  return rebaseFieldEdit(current, { ...edit, patch: { ...chosen, ...joined } });
}
