import { isInventoryDocumentTooLarge, omitWaitingPhotos } from "../../goods/model/productEditorHelpers";
import type { InventoryProduct, ProductPatch } from "../../goods/model/productRecord";
import { dropOldSoldLots } from "../../goods/stock/soldLots";
import { isStockEditConflict } from "../../goods/stock/stockEditConflict";
import { createStockRevision } from "../../goods/stock/stockRevision";
import type { ProductChange, ProductEdit } from "../sync/productChange";

/** What a screen needs to change stock. */
export interface StockKeeper {
  storeId: string;
  canEdit: boolean;
  inventory: readonly InventoryProduct[];
  queueInventoryProductSync: (change: ProductChange) => Promise<{ queued: boolean; product?: InventoryProduct }>;
}

export interface StockChange {
  before: InventoryProduct;
  patch: ProductPatch;
  after: InventoryProduct;
}

/**
 * Builds the patch from the product's current state. May throw with a message for the person; then nothing is written.
 */
type StockPatchBuilder = (current: InventoryProduct) => ProductPatch;

export type SaveStockChange = (product: InventoryProduct, buildPatch: StockPatchBuilder) => Promise<StockChange>;

/** Nothing is wrong with the change: it can be tried again as it is. */
export class StockNotSavedYet extends Error {}

/**
 * Saves the changes of stock that a person makes on one screen, one at a time: units that come in, and lots that are
 * corrected or deleted. The cloud applies each change to the stock that other tills have left by then. Rejects with a
 * message for the person.
 */
export function createStockSaver(getKeeper: () => StockKeeper): SaveStockChange {
  let isSaving = false;
  return async (product, buildPatch) => {
    const keeper = getKeeper();
    if (!keeper.canEdit) throw new Error("Tu perfil no puede editar inventario.");
    if (isSaving) throw new StockNotSavedYet("Ya se está guardando un cambio de stock.");
    isSaving = true;
    try {
      const edit = prepareStockEdit(keeper, product.id, buildPatch);
      return { before: edit.baseline, patch: edit.patch, after: await queueEdit(keeper, edit) };
    } finally {
      isSaving = false;
    }
  };
}

function prepareStockEdit(
  { storeId, inventory }: StockKeeper,
  productId: string,
  buildPatch: StockPatchBuilder,
): ProductEdit {
  const current = inventory.find(({ id }) => id === productId);
  if (current?.storeId !== storeId) throw new Error("El producto ya no está disponible en esta tienda.");
  const stockAuditRevision = createStockRevision();
  const updatedAt = new Date().toISOString();
  const patch = { ...buildPatch(current), stockAuditRevision, updatedAt };
  // Old lots that are sold out don't count, since the cloud gets none of them.
  const stockLots = patch.stockLots && dropOldSoldLots(patch.stockLots);
  if (isInventoryDocumentTooLarge(omitWaitingPhotos({ ...patch, stockLots }))) {
    throw new Error("El ingreso supera el tamaño permitido del producto. Revisa sus datos antes de guardar.");
  }
  const origin = { createdAt: updatedAt, lotIdPrefix: `stock-${stockAuditRevision}` };
  return { ...origin, mode: "edit", product: { ...current, ...patch }, baseline: current, patch };
}

async function queueEdit({ queueInventoryProductSync }: StockKeeper, edit: ProductEdit): Promise<InventoryProduct> {
  const answer = await queueInventoryProductSync(edit).catch((error: unknown) => {
    if (isStockEditConflict(error)) throw error;
    console.error("A change of stock could not be kept:", error);
  });
  if (!answer?.queued || !answer.product) {
    throw new StockNotSavedYet("No se pudo guardar el cambio de stock. Intenta nuevamente.");
  }
  return answer.product;
}
