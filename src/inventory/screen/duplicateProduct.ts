/*
 * Copies a product under a new id, queues the copy as a new product and offers to undo that. The
 * size is checked first, so a copy that is too large never reaches the queue. Each way out tells
 * the person how it ended, and failures are reported here instead of being thrown to the caller.
 */
import { drawRandomCharacters, generateShortId } from "../../core/rules/codes";
import { buildProductCopy } from "../../goods/model/productCopy";
import { isInventoryDocumentTooLarge, omitWaitingPhotos } from "../../goods/model/productEditorHelpers";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { ProductChange } from "../sync/productChange";
import type { InventoryTexts } from "./inventoryTexts";

export interface DuplicationShell {
  storeId: string;
  texts: InventoryTexts;
  queueInventoryProductSync: (change: ProductChange) => Promise<{ queued: boolean }>;
  /**
   * Deletes a product at once and for good, here and in the cloud. Returns false, after telling the person, if it is
   * still there.
   */
  deleteProduct: (product: InventoryProduct) => Promise<boolean>;
  showNotification: ShowNotification;
}

const UNDO_MS = 10_000;

/** Makes a copy without codes and units. For some seconds it can be undone. */
export async function duplicateProduct(product: InventoryProduct, shell: DuplicationShell): Promise<void> {
  const { storeId, texts, queueInventoryProductSync, deleteProduct, showNotification } = shell;
  const createdAt = new Date().toISOString();
  // One time serves both the copy and the queued change.
  const fields = buildProductCopy({ product, storeId, makeId: generateShortId, now: () => createdAt });
  // The id comes after the spread, so it replaces any id among the copied fields.
  const copy = { ...fields, id: drawRandomCharacters(20) };
  // Photos that wait for upload don't count for the size, but the copy that is queued still has
  // them.
  if (isInventoryDocumentTooLarge(omitWaitingPhotos(copy))) {
    showNotification(texts.duplicate.tooLarge, "error");
    return;
  }
  try {
    const { queued } = await queueInventoryProductSync({ mode: "create", product: copy, createdAt, lotIdPrefix: "" });
    // A refusal takes the same path as a rejected promise.
    if (!queued) throw new Error("inventory-product-not-queued");
  } catch (error) {
    console.error("A product could not be duplicated:", error);
    showNotification(texts.duplicate.failed, "error");
    return;
  }
  const undo = async () => {
    // After false, deleteProduct has already told the person.
    if (await deleteProduct(copy)) showNotification("Copia eliminada");
  };
  const action = { label: "DESHACER", onClick: undo, durationMs: UNDO_MS };
  showNotification(`${texts.duplicate.done}: ${copy.name}`, "success", action);
}
