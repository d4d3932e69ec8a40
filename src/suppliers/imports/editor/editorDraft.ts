import { readStoredJson, removeStored, writeStored } from "../../../core/runtime/deviceStorage";
import { onPageHide } from "../../../core/runtime/pageHide";
import type { ImportDraft, ImportPanel, ImportPanelState, ImportStep } from "./importPanel";
import type { ItemDraft } from "./itemDraft";

/** A new import that isn't saved yet, as the device keeps it while somebody works on it. */
export interface ImportEditorDraft {
  draft: ImportDraft;
  itemDraft: ItemDraft | null;
  activeStep: ImportStep;
  updatedAt: string;
}

const getKey = (storeId: string) => `quorvi-import-editor-draft:${storeId || "default"}`;

export function readEditorDraft(storeId: string): ImportEditorDraft | undefined {
  const kept = readStoredJson(getKey(storeId)) as ImportEditorDraft | undefined;
  return kept?.draft?.storeId === storeId ? kept : undefined;
}

/** Browsers keep five million letters for the whole application, and its other parts need some too. */
const MOST_PHOTO_LETTERS = 2_000_000;

/** With its photos as long as there is room for them. */
function writeEditorDraft({ draft, itemEditing, keptItem, step }: ImportPanelState): void {
  const itemDraft = itemEditing?.draft ?? keptItem;
  const kept: ImportEditorDraft = { draft, itemDraft, activeStep: step, updatedAt: new Date().toISOString() };
  const photoLetters = draft.items.reduce((sum, { imageAsset }) => sum + imageAsset.length, 0);
  const key = getKey(draft.storeId);
  if (photoLetters < MOST_PHOTO_LETTERS && writeStored(key, JSON.stringify(kept))) return;
  writeStored(
    key,
    JSON.stringify(kept, (field, value: unknown) => (field === "imageAsset" ? "" : value)),
  );
}

const isUnsaved = ({ isEditorOpen, imports, draft }: ImportPanelState) =>
  isEditorOpen && !imports?.some(({ id }) => id === draft.id);

const KEPT_AFTER_MS = 1_000;

/** Writes it in the pauses of typing, and when the page goes away. Once the import is saved it is gone. Gives how to stop. */
export function keepEditorDraft({ store }: ImportPanel): () => void {
  let waiting: { state: ImportPanelState; timer: ReturnType<typeof setTimeout> } | undefined;
  const keepNow = () => {
    if (waiting) writeEditorDraft(waiting.state);
    forgetWaiting();
  };
  const forgetWaiting = () => {
    clearTimeout(waiting?.timer);
    waiting = undefined;
  };
  const stopListening = store.subscribe((state, before) => {
    if (!isUnsaved(before)) return;
    if (isUnsaved(state)) {
      if (!isChanged(state, before)) return;
      forgetWaiting();
      waiting = { state, timer: setTimeout(keepNow, KEPT_AFTER_MS) };
    } else if (state.isEditorOpen) {
      forgetWaiting();
      removeStored(getKey(before.draft.storeId));
    } else keepNow();
  });
  const stopWatching = onPageHide(keepNow);
  return () => {
    stopListening();
    stopWatching();
    keepNow();
  };
}

const isChanged = (state: ImportPanelState, before: ImportPanelState) =>
  (["draft", "itemEditing", "step"] as const).some((part) => state[part] !== before[part]);
