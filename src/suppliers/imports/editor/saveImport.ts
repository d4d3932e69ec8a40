/*
 * Saves the import in the editor together with the history entries that describe what changed. The
 * draft is normalized, compared with the version in the list and stored, and the stored version is
 * then shown in the list and the editor. A count that isn't registered follows, and only then does
 * the editor close. Last comes the offer to enter the goods into the inventory, when this save is
 * the one that made them arrive.
 */
import { hasSameContent } from "../../../core/rules/fingerprint";
import { type ImportRecord, importStatusLabels } from "../importRecord";
import type { ImportActivity } from "../importStore";
import { normalizeImportRecord } from "../normalizeImport";
import { INVENTORY_ENTRY_STATUSES } from "../reception/enteredGoods";
import { isCountUnsaved } from "../reception/keptCount";
import { offerImportInventoryEntry } from "../reception/offerActions";
import { saveReceipt } from "../reception/receptionActions";
import type { ImportPanel } from "./importPanel";
import { runImportTask, showChangedImport } from "./panelState";

const WAITS_FOR_CLOUD = "La importación quedó guardada en este dispositivo y se sincronizará al recuperar conexión.";

export function saveImportFromEditor(panel: ImportPanel): Promise<void> {
  // Runs as a task, so a second press while a save or another task is running does nothing.
  return runImportTask(panel, "save", async () => {
    const { store, getShell } = panel;
    const { activeStoreId, saveImport, canReachCloud, showNotification } = getShell();
    const { draft, opened, imports } = store.getState();
    if (!draft.name.trim()) return showNotification("Asigna un nombre a la importación.", "error");

    const edited = normalizeImportRecord({ ...draft, storeId: activeStoreId });
    // Has to be looked up before the save, because showChangedImport replaces this version in the
    // list. Both the history entries and the check for arrival compare against it.
    const previous = imports?.find(({ id }) => id === edited.id);
    try {
      // `opened` is the version the edits started from. The list and the editor take the record
      // that saveImport returns, not `edited`.
      showChangedImport(panel, await saveImport(edited, opened, ...describeImportChanges(edited, previous)));
    } catch (error) {
      console.error("The import could not be saved:", error);
      return showNotification("No se pudo guardar la importación en este dispositivo. Intenta nuevamente.", "error");
    }
    // A count that isn't registered is saved first, because it would be lost when the editor closes.
    if (isCountUnsaved(store.getState()) && !(await saveReceipt(panel))) return;
    // Reached only when nothing is left to register. If saveReceipt doesn't succeed, the editor
    // stays open with the count, though the import itself is already saved.
    store.setState({ isEditorOpen: false, itemEditing: null, keptItem: null });
    if (canReachCloud()) showNotification("Importación guardada.");
    else showNotification(WAITS_FOR_CLOUD, "warning");
    // True only on the change to an arrived status, so saving an arrived import again doesn't
    // repeat the offer. A new import that starts with such a status counts too, since it has no
    // previous version.
    const arrives = hasArrived(edited) && !(previous && hasArrived(previous));
    if (arrives && getShell().canEditInventory) await offerImportInventoryEntry(panel);
  });
}

const hasArrived = ({ status }: ImportRecord) => INVENTORY_ENTRY_STATUSES.includes(status);

/** Lists the entries that saving the import adds to its history. */
export function describeImportChanges(edited: ImportRecord, previous?: ImportRecord): ImportActivity[] {
  const { status, items, costs, exchangeRate, totals } = edited;
  const metadata = { status, productsCount: items.length, totalInvestmentCop: totals.totalInvestmentCop };
  if (!previous) return [{ type: "import_created", label: "Importación creada", metadata }];

  const activities: ImportActivity[] = [{ type: "import_updated", label: "Importación actualizada", metadata }];
  if (status !== previous.status) {
    activities.push({
      type: "status_changed",
      label: `Estado cambiado a ${importStatusLabels[status]}`,
      metadata: { from: previous.status, to: status },
    });
  }
  if (items.length !== previous.items.length) {
    activities.push({
      type: "products_updated",
      label: "Productos actualizados",
      metadata: { previousCount: previous.items.length, nextCount: items.length },
    });
  }
  // Compared by content, because normalizing can build a new object even when no cost was changed.
  if (!hasSameContent(costs, previous.costs)) {
    const { totalGlobalCostsCop } = totals;
    activities.push({
      type: "costs_updated",
      label: "Costos actualizados",
      metadata: { allocationMethod: costs.allocationMethod, totalGlobalCostsCop },
    });
  }
  // Compares the resulting rate, so a change to the rate's other fields that leaves it the same
  // adds no entry.
  const { effectiveRate } = exchangeRate;
  if (effectiveRate !== previous.exchangeRate.effectiveRate) {
    activities.push({
      type: "exchange_rate_updated",
      label: "Tasa efectiva actualizada",
      metadata: { effectiveRate },
    });
  }
  return activities;
}
