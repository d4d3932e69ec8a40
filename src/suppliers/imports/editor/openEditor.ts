import { normalizeImportItem } from "../importItem";
import type { ImportRecord } from "../importRecord";
import { noteEnteredGoods } from "../reception/enteredGoods";
import { forgetCount, isCountUnsaved, startCount } from "../reception/keptCount";
import { openReceipt } from "../reception/receptionActions";
import { isUnsaved, readEditorChanges, readEditorDraft } from "./editorDraft";
import { createImportDraft } from "./importDraft";
import type { ImportDraft, ImportPanel } from "./importPanel";
import { isLocked, readImportHistory } from "./panelState";

/** Opens a new import, or the unsaved one that this device still keeps. */
export function openNewImportEditor(panel: ImportPanel): void {
  if (isLocked(panel)) return;
  const { store, getShell } = panel;
  const { activeStoreId } = getShell();
  const { imports = [] } = store.getState();
  const empty = createImportDraft(activeStoreId, imports.length);
  const found = readEditorDraft(activeStoreId);
  // Another window may have saved the kept import meanwhile.
  const kept = imports.some(({ id }) => id === found?.draft.id) ? undefined : found;
  const draft: ImportDraft = {
    ...empty,
    ...kept?.draft,
    exchangeRate: { ...empty.exchangeRate, ...kept?.draft.exchangeRate },
    costs: { ...empty.costs, ...kept?.draft.costs },
    items: (kept?.draft.items ?? []).map(normalizeImportItem),
  };
  const { receipt, keptAt } = startCount(draft, []);
  store.setState({
    isEditorOpen: true,
    step: kept?.activeStep ?? "summary",
    draft,
    opened: null,
    itemEditing: null,
    keptItem: kept?.itemDraft ?? null,
    receipt,
    typedReceipt: keptAt ? receipt : null,
    receipts: [],
    activity: [],
  });
}

/** Opens a saved import, with the changes that were left unsaved when the page closed. */
export async function openImportEditor(panel: ImportPanel, saved: ImportRecord): Promise<void> {
  if (isLocked(panel)) return;
  const { store, getShell } = panel;
  const { activeInventory } = getShell();
  const importRecord = noteEnteredGoods(saved, activeInventory);
  const kept = readEditorChanges(importRecord);
  const draft = kept ? { ...kept.draft, inventoryTransfer: importRecord.inventoryTransfer } : importRecord;
  const { receipt, keptAt = "" } = startCount(draft, activeInventory);
  store.setState({
    isEditorOpen: true,
    step: kept?.activeStep ?? (keptAt ? "status" : "summary"),
    draft,
    opened: importRecord,
    itemEditing: null,
    keptItem: kept?.itemDraft ?? null,
    receipt,
    typedReceipt: keptAt ? receipt : null,
    receipts: [],
    activity: [],
  });
  if (kept) getShell().showNotification("Aquí están los cambios que no habías guardado.");
  else if (keptAt) getShell().showNotification("Aquí está el conteo que no habías registrado.");
  const [newest] = await readImportHistory(panel);
  // The last receipt isn't opened when another import was opened meanwhile, or when there is a newer count that isn't
  // registered.
  if (!newest || newest.updatedAt < keptAt || store.getState().receipt !== receipt) return;
  forgetCount(draft);
  openReceipt(panel, newest);
}

/**
 * Closes the editor. A new import stays on the device for the next "Nueva importación". Unsaved changes of a saved
 * import would be lost, so the person is asked first.
 */
export function closeImportEditor({ store, getShell }: ImportPanel): void {
  const state = store.getState();
  const leave = () => store.setState({ isEditorOpen: false });
  const { opened } = state;
  if (opened && (isUnsaved(state) || isCountUnsaved(state))) {
    getShell().setConfirmDialog({
      title: "Descartar cambios",
      msg: `Lo que cambiaste en ${opened.name} no se ha guardado.`,
      confirmText: "Descartar",
      action: () => {
        store.setState({ draft: opened, itemEditing: null });
        leave();
        forgetCount(opened);
      },
    });
  } else leave();
}
