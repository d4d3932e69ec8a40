/*
 * Takes a receipt of imported goods from the typed count to the stock and back again. The panel's
 * store holds the draft import and the current receipt. Each of the three main actions first
 * checks that state, then either shows why it can't go on or opens a confirmation whose action
 * runs the work through runImportTask. Registering gives the receipt the id that entering
 * requires, and only an applied receipt can be reversed. After a successful write the panel takes
 * over the result and reads the history again.
 */
import { toFields } from "../../../core/rules/cloudValues";
import { asArray, firstText } from "../../../core/rules/text";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { formatStock } from "../../../inventory/counts/countTexts";
import { writeLocalDb } from "../../../local-first/localTransaction";
import type { ImportPanel, ImportPanelState } from "../editor/importPanel";
import { readImportHistory, runImportTask, showChangedImport, showImports } from "../editor/panelState";
import {
  type ImportReceipt,
  type ImportReceiptLine,
  type ImportStatus,
  importStatusLabels,
  type Typed,
} from "../importRecord";
import { importStoreNames } from "../importStore";
import { normalizeImportRecord } from "../normalizeImport";
import { type ImportReceiptInput, saveImportReceipt } from "../receiptStore";
import { type ImportEntryPlan, isApplied, planImportInventoryEntry } from "./entryPlan";
import { forgetCount } from "./keptCount";
import { describePlanFault, IMPORT_PAYMENT_ADVICE } from "./planTexts";
import { CREATION_REFUSED, changeReceiptLine, normalizeReceiptLine, startReceipt } from "./receiptLine";
import type { MovedReceipt } from "./receiptStock";
import { buildReceptionDraft, resumeReceipt } from "./receptionDraft";

/** Plans what entering the current receipt would do right now. */
export function planReceipt(
  { draft, receipt }: Pick<ImportPanelState, "draft" | "receipt">,
  activeInventory: readonly InventoryProduct[],
): ImportEntryPlan {
  // Works on a started copy and leaves the panel's receipt as it is. An unregistered receipt has
  // no id yet, so the plan uses "preview" and can be shown before anything is saved.
  const started = startReceipt(receipt);
  return planImportInventoryEntry(draft, { ...started, id: firstText(started.id, "preview") }, activeInventory);
}

/**
 * Changes the line of one item and keeps the others as they are. Receipts without lines stay
 * without them.
 */
export function editReceiptLine(panel: ImportPanel, itemId: string, change: Typed<ImportReceiptLine>): void {
  const { items } = panel.store.getState().receipt;
  editReceipt(panel, {
    items: items?.map((line) => (line.itemId === itemId ? changeReceiptLine(line, change) : line)),
  });
}

/**
 * Puts the same object under receipt and typedReceipt. Opening a receipt or starting the next one
 * sets receipt alone, so that isn't recorded as typing.
 */
export function editReceipt({ store }: ImportPanel, change: Pick<ImportReceiptInput, "items" | "notes">): void {
  const receipt = { ...store.getState().receipt, ...change };
  store.setState({ receipt, typedReceipt: receipt });
}

/**
 * Goods can have come in since this receipt was saved, so its lines are matched with the import's
 * transfer. A line registered with 10 lamps reopens with 0 if the transfer already lists them.
 */
export function openReceipt({ store }: ImportPanel, receipt: ImportReceipt): void {
  store.setState(({ draft }) => ({ receipt: resumeReceipt(receipt, draft.inventoryTransfer ?? null) }));
}

/** Starts a new receipt for goods that arrive later than others of the same import. */
export function startNextReceipt({ store, getShell }: ImportPanel): void {
  // The receipts are handed over with the draft because earlier arrivals reduce what is expected:
  // 5 fans ordered and 3 received leave 2.
  store.setState(({ draft, receipts }) => ({
    receipt: buildReceptionDraft({ ...draft, receipts }, getShell().activeInventory),
  }));
}

/** Saves what was received. The stock doesn't change yet. */
export function registerImportReceipt(panel: ImportPanel): void {
  const { setConfirmDialog, showNotification } = panel.getShell();
  // Covers both a receipt without a list and one with an empty list.
  if (!panel.store.getState().receipt.items?.length) {
    showNotification("Agrega productos antes de registrar recepción.", "error");
    return;
  }
  setConfirmDialog({
    title: "Registrar recepción",
    msg: "Se guardará la recepción sin mover stock ni finanzas. El ingreso real a inventario queda para la confirmación final.",
    confirmText: "Guardar recepción",
    danger: false,
    // saveReceipt reads the state when the person confirms, not when the dialog opens. Returning
    // the promise lets the caller wait for the work.
    action: () => runImportTask(panel, "receipt", () => saveReceipt(panel)),
  });
}

