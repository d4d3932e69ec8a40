import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { drawRandomCharacters, generateShortId } from "../../core/rules/codes";
import { hasSameContent } from "../../core/rules/fingerprint";
import type { InventoryProduct, ProductPatch } from "../../goods/model/productRecord";
import { buildInitialStockLots } from "../../goods/stock/newStockLots";
import { recordStockAudit } from "../../goods/stock/stockAudit";
import { isStockEditConflict } from "../../goods/stock/stockEditConflict";
import { createStockRevision } from "../../goods/stock/stockRevision";
import { getCountingName } from "../counts/countSession";
import { completeInternalQrCodes } from "../internalQr/internalQrCodes";
import type { ProductCreation, ProductEdit } from "../sync/productChange";
import { hasEditedPhotos } from "../sync/productMedia";
import { rebaseInventoryProductPatch } from "../sync/productRebase";
import { buildProductFields, type ProductStore } from "./buildProduct";
import type { EditorState } from "./editorState";
import { GOODS_ARRIVED } from "./importReview/importDraft";
import { buildProductForm } from "./openEditor";
import { adoptPhotoFiles } from "./photos/importPhotos";
import type { ProductEditorInputs } from "./productEditor";
import type { ProductForm } from "./productForm";

const UNDO_MS = 10_000;

/**
 * Keeps what was typed, and answers the product. Without an answer the person knows why, and nothing is written. With `undo`
 * the new product can be taken back for some seconds.
 */
export async function saveProduct(
  { form: typed, opened }: Pick<EditorState, "form" | "opened">,
  inputs: ProductEditorInputs,
  undo?: (product: InventoryProduct) => unknown,
): Promise<InventoryProduct | undefined> {
  const { queueInventoryProductSync, queueImportedProduct, restaurantMode, showNotification } = inputs;
  try {
    const form = completeInternalQrCodes(typed, { ...inputs, productId: opened?.id });
    const change = opened ? buildEdit(form, opened, inputs) : buildCreation(form, inputs);
    const context = opened ? undefined : form.__importReceiptContext;
    const { queued } = await (context ? queueImportedProduct(change, context) : queueInventoryProductSync(change));
    if (!queued) throw new Error("inventory-product-not-queued");
    noteInHistory(opened && (inputs.inventory.find(({ id }) => id === opened.id) ?? opened), change.product, inputs);
    const done = `${restaurantMode ? "Elemento" : "Producto"} ${opened ? "actualizado" : "guardado"}`;
    const notice = `${done}. Se sincronizará en segundo plano.`;
    if (!undo) showNotification(notice);
    else {
      const action = { label: "DESHACER", onClick: () => undo(change.product), durationMs: UNDO_MS };
      showNotification(notice, "success", action);
    }
    return change.product;
  } catch (error) {
    console.error("Product save failed:", error);
    showNotification(describeFailure(error, typed), "error");
    return undefined;
  }
}

function describeFailure(error: unknown, { name }: ProductForm): string {
  if (isStockEditConflict(error)) return error.message;
  return error instanceof Error && error.message === GOODS_ARRIVED
    ? `«${name}» ya entró al inventario desde otro dispositivo. Cierra este formulario sin guardarlo.`
    : "No se pudo dejar el producto en la cola de sincronización.";
}

/** The product is saved, whether or not the device has room for this. */
function noteInHistory(
  before: InventoryProduct | null,
  after: InventoryProduct,
  { storeId, selectedProfile }: ProductEditorInputs,
): void {
  try {
    const actor = getCountingName(selectedProfile);
    recordStockAudit(getAccountDataOwner(), storeId, { before: before ?? undefined, after, actor });
  } catch (error) {
    console.warn("The history of stock has no room on this device:", error);
  }
}

/** A new product with its first stock, as it goes into the queue. */
export function buildCreation(
  form: ProductForm,
  store: ProductStore & { storeId: string },
  // As long as the ids that the cloud gives.
  id = drawRandomCharacters(20),
): ProductCreation {
  const origin = beginSave();
  const { createdAt } = origin;
  const fields = buildProductFields(form, { store, opened: null, savedAt: createdAt });
  const product: InventoryProduct = {
    id,
    storeId: store.storeId,
    ...fields,
    stockAuditRevision: createStockRevision(),
    createdAt,
    updatedAt: createdAt,
  };
  const parts = { ...buildInitialStockLots(product, createdAt), ...adoptPhotoFiles(product, store.inventory) };
  return { ...origin, mode: "create", product: { ...product, ...parts } };
}

/**
 * An edit as it goes into the queue: what the form says, and the product as this device holds it by now with the edit worked
 * in. Throws when stock or prices that the edit sets have changed since it was opened.
 */
export function buildEdit(
  form: ProductForm,
  opened: InventoryProduct,
  store: ProductStore & { storeId: string },
): ProductEdit {
  const origin = beginSave();
  const { createdAt: updatedAt } = origin;
  const marks = { stockAuditRevision: createStockRevision(), updatedAt };
  const build = { store, opened, savedAt: updatedAt };
  const untouched = buildProductFields(buildProductForm(opened, store), build);
  const edited = keepUntouched(buildProductFields(form, build), untouched, opened);
  const hasOtherPhotos = hasEditedPhotos(opened, edited);
  const photoFiles = hasOtherPhotos ? adoptPhotoFiles({ ...opened, ...edited, ...marks }, store.inventory) : {};
  const patch = { ...edited, ...photoFiles, ...marks };
  const current = store.inventory.find(({ id }) => id === opened.id) ?? opened;
  const rebased = rebaseInventoryProductPatch(current, opened, patch, origin);
  const product = { ...current, ...rebased, ...marks, id: opened.id, storeId: store.storeId };
  return { ...origin, mode: "edit", product, baseline: opened, patch };
}

function beginSave() {
  return { createdAt: new Date().toISOString(), lotIdPrefix: `editor-${generateShortId()}` };
}

/** What the store decides, and the names of what a product belongs to, which may have others by now. */
const DERIVED_FIELDS = [
  "madeToOrder",
  "allowSaleWithoutStock",
  "categoryName",
  "supplierNameSnapshot",
  "componentGroupNameSnapshot",
];

/**
 * A save writes names, lists and codes in one way, and older records have others. To tidy up what nobody touched is no edit,
 * and must not undo one that another device makes; nor is it one to fill in with nothing what a record lacks.
 */
function keepUntouched(edited: ProductPatch, untouched: ProductPatch, opened: InventoryProduct): ProductPatch {
  const isEmpty = (value: unknown) => !value || (Array.isArray(value) && value.length === 0);
  const fields = Object.entries(edited).map(([name, value]) => {
    const isTouched = DERIVED_FIELDS.includes(name) || !hasSameContent(value, Reflect.get(untouched, name));
    return [name, isTouched || !(name in opened) ? value : Reflect.get(opened, name)];
  });
  return Object.fromEntries(fields.filter(([name, value]) => name in opened || !isEmpty(value)));
}
