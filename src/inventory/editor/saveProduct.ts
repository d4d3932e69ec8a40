import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { drawRandomCharacters, generateShortId, slugifyStoreName } from "../../core/rules/codes";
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
 * Saves what was typed and returns the product. If it returns nothing, nothing was saved, and the person was told why.
 * With `undo`, a new product can be undone for some seconds.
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

/**
 * Notes the change in the device's history of stock. If the device has no room for that, the product is saved all the
 * same.
 */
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

/** Builds a new product with its first stock, as it goes into the queue. */
export function buildCreation(
  form: ProductForm,
  store: ProductStore & { storeId: string },
  // The id has the same length as those that the cloud gives.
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
 * Builds an edit as it goes into the queue. It has the changes from the form, and the product with these changes
 * applied to this device's current record. Throws if the edit sets stock or prices that have changed since it was
 * opened.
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
  const patch = { ...edited, ...keepAddress(opened, edited), ...photoFiles, ...marks };
  const current = store.inventory.find(({ id }) => id === opened.id) ?? opened;
  const rebased = rebaseInventoryProductPatch(current, opened, patch, origin);
  const product = { ...current, ...rebased, ...marks, id: opened.id, storeId: store.storeId };
  return { ...origin, mode: "edit", product, baseline: opened, patch };
}

/** Keeps the address that buyers and advertisements have, once the product gets another name. */
function keepAddress({ slug, name }: InventoryProduct, edited: ProductPatch): ProductPatch {
  const isRenamed = name.trim() !== "" && slugifyStoreName(name) !== slugifyStoreName(edited.name);
  return isRenamed && !slug ? { slug: slugifyStoreName(name) } : {};
}

function beginSave() {
  return { createdAt: new Date().toISOString(), lotIdPrefix: `editor-${generateShortId()}` };
}

/** Fields that the store decides, and the names of a product's category, supplier and group, which may have changed. */
const DERIVED_FIELDS = [
  "madeToOrder",
  "allowSaleWithoutStock",
  "categoryName",
  "supplierNameSnapshot",
  "componentGroupNameSnapshot",
];

/**
 * Keeps stored values that nobody has changed. Saving writes names, lists and codes in one form, while older records
 * have others. Converting them isn't an edit, and must not undo an edit from another device. Adding an empty field that
 * a record lacks isn't an edit either.
 */
function keepUntouched(edited: ProductPatch, untouched: ProductPatch, opened: InventoryProduct): ProductPatch {
  const isEmpty = (value: unknown) => !value || (Array.isArray(value) && value.length === 0);
  const fields = Object.entries(edited).map(([name, value]) => {
    const isTouched = DERIVED_FIELDS.includes(name) || !hasSameContent(value, Reflect.get(untouched, name));
    return [name, isTouched || !(name in opened) ? value : Reflect.get(opened, name)];
  });
  return Object.fromEntries(fields.filter(([name, value]) => name in opened || !isEmpty(value)));
}
