/*
 * Puts an offer into the panel's state when goods of an import are still pending, and carries out
 * the choice made on it. The offer holds the import and its receipts as they were when it opened,
 * and both choices build their receipt from these. One choice enters the goods at once, while the
 * other stores a queued receipt and hands product drafts to the inventory's form. Both run through
 * `runWithOffer`, which turns an error into a message and keeps the offer open.
 */
import type { ImportOffer, ImportPanel } from "../editor/importPanel";
import { readImportHistory, runImportTask } from "../editor/panelState";
import { listImportReceipts } from "../importStore";
import { type ImportRecordInput, normalizeImportRecord } from "../normalizeImport";
import {
  buildFinalStateReceipt,
  buildImportProductDrafts,
  INVENTORY_ENTRY_STATUSES,
  listPendingItems,
  noteEnteredGoods,
} from "./enteredGoods";
import { CREATION_REFUSED } from "./receiptLine";
import { showFailure, showMovedReceipt } from "./receptionActions";
import { describeAwaitedUnits } from "./receptionDraft";

/** Offers to bring all goods that have arrived into the inventory at once. */
export async function offerImportInventoryEntry(
  { store, getShell }: ImportPanel,
  given: ImportRecordInput = store.getState().draft,
): Promise<void> {
  const { activeStoreId, activeInventory, canEditInventory, showNotification } = getShell();
  if (!canEditInventory) return showNotification(CREATION_REFUSED, "error");
  // The active store replaces the store of the given record, so the receipts and the inventory
  // compared below belong to the same store.
  const importRecord = noteEnteredGoods(normalizeImportRecord({ ...given, storeId: activeStoreId }), activeInventory);
  if (!INVENTORY_ENTRY_STATUSES.includes(importRecord.status)) {
    const advice = "Marca la importación como recibida, liquidada o cerrada antes de ingresar sus productos.";
    return showNotification(advice, "error");
  }
  if (!importRecord.items.length) {
    return showNotification("Agrega productos antes de ingresarlos al inventario.", "error");
  }
  const receipts = await listImportReceipts(activeStoreId, importRecord.id);
  // Nothing pending has two possible reasons. Units that are still awaited are described first,
  // and the text that everything has been entered appears when there are none to describe.
  if (!listPendingItems(importRecord, receipts).length) {
    return showNotification(
      describeAwaitedUnits({ ...importRecord, receipts }, activeInventory) ||
        "Todos los productos de esta importación ya fueron ingresados al inventario.",
    );
  }
  store.setState({ offer: { importRecord, receipts } });
}

export const closeOffer = ({ store }: ImportPanel) => store.setState({ offer: null });

/** Creates a product for each item, with what the import knows about it. */
export function createImportProductsNow(panel: ImportPanel): Promise<void> {
  return runWithOffer(panel, "No se pudieron crear los productos", "revisa la importación", async (offer) => {
    const { getShell } = panel;
    const { importRecord, receipts } = offer;
    const receipt = buildFinalStateReceipt(importRecord, receipts);
    // The error is caught in `runWithOffer`, so it reaches the person as the reason of the
    // failure, and nothing has been stored yet.
    if (!receipt.items.length) throw new Error("No hay productos pendientes por ingresar");
    // The receipt, the products and the import are stored together by `enterReceipt`. The panel is
    // updated after that, from what was stored.
    const created = await getShell().enterReceipt(importRecord, receipt, {
      transfer: {
        mode: "configure_later",
        activityType: "inventory_products_created",
        activityLabel: "Productos de importación creados en inventario",
      },
    });
    showMovedReceipt(panel, created);
    await readImportHistory(panel);
    const count = created.products.length;
    getShell().showNotification(`${count} producto(s) creados en inventario. Puedes configurarlos después.`);
  });
}

/** Opens each product in the inventory's own form, to be completed by hand. */
export function queueImportProductsForSetup(panel: ImportPanel): Promise<void> {
  return runWithOffer(panel, "No se pudo iniciar la configuración", "intenta de nuevo", async (offer) => {
    const { queueReceipt, onConfigureInventoryProducts } = panel.getShell();
    const { importRecord, receipts } = offer;
    const receipt = buildFinalStateReceipt(importRecord, receipts);
    // The drafts are built before the receipt is queued, so that an empty list stops the task
    // without leaving a queued receipt behind.
    const productDrafts = buildImportProductDrafts(importRecord, receipts, receipt.id);
    if (!productDrafts.length) throw new Error("No hay productos pendientes por configurar");
    // Queuing moves no stock. The form is opened with the import and receipt that this call
    // returns, not with the offer's older versions.
    const queued = await queueReceipt(importRecord, receipt);
    showMovedReceipt(panel, queued);
    await onConfigureInventoryProducts({ productDrafts, importRecord: queued.importRecord, receipt: queued.receipt });
  });
}

/** Runs the task and closes the offer when it succeeds. After a failure the offer stays open for another try. */
async function runWithOffer(
  panel: ImportPanel,
  failure: string,
  otherReason: string,
  work: (offer: ImportOffer) => Promise<void>,
): Promise<void> {
  const { offer } = panel.store.getState();
  if (!offer) return;
  await runImportTask(panel, "inventory_choice", async () => {
    try {
      // An error skips `closeOffer`. It is handled here, inside the task, so `runImportTask` sees
      // the work end normally.
      await work(offer);
      closeOffer(panel);
    } catch (error) {
      showFailure(panel, failure, error, otherReason);
    }
  });
}
