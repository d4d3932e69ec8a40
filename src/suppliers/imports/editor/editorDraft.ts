import { readStoredJson, removeStored, writeStored } from "../../../core/runtime/deviceStorage";
import { onPageHide } from "../../../core/runtime/pageHide";
import type { ImportRecord } from "../importRecord";
import type { ImportDraft, ImportPanel, ImportPanelState, ImportStep } from "./importPanel";
import type { ItemDraft } from "./itemDraft";

/** What isn't saved yet of an import, as the device keeps it while somebody works on it. */
interface ImportEditorDraft {
  draft: ImportDraft;
  itemDraft: ItemDraft | null;
  activeStep: ImportStep;
  updatedAt: string;
}

/** Of each store, there is a new one and the last that was changed after it had been saved. */
const getKey = (storeId: string, isNew: boolean) =>
  `quorvi-import-editor-${isNew ? "draft" : "changes"}:${storeId || "default"}`;

export function readEditorDraft(storeId: string): ImportEditorDraft | undefined {
  const kept = readStoredJson(getKey(storeId, true)) as ImportEditorDraft | undefined;
  return kept?.draft?.storeId === storeId ? kept : undefined;
}

/** Changes of a saved import that the page was closed in the middle of, unless it has been saved since. */
export function readEditorChanges({ id, storeId, updatedAt, items }: ImportRecord): ImportEditorDraft | undefined {
  const kept = readStoredJson(getKey(storeId, false)) as ImportEditorDraft | undefined;
  if (kept?.draft.id !== id || kept.draft.updatedAt !== updatedAt) return undefined;
  const photos = new Map(items.map((item) => [item.id, item.imageAsset]));
  const addPhoto = <Item extends Photographed>(item: Item): Item => ({
    ...item,
    imageAsset: item.imageAsset || (photos.get(item.id) ?? ""),
  });
  const { draft, itemDraft } = kept;
  return {
    ...kept,
    draft: { ...draft, items: draft.items.map(addPhoto) },
    itemDraft: itemDraft && addPhoto(itemDraft),
  };
}

interface Photographed {
  id: string;
  imageAsset: string;
}

/** Browsers keep five million letters for the whole application, and its other parts need some too. */
const MOST_PHOTO_LETTERS = 2_000_000;

/** With as many of its photos as there is room for. Those that are saved with the import are there already. */
function writeEditorDraft({ draft, opened, itemEditing, keptItem, step }: ImportPanelState): void {
  const savedPhotos = new Set(opened?.items.map(({ imageAsset }) => imageAsset));
  const write = (room: number) => {
    let left = room;
    const keepPhoto = <Item extends Photographed>(item: Item): Item => {
      const { length } = item.imageAsset;
      if (savedPhotos.has(item.imageAsset) || length > left) return { ...item, imageAsset: "" };
      left -= length;
      return item;
    };
    const typedItem = itemEditing?.draft ?? keptItem;
    const kept: ImportEditorDraft = {
      itemDraft: typedItem && keepPhoto(typedItem),
      draft: { ...draft, items: draft.items.map(keepPhoto) },
      activeStep: step,
      updatedAt: new Date().toISOString(),
    };
    return writeStored(getKey(draft.storeId, !opened), JSON.stringify(kept));
  };
  if (!write(MOST_PHOTO_LETTERS)) write(0);
}

/** Nothing is lost of a saved import that nobody has changed. */
export const isUnsaved = ({ isEditorOpen, opened, draft, itemEditing }: ImportPanelState) =>
  isEditorOpen && (draft !== opened || itemEditing !== null);

const KEPT_AFTER_MS = 1_000;

/** Writes it in the pauses of typing, and when the page goes away. Once nothing is unsaved it is gone. Gives how to stop. */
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
    if (isUnsaved(state)) {
      if (!before.isEditorOpen || !isChanged(state, before)) return;
      forgetWaiting();
      waiting = { state, timer: setTimeout(keepNow, KEPT_AFTER_MS) };
    } else if (!isUnsaved(before)) return;
    else if (state.isEditorOpen) {
      forgetWaiting();
      removeStored(getKey(before.draft.storeId, !before.opened));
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
