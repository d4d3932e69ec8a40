import { useMemo } from "react";
import { useStore } from "zustand";
import { createStore } from "zustand/vanilla";
import { isSameValue } from "../../../core/rules/fingerprint";
import { computeImportTotals, type ImportCosting } from "../costing";
import type { ImportReceipt, ImportRecord } from "../importRecord";
import { listImportActivity, listImportReceipts } from "../importStore";
import type { ImportsShell } from "../importsShell";
import { joinEdits } from "../joinEdits";
import { buildReceptionDraft, countAlso, leaveOutImported } from "../reception/receptionDraft";
import { createImportDraft } from "./importDraft";
import type { ImportDraft, ImportPanel, ImportPanelState, ImportTask } from "./importPanel";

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

/** Returns true when the store can't use imports, after telling the person how to switch them on. */
export function isLocked({ getShell }: ImportPanel): boolean {
  const { canUseImports, onLocked } = getShell();
  if (!canUseImports) onLocked();
  return !canUseImports;
}

/** Runs one task at a time. Tasks that are started while another one runs are ignored. */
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
 * Shows the newest imports. If another device has changed the import in the editor, the editor takes over those
 * changes, since saving it here would undo them. Goods that the other device has entered into the inventory are left
 * out of the count.
 */
export function showImports({ store, getShell }: ImportPanel, imports: readonly ImportRecord[]): void {
  store.setState(({ draft, opened, receipt, typedReceipt, receipts }) => {
    const newest = imports.find(({ id }) => id === draft.id);
    if (!opened || !newest || isSameSave(newest, opened)) return { imports };
    const known = draft.inventoryTransfer?.importedItemIds ?? [];
    const entered = newest.inventoryTransfer?.importedItemIds.filter((id) => !known.includes(id)) ?? [];
    const joined = draft === opened ? newest : joinEdits<ImportDraft>(draft, opened, newest);
    const counted = countAlso(receipt, buildReceptionDraft({ ...joined, receipts }, getShell().activeInventory));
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

/**
 * Puts an import that was just changed on this device first in the list. If it is open in the editor, the editor shows
 * the new version.
 */
export function showChangedImport({ store }: ImportPanel, changed: ImportRecord): void {
  store.setState(({ imports = [], draft }) => ({
    imports: [changed, ...imports.filter(({ id }) => id !== changed.id)],
    ...(draft.id === changed.id && { draft: changed, opened: changed }),
  }));
}

/** Reads the receipts and the history of the import in the editor. Called again after each action that adds to them. */
export async function readImportHistory({ store }: ImportPanel): Promise<readonly ImportReceipt[]> {
  const { id, storeId } = store.getState().draft;
  const [receipts, activity] = await Promise.all([listImportReceipts(storeId, id), listImportActivity(storeId, id)]);
  // Another import may have been opened meanwhile.
  if (store.getState().draft.id === id) store.setState({ receipts, activity });
  return receipts;
}

/**
 * Returns the figures of the import in the editor. They are computed again only when the rate, the costs or the items
 * change.
 */
export function useImportCosting({ store }: ImportPanel): ImportCosting {
  const exchangeRate = useStore(store, ({ draft }) => draft.exchangeRate);
  const costs = useStore(store, ({ draft }) => draft.costs);
  const items = useStore(store, ({ draft }) => draft.items);
  return useMemo(
    () => computeImportTotals({ importRecord: { exchangeRate, costs, items } }),
    [exchangeRate, costs, items],
  );
}
