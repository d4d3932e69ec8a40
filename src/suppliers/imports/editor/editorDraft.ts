import { readStoredJson, removeStored, writeStored } from "../../../core/runtime/deviceStorage";
import { onPageHide } from "../../../core/runtime/pageHide";
import type { ImportRecord } from "../importRecord";
import { joinEdits } from "../joinEdits";
import { describeEarlierImport, type EarlierImport, readEarlierImport } from "../sentImport";
import type { ImportDraft, ImportPanel, ImportPanelState, ImportStep } from "./importPanel";
import type { ItemDraft } from "./itemDraft";

/** The unsaved part of an import, which the device keeps while somebody works on it. */
interface ImportEditorDraft {
  draft: ImportDraft;
  /** The saved import that is being changed. Older versions didn't keep it. */
  earlierImport?: EarlierImport;
  itemDraft: ItemDraft | null;
  activeStep: ImportStep;
  updatedAt: string;
}

/** Each store keeps two drafts: a new import, and the unsaved changes of the saved import that was edited last. */
const getKey = (storeId: string, isNew: boolean) =>
  `quorvi-import-editor-${isNew ? "draft" : "changes"}:${storeId || "default"}`;

export function readEditorDraft(storeId: string): ImportEditorDraft | undefined {
  const kept = readStoredJson(getKey(storeId, true)) as ImportEditorDraft | undefined;
  return kept?.draft?.storeId === storeId ? kept : undefined;
}

/**
 * Reads the changes of a saved import that were left when the page closed, joined with what other devices have saved
 * since.
 */
export function readEditorChanges(importRecord: ImportRecord): ImportEditorDraft | undefined {
  const { id, storeId, updatedAt, items } = importRecord;
  const kept = readStoredJson(getKey(storeId, false)) as ImportEditorDraft | undefined;
  if (kept?.draft.id !== id) return undefined;
  const photos = new Map(items.map((item) => [item.id, item.imageAsset]));
  const addPhoto = <Item extends Photographed>(item: Item): Item => ({
    ...item,
    imageAsset: item.imageAsset || (photos.get(item.id) ?? ""),
  });
  const { earlierImport, itemDraft } = kept;
  const draft = { ...kept.draft, items: kept.draft.items.map(addPhoto) };
  const changes = { ...kept, itemDraft: itemDraft && addPhoto(itemDraft) };
  if (draft.updatedAt === updatedAt) return { ...changes, draft };
  if (!earlierImport) return undefined;
  return { ...changes, draft: joinEdits<ImportDraft>(draft, readEarlierImport(earlierImport, draft), importRecord) };
}

interface Photographed {
  id: string;
  imageAsset: string;
}

/** Browsers store five million characters for the whole application, and its other parts need some of them. */
const MOST_PHOTO_LETTERS = 2_000_000;

/** Stores the draft with as many of its photos as fit. Photos that are saved with the import aren't stored again. */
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
      earlierImport: opened ? describeEarlierImport(opened, draft) : undefined,
      itemDraft: typedItem && keepPhoto(typedItem),
      draft: { ...draft, items: draft.items.map(keepPhoto) },
      activeStep: step,
      updatedAt: new Date().toISOString(),
    };
    return writeStored(getKey(draft.storeId, !opened), JSON.stringify(kept));
  };
  if (!write(MOST_PHOTO_LETTERS)) write(0);
}

/** True while the open editor holds something that closing the page would lose. */
export const isUnsaved = ({ isEditorOpen, opened, draft, itemEditing }: ImportPanelState) =>
  isEditorOpen && (draft !== opened || itemEditing !== null);

const KEPT_AFTER_MS = 1_000;

/**
 * Stores the draft when the person pauses typing and when the page closes, and removes it once everything is saved.
 * Returns a function that stops this.
 */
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
