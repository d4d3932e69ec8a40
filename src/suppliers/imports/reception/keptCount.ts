import { hasSameContent } from "../../../core/rules/fingerprint";
import { readStoredJson, removeStored, writeStored } from "../../../core/runtime/deviceStorage";
import { onPageHide } from "../../../core/runtime/pageHide";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import type { ImportDraft, ImportPanel, ImportPanelState } from "../editor/importPanel";
import type { ImportReceiptInput } from "../receiptStore";
import { isApplied } from "./entryPlan";
import { buildReceptionDraft, countAlso, leaveOutImported } from "./receptionDraft";

/** What somebody has counted of an import's goods, and not registered yet. */
interface KeptCount {
  receipt: ImportReceiptInput;
  keptAt: string;
}

type CountedImport = Pick<ImportDraft, "id" | "storeId">;

const getKey = ({ storeId, id }: CountedImport) => `quorvi-import-count:${storeId}:${id}`;

export const forgetCount = (importRecord: CountedImport) => removeStored(getKey(importRecord));

/** Somebody has counted goods, and the device has no receipt of that yet. */
export const isCountUnsaved = ({ receipt, typedReceipt }: ImportPanelState) =>
  receipt === typedReceipt && !isApplied(receipt);

interface StartedCount {
  receipt: ImportReceiptInput;
  /** When it was typed, where the page was closed in the middle of it. */
  keptAt?: string;
}

/** Goes on where somebody left off. What has entered the inventory since, from whatever device, doesn't enter it again. */
export function startCount(draft: ImportDraft, activeInventory: readonly InventoryProduct[]): StartedCount {
  const fresh = buildReceptionDraft(draft, activeInventory);
  const kept = readStoredJson(getKey(draft)) as KeptCount | undefined;
  if (!kept) return { receipt: fresh };
  const { importedItemIds = [], updatedAt = "" } = draft.inventoryTransfer ?? {};
  const counted = countAlso(kept.receipt, fresh);
  const receipt = updatedAt > kept.keptAt ? leaveOutImported(counted, importedItemIds) : counted;
  const isOver = hasSameContent([receipt.items, receipt.notes], [fresh.items, fresh.notes]);
  return isOver ? { receipt: fresh } : { receipt, keptAt: kept.keptAt };
}

const KEPT_AFTER_MS = 1_000;

/** Writes the count in the pauses of counting, and when the page or the editor goes away. Gives how to stop. */
export function keepCount({ store }: ImportPanel): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const keepNow = () => {
    if (timer === undefined) return;
    clearTimeout(timer);
    timer = undefined;
    const state = store.getState();
    const kept: KeptCount = { receipt: state.receipt, keptAt: new Date().toISOString() };
    if (isCountUnsaved(state)) writeStored(getKey(state.draft), JSON.stringify(kept));
  };
  const stopListening = store.subscribe((state, before) => {
    if (!state.isEditorOpen) keepNow();
    else if (state.typedReceipt !== before.typedReceipt && isCountUnsaved(state)) {
      clearTimeout(timer);
      timer = setTimeout(keepNow, KEPT_AFTER_MS);
    }
  });
  const stopWatching = onPageHide(keepNow);
  return () => {
    stopListening();
    stopWatching();
    keepNow();
  };
}