/** Returns false when the device can't save the receipt, after telling the person. */
export async function saveReceipt(panel: ImportPanel): Promise<boolean> {
  const { store, getShell } = panel;
  const { draft, receipt } = store.getState();
  // Typed lines can hold numbers as text, so they are normalized against their import item. The
  // item is undefined if the import no longer contains it.
  const items = receipt.items?.map((line) => normalizeReceiptLine(line, findItem(draft, line)));
  try {
    const saved = await writeLocalDb(importStoreNames, (transaction) =>
      saveImportReceipt(transaction, draft, { ...receipt, items }),
    );
    // Takes over the stored receipt with its id, without which findEntryFault refuses the entry.
    // The kept count is dropped only now: if the write fails, both lines are skipped and the count
    // is still there.
    store.setState({ receipt: saved });
    forgetCount(draft);
  } catch (error) {
    console.error("The receipt could not be saved:", error);
    getShell().showNotification("No se pudo guardar la recepción en este dispositivo. Intenta nuevamente.", "error");
    return false;
  }
  // Stands outside the try so that trouble while reading the history isn't reported as a receipt
  // that couldn't be saved.
  await readImportHistory(panel);
  getShell().showNotification("Recepción registrada. Inventario queda pendiente de confirmación final.");
  return true;
}

const findItem = ({ items }: ImportPanelState["draft"], line: Typed<ImportReceiptLine>) =>
  items.find(({ id }) => id === line.itemId);

export function enterImportReceiptIntoInventory(panel: ImportPanel): void {
  const { setConfirmDialog, showNotification, activeInventory, canEditInventory } = panel.getShell();
  const state = panel.store.getState();
  // This plan serves the checks and the numbers in the dialog. It isn't passed on to the entry,
  // which hands its own plan to describeImport.
  const plan = planReceipt(state, activeInventory);
  const isRefused = plan.totals.productsToCreate > 0 && !canEditInventory;
  // The permission comes last, so a person first hears of problems with the receipt itself. It
  // matters only if the plan creates products; adding units to existing ones passes.
  const fault = findEntryFault(state.receipt, plan) ?? (isRefused && CREATION_REFUSED);
  if (fault) {
    showNotification(fault, "error");
    return;
  }
  const { stockToEnter } = plan.totals;
  setConfirmDialog({
    title: "Confirmar ingreso a inventario",
    msg: `Quorvi ingresará ${formatStock(stockToEnter)} unidades en ${plan.inventoryPatches.length} producto(s). Esta acción guarda un punto de control para reversa. ${IMPORT_PAYMENT_ADVICE}`,
    confirmText: "Ingresar inventario",
    danger: false,
    action: () => runImportTask(panel, "inventory", () => enterReceipt(panel)),
  });
}

/**
 * Returns the first obstacle, or undefined if the receipt can be entered. The receipt's own state
 * is checked before the plan, so an applied receipt is reported as such and not as one with
 * nothing to enter.
 */
function findEntryFault(receipt: ImportPanelState["receipt"], plan: ImportEntryPlan): string | undefined {
  if (!receipt.id) return "Primero registra la recepción. Ese es el primer paso de seguridad.";
  if (isApplied(receipt)) return "Esta recepción ya fue ingresada a inventario. No se duplica stock.";
  // A receipt that was never handed over for completion has no configuration; it then gives an
  // empty list and passes.
  if (asArray(toFields(receipt.inventoryConfiguration).pendingItemIds).length) {
    return "Los productos de esta recepción se están completando en el inventario. Guárdalos u omítelos allí primero.";
  }
  if (plan.status === "blocked") {
    return `No se puede ingresar: ${describePlanFault(plan) || "revisa productos vinculados"}.`;
  }
  if (plan.status === "noop") {
    return "No hay stock listo para ingresar. Usa vincular producto o crear producto nuevo.";
  }
}

