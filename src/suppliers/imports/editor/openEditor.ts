import { normalizeImportItem } from "../importItem";
import type { ImportRecord } from "../importRecord";
import { openReceipt } from "../reception/receptionActions";
import { buildReceptionDraft } from "../reception/receptionDraft";
import { readEditorDraft } from "./editorDraft";
import { createImportDraft } from "./importDraft";
import type { ImportDraft, ImportPanel } from "./importPanel";
import { isLocked, readImportHistory } from "./panelState";

/** Goes on with the new import that this device keeps, if somebody has left one unsaved. */
export function openNewImportEditor(panel: ImportPanel): void {
  if (isLocked(panel)) return;
  const { store, getShell } = panel;
  const { activeStoreId } = getShell();
  const { imports = [] } = store.getState();
  const empty = createImportDraft(activeStoreId, imports.length);
  const found = readEditorDraft(activeStoreId);
  // Another window may have saved it meanwhile.
  const kept = imports.some(({ id }) => id === found?.draft.id) ? undefined : found;
  const draft: ImportDraft = {
    ...empty,
    ...kept?.draft,
    exchangeRate: { ...empty.exchangeRate, ...kept?.draft.exchangeRate },
    costs: { ...empty.costs, ...kept?.draft.costs },
    items: (kept?.draft.items ?? []).map(normalizeImportItem),
  };
  store.setState({
    ...{ isEditorOpen: true, step: kept?.activeStep ?? "summary", draft },
    ...{ itemEditing: null, keptItem: kept?.itemDraft ?? null },
    ...{ receipt: buildReceptionDraft(draft), receipts: [], activity: [] },
  });
}

export async function openImportEditor(panel: ImportPanel, importRecord: ImportRecord): Promise<void> {
  if (isLocked(panel)) return;
  const { store, getShell } = panel;
  const receipt = buildReceptionDraft(importRecord, getShell().activeInventory);
  store.setState({
    ...{ isEditorOpen: true, step: "summary", draft: importRecord },
    ...{ itemEditing: null, keptItem: null },
    ...{ receipt, receipts: [], activity: [] },
  });
  const [newest] = await readImportHistory(panel);
  // Unless another was opened meanwhile, or somebody has begun to count what came in.
  if (newest && store.getState().receipt === receipt) openReceipt(panel, newest);
}
