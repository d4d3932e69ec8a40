import { generateShortId } from "../../core/rules/codes";
import { toNumber } from "../../core/rules/recordAmounts";
import { PHOTO_LIMITS } from "../../goods/model/photoLimits";
import { upsertRecordById } from "../../goods/model/productEditorHelpers";
import { listPhotos } from "../../goods/model/productPhotos";
import type { ComponentItem } from "../../goods/model/productRecord";
import { getComponentItemKey, readComponentStock } from "../../goods/stock/componentStock";

/** A component of a group while somebody types it, in a dialog of its own. */
export interface ComponentItemDraft {
  /** The id of the component. Empty for a new one. */
  id: string;
  name: string;
  stock: string;
  image: string;
  images: readonly string[];
}

export const blankComponentItemDraft: ComponentItemDraft = { id: "", name: "", stock: "", image: "", images: [] };

/**
 * Opens a component for editing. Recipes refer to older components by another id or by their name, so that becomes the
 * id.
 */
export function openComponentDraft(item: ComponentItem): ComponentItemDraft {
  const images = listPhotos(item).slice(0, PHOTO_LIMITS.component);
  const stock = String(readComponentStock(item));
  return { id: getComponentItemKey(item), name: item.name ?? "", stock, image: images[0] ?? "", images };
}

/** Returns the group's components, including the typed one. */
export function applyComponentDraft(items: readonly ComponentItem[], draft: ComponentItemDraft): ComponentItem[] {
  const id = draft.id || generateShortId();
  const { image, images, stock } = draft;
  const component = { id, name: draft.name.trim(), stock: toNumber(stock), image, images: [...images] };
  return upsertRecordById(items, component, getComponentItemKey);
}
