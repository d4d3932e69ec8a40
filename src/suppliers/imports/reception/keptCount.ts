import { hasSameContent } from "../../../core/rules/fingerprint";
import { readStoredJson, removeStored, writeStored } from "../../../core/runtime/deviceStorage";
import { onPageHide } from "../../../core/runtime/pageHide";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import type { ImportDraft, ImportPanel, ImportPanelState } from "../editor/importPanel";
import type { ImportReceiptLine, Typed } from "../importRecord";
import type { ImportReceiptInput } from "../receiptStore";
import { isApplied } from "./entryPlan";
import { buildReceptionDraft } from "./receptionDraft";

/** A count of an import's goods that isn't registered yet. */
interface KeptCount {
  receipt: ImportReceiptInput;
  /**
   * The lines as they were before somebody counted. A line that differs from them today has changed since, and its
   * count no longer applies.
   */
  uncounted?: ImportReceiptInput["items"];
  keptAt: string;
}

type CountedImport = Pick<ImportDraft, "id" | "storeId">;

const getKey = ({ storeId, id }: CountedImport) => `quorvi-import-count:${storeId}:${id}`;

export const forgetCount = (importRecord: CountedImport) => removeStored(getKey(importRecord));

/** Returns true when somebody has counted goods and the count isn't saved as a receipt yet. */
export const isCountUnsaved = ({ receipt, typedReceipt }: ImportPanelState) =>
  receipt === typedReceipt && !isApplied(receipt);

interface StartedCount {
  receipt: ImportReceiptInput;
  /** The time of the count, when it was left unsaved as the page closed. */
  keptAt?: string;
}

/**
 * Starts the count of an import, or restores the unsaved one. Lines whose goods have entered the inventory since, from
 * any device, aren't restored.
 */
export function startCount(draft: ImportDraft, activeInventory: readonly InventoryProduct[]): StartedCount {
  const fresh = buildReceptionDraft(draft, activeInventory);
  const kept = readStoredJson(getKey(draft)) as KeptCount | undefined;
  if (!kept) return { receipt: fresh };
  const { receipt: counted, uncounted = [], keptAt } = kept;
  const find = (lines: ImportReceiptInput["items"], { itemId }: Typed<ImportReceiptLine>) =>
    lines?.find((line) => line.itemId === itemId);
  const items = fresh.items?.map((line) => {
    const isAsBefore = hasSameContent({ ...find(uncounted, line), name: line.name }, line);
    return (isAsBefore && find(counted.items, line)) || line;
  });
  const isOver = hasSameContent([items, counted.notes], [fresh.items, fresh.notes]);
  return isOver ? { receipt: fresh } : { receipt: { ...counted, items }, keptAt };
}

const KEPT_AFTER_MS = 1_000;

/**
 * Stores the count when the person pauses, and when the page or the editor closes. Returns a function that stops this.
 */
export function keepCount({ store, getShell }: ImportPanel): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let uncounted: ImportReceiptInput["items"];
  const keepNow = () => {
    if (timer === undefined) return;
    clearTimeout(timer);
    timer = undefined;
    const state = store.getState();
    const kept: KeptCount = { receipt: state.receipt, uncounted, keptAt: new Date().toISOString() };
    if (isCountUnsaved(state)) writeStored(getKey(state.draft), JSON.stringify(kept));
  };
  const stopListening = store.subscribe((state, before) => {
    if (!state.isEditorOpen) return keepNow();
    if (state.typedReceipt === before.typedReceipt || !isCountUnsaved(state)) return;
    if (!before.isEditorOpen || !isCountUnsaved(before)) {
      uncounted = buildReceptionDraft(state.draft, getShell().activeInventory).items;
    }
    clearTimeout(timer);
    timer = setTimeout(keepNow, KEPT_AFTER_MS);
  });
  const stopWatching = onPageHide(keepNow);
  return () => {
    stopListening();
    stopWatching();
    keepNow();
  };
}