async function enterReceipt(panel: ImportPanel): Promise<void> {
  const { store, getShell } = panel;
  const { draft, opened, receipt } = store.getState();
  // The whole draft goes along with the entry, so other edits in the editor are part of the record
  // that is written.
  const importRecord = normalizeImportRecord(draft);
  try {
    const entered = await getShell().enterReceipt(importRecord, receipt, {
      transfer: { mode: "receipt" },
      // The new status depends on what the entry brings in, so the import and its activity are
      // described from the plan received here.
      describeImport(plan, receiptId) {
        const status = findReceivedStatus(plan);
        const metadata = { from: importRecord.status, to: status, receiptId };
        const label = `Estado cambiado a ${importStatusLabels[status]}`;
        const activity = { type: "status_changed", label, metadata };
        return { importRecord: { ...importRecord, status }, opened, activity };
      },
    });
    showChangedImport(panel, entered.importRecord);
    // The receipt now counts as applied, and a second press is stopped by findEntryFault.
    store.setState({ receipt: entered.receipt });
  } catch (error) {
    // Leaves before the history is read and before the success message.
    return showFailure(panel, "No se pudo ingresar a inventario", error, "revisa la recepción");
  }
  await readImportHistory(panel);
  getShell().showNotification("Inventario actualizado desde la importación.");
}

/** Units that came broken have come. Those of a line that enters nothing today can still be on their way. */
function findReceivedStatus({ entries }: ImportEntryPlan): ImportStatus {
  // One incomplete entry is enough. Receiving 3 of 5 fans makes the import partial; a later
  // receipt that gets the remaining 2 of 2 makes it received.
  const isPartial = entries.some(
    ({ missingQuantity, differenceQuantity }) => missingQuantity > 0 || differenceQuantity > 0,
  );
  return isPartial ? "partially_received" : "received";
}

export function reverseImportReceiptEntry(panel: ImportPanel): void {
  const { setConfirmDialog, showNotification } = panel.getShell();
  if (!isApplied(panel.store.getState().receipt)) {
    showNotification("Solo se puede reversar una recepción aplicada.", "error");
    return;
  }
  // Leaves out the danger flag that the other two dialogs set to false, so the dialog's own
  // default applies.
  setConfirmDialog({
    title: "Reversar ingreso",
    msg: "Quorvi retirará del inventario las unidades que ingresó esta recepción. Lo vendido o editado desde entonces no cambia.",
    confirmText: "Reversar",
    action: () => runImportTask(panel, "reverse", () => reverseReceipt(panel)),
  });
}

async function reverseReceipt(panel: ImportPanel): Promise<void> {
  const { store, getShell } = panel;
  const { draft, receipt } = store.getState();
  let moved: MovedReceipt;
  try {
    moved = await getShell().reverseReceipt(normalizeImportRecord(draft), firstText(receipt.id));
  } catch (error) {
    return showFailure(panel, "No se pudo reversar", error, "revisa inventario");
  }
  showMovedReceipt(panel, moved);
  await readImportHistory(panel);
  // No products means that there was nothing left to take back. It still counts as a completed
  // reversal, only with a different message.
  getShell().showNotification(
    moved.products.length > 0
      ? "Ingreso a inventario reversado."
      : "Las unidades de esta recepción ya no estaban en el inventario. No cambió ningún producto.",
  );
}

/**
 * Shows the moved goods. The import in the editor takes over only its inventory entries, so other unsaved changes there
 * are kept.
 */
export function showMovedReceipt(panel: ImportPanel, { importRecord, receipt }: MovedReceipt): void {
  const { imports = [], draft } = panel.store.getState();
  // Puts the moved import first and removes its old copy, so the id appears once in the list.
  showImports(panel, [importRecord, ...imports.filter(({ id }) => id !== importRecord.id)]);
  // Set after showImports, which can adjust the current receipt itself. The id check keeps the
  // receipt of another import in the editor from being overwritten.
  if (draft.id === importRecord.id) panel.store.setState({ receipt });
}

/** Tells the person what failed and why. The reason may end with a full stop or without one. */
export function showFailure({ getShell }: ImportPanel, what: string, error: unknown, otherReason: string): void {
  console.error(`${what}:`, error);
  // Falls back to the other reason if something other than an Error was thrown or its message is
  // empty.
  const reason = (error instanceof Error && error.message) || otherReason;
  // Removes one final full stop before adding its own, so "No hay productos." doesn't end with
  // two.
  getShell().showNotification(`${what}: ${reason.replace(/\.$/, "")}.`, "error");
}
