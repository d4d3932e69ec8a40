import { useMemo } from "react";
import { useStore } from "zustand";
import { createStore } from "zustand/vanilla";
import { isSameValue } from "../../../core/rules/fingerprint";
import { computeImportTotals, type ImportCosting } from "../costing";
import type { ImportReceipt, ImportRecord } from "../importRecord";
import { listImportActivity, listImportReceipts } from "../importStore";
import type { ImportsShell } from "../importsShell";
import { buildReceptionDraft, countAlso, leaveOutImported } from "../reception/receptionDraft";
import { createImportDraft } from "./importDraft";
import type { ImportPanel, ImportPanelState, ImportTask } from "./importPanel";
import { joinEdits } from "./joinEdits";

export function createImportPanel(getShell: () => ImportsShell): ImportPanel {
  const draft = createImportDraft(getShell().activeStoreId, 0);
  const store = createStore<ImportPanelState>(() => ({
    imports: undefined,
    isEditorOpen: false,
    step: "summary",
    draft,
    opened: null,
    itemEditing: null,
    keptItem: null,
    receipt: buildReceptionDraft(draft),
    typedReceipt: null,
    receipts: [],
    activity: [],
    busy: "",
    offer: null,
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

/**
 * Also to the editor, if another device has changed its import meanwhile: saved here, it would take that back. Goods that
 * have entered the inventory there don't come in again.
 */
export function showImports({ store, getShell }: ImportPanel, imports: readonly ImportRecord[]): void {
  store.setState(({ draft, opened, receipt, typedReceipt }) => {
    const newest = imports.find(({ id }) => id === draft.id);
    if (!opened || !newest || isSameSave(newest, opened)) return { imports };
    const known = draft.inventoryTransfer?.importedItemIds ?? [];
    const entered = newest.inventoryTransfer?.importedItemIds.filter((id) => !known.includes(id)) ?? [];
    const joined = draft === opened ? newest : joinEdits(draft, opened, newest);
    const counted = countAlso(receipt, buildReceptionDraft(joined, getShell().activeInventory));
    const joinedReceipt = leaveOutImported(counted, entered);
    return {
      imports,
      draft: joined,
      opened: newest,
      receipt: joinedReceipt,
      typedReceipt: receipt === typedReceipt ? joinedReceipt : null,
    };
  });
}

const isSameSave = (one: ImportRecord, other: ImportRecord) =>
  one.updatedAt === other.updatedAt && isSameValue(one.inventoryTransfer, other.inventoryTransfer);

/** An import that has just changed on the device is the first of the list. The editor goes on with it where it is open there. */
export function showChangedImport({ store }: ImportPanel, changed: ImportRecord): void {
  store.setState(({ imports = [], draft }) => ({
    imports: [changed, ...imports.filter(({ id }) => id !== changed.id)],
    ...(draft.id === changed.id && { draft: changed, opened: changed }),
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
