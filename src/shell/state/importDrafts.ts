import { create } from "zustand";
import { generateShortId } from "../../core/rules/codes";
import { toText } from "../../core/rules/text";
import { removeStored, writeStored } from "../../core/runtime/deviceStorage";
import type { ImportedProductDraft, WaitingDraft } from "../../inventory/editor/importReview/importDraft";
import { forgetKeptDraft, keepDrafts, readKeptDrafts } from "../../inventory/editor/importReview/keptDrafts";
import { useSession } from "./session";
import { getActiveStoreId } from "./storeViews";

interface ImportDrafts {
  /** The open store's, those that came last before the others. */
  drafts: readonly WaitingDraft[];
  /** How many products somebody has just asked to review. */
  requested: number;
}

const noDrafts: ImportDrafts = { drafts: [], requested: 0 };

/**
 * Products that were read from a catalog, a menu or an import. Each waits here, and on the device, until it is saved or left
 * out: a sale in between, a locked profile or a reload takes none of them.
 */
export const useImportDrafts = create<ImportDrafts>(() => noDrafts);

/** Drafts with a name; the others don't count. */
export const listNamedDrafts = (drafts: readonly ImportedProductDraft[]) =>
  drafts.filter(({ name }) => toText(name).trim());

/** Adds products for somebody to look through now. False where the device can't keep them over a reload. */
export async function queueImportDrafts(drafts: readonly ImportedProductDraft[]): Promise<boolean> {
  const storeId = getActiveStoreId(useSession.getState());
  const receivedAt = Date.now();
  const added = listNamedDrafts(drafts).map(
    (draft, place): WaitingDraft => ({ key: `${storeId}:${generateShortId()}`, storeId, receivedAt, place, draft }),
  );
  if (added.length === 0) return true;
  // An import hands over again what nobody has saved yet.
  for (const { draft } of added) {
    const context = draft.__importReceiptContext;
    if (context) forgetImportedGoods(context.importId, [context.importItemId]);
  }
  useImportDrafts.setState(({ drafts: waiting }) => ({ drafts: [...added, ...waiting], requested: added.length }));
  try {
    await keepDrafts(added);
    return true;
  } catch (error) {
    console.warn("The device has no room for the imported products:", error);
    await keepDrafts(added.map(omitPhotos)).catch(() => {});
    return false;
  }
}

/** Goods that come into the inventory in another way must not come in with a product that waits here too. */
export function forgetImportedGoods(importId: string, itemIds: readonly string[]): void {
  for (const { key, draft } of useImportDrafts.getState().drafts) {
    const context = draft.__importReceiptContext;
    if (context?.importId === importId && itemIds.includes(context.importItemId)) forgetImportDraft(key);
  }
}

/** Leaves the photos out. Without them, the texts of hundreds of products need hardly any room. */
function omitPhotos({ draft, ...waiting }: WaitingDraft): WaitingDraft {
  const omit = <Part extends object>(part: Part) => ({ ...part, image: "", images: [] });
  const { photoFiles, variants = [], addons = [], ...fields } = draft;
  return { ...waiting, draft: { ...omit(fields), variants: variants.map(omit), addons: addons.map(omit) } };
}

/** Stores what somebody has typed of a draft. One that was saved as a product meanwhile doesn't come back. */
export function keepImportDraft(key: string, draft: ImportedProductDraft): void {
  const known = useImportDrafts.getState().drafts.find((waiting) => waiting.key === key);
  if (!known) return;
  const changed = { ...known, draft };
  useImportDrafts.setState(({ drafts }) => ({ drafts: drafts.map((other) => (other === known ? changed : other)) }));
  keepDrafts([changed]).catch((error) => console.warn("An imported product is only kept while Quorvi is open:", error));
}

export function forgetImportDraft(key: string): void {
  hideDraft(key);
  writeStored(FINISHED_KEY, key);
  removeStored(FINISHED_KEY);
  forgetKeptDraft(key).catch((error) => console.warn("An imported product stays on the device:", error));
}

const hideDraft = (key: string) =>
  useImportDrafts.setState(({ drafts }) => ({ drafts: drafts.filter((waiting) => waiting.key !== key) }));

/** Writing this key tells the device's other windows at once which drafts are finished. */
const FINISHED_KEY = "quorvi-import-draft-finished";

async function showKeptDrafts(storeId: string): Promise<void> {
  useImportDrafts.setState(noDrafts);
  if (!storeId) return;
  const kept = await readKeptDrafts(storeId).catch(() => []);
  if (storeId !== getActiveStoreId(useSession.getState())) return;
  useImportDrafts.setState(({ drafts }) => {
    const added = new Set(drafts.map(({ key }) => key));
    return { drafts: [...drafts, ...kept.filter(({ key }) => !added.has(key))] };
  });
}

useSession.subscribe((session, previous) => {
  const storeId = getActiveStoreId(session);
  if (storeId !== getActiveStoreId(previous)) void showKeptDrafts(storeId);
});
addEventListener("storage", ({ key, newValue }) => {
  if (key === FINISHED_KEY && newValue) hideDraft(newValue);
});
// The store may have been opened before this was loaded.
void showKeptDrafts(getActiveStoreId(useSession.getState()));
