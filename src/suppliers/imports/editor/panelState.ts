import { useMemo } from "react";
import { useStore } from "zustand";
import { createStore } from "zustand/vanilla";
import { computeImportTotals, type ImportCosting } from "../costing";
import type { ImportReceipt, ImportRecord } from "../importRecord";
import { listImportActivity, listImportReceipts } from "../importStore";
import type { ImportsShell } from "../importsShell";
import { buildReceptionDraft, leaveOutImported } from "../reception/receptionDraft";
import { createImportDraft } from "./importDraft";
import type { ImportPanel, ImportPanelState, ImportTask } from "./importPanel";

export function createImportPanel(getShell: () => ImportsShell): ImportPanel {
  const draft = createImportDraft(getShell().activeStoreId, 0);
  const store = createStore<ImportPanelState>(() => ({
    imports: undefined,
    ...{ isEditorOpen: false, step: "summary", draft },
    ...{ itemEditing: null, keptItem: null },
    ...{ receipt: buildReceptionDraft(draft), receipts: [], activity: [] },
    ...{ busy: "", offer: null },
  }));
  return { store, getShell };
}

/** Where imports are switched off, it says how to switch them on. */
export function isLocked({ getShell }: ImportPanel): boolean {
  const { canUseImports, onLocked } = getShell();
  if (!canUseImports) onLocked();
  return !canUseImports;
}

/** Does one thing at a time: what is asked for meanwhile doesn't happen. */
export async function runImportTask(panel: ImportPanel, busy: ImportTask, task: () => Promise<unknown>): Promise<void> {
  if (isLocked(panel) || panel.store.getState().busy) return;
  panel.store.setState({ busy });
  try {
    await task();
  } finally {
    panel.store.setState({ busy: "" });
  }
}

/** Also to the editor, if another device has entered goods of its import meanwhile: here they don't come in again. */
export function showImports({ store }: ImportPanel, imports: readonly ImportRecord[]): void {
  store.setState(({ draft, receipt }) => {
    const transfer = imports.find(({ id }) => id === draft.id)?.inventoryTransfer;
    const known = draft.inventoryTransfer?.importedItemIds ?? [];
    const entered = transfer?.importedItemIds.filter((id) => !known.includes(id)) ?? [];
    if (!transfer || !entered.length) return { imports };
    return { imports, draft: { ...draft, inventoryTransfer: transfer }, receipt: leaveOutImported(receipt, entered) };
  });
}

/** An import that has just changed on the device is the first of the list. The editor goes on with it where it is open there. */
export function showChangedImport({ store }: ImportPanel, changed: ImportRecord): void {
  store.setState(({ imports = [], draft }) => ({
    imports: [changed, ...imports.filter(({ id }) => id !== changed.id)],
    draft: draft.id === changed.id ? changed : draft,
  }));
}

/** What came in of the import in the editor, and what happened to it: read again after whatever adds to that. */
export async function readImportHistory({ store }: ImportPanel): Promise<readonly ImportReceipt[]> {
  const { id, storeId } = store.getState().draft;
  const [receipts, activity] = await Promise.all([listImportReceipts(storeId, id), listImportActivity(storeId, id)]);
  // Another may have been opened meanwhile.
  if (store.getState().draft.id === id) store.setState({ receipts, activity });
  return receipts;
}

/** The figures of the import in the editor, worked out once for each change of what they follow from. */
export function useImportCosting({ store }: ImportPanel): ImportCosting {
  const exchangeRate = useStore(store, ({ draft }) => draft.exchangeRate);
  const costs = useStore(store, ({ draft }) => draft.costs);
  const items = useStore(store, ({ draft }) => draft.items);
  return useMemo(
    () => computeImportTotals({ importRecord: { exchangeRate, costs, items } }),
    [exchangeRate, costs, items],
  );
}
