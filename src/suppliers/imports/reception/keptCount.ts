import { hasSameContent } from "../../../core/rules/fingerprint";
import { readStoredJson, removeStored, writeStored } from "../../../core/runtime/deviceStorage";
import { onPageHide } from "../../../core/runtime/pageHide";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import type { ImportDraft, ImportPanel, ImportPanelState } from "../editor/importPanel";
import type { ImportReceiptLine, Typed } from "../importRecord";
import type { ImportReceiptInput } from "../receiptStore";
import { isApplied } from "./entryPlan";
import { buildReceptionDraft } from "./receptionDraft";

/** What somebody has counted of an import's goods, and not registered yet. */
interface KeptCount {
  receipt: ImportReceiptInput;
  /** The lines as they were when somebody began: what has come in or changed since isn't as it was counted. */
  uncounted?: ImportReceiptInput["items"];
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

/** Writes the count in the pauses of counting, and when the page or the editor goes away. Gives how to stop. */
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
