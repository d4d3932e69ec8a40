import { generateShortId } from "../../core/rules/codes";
import { CUSTOM_ADDON_NAME, getAddonKey, getAddonPrice, normalizeProductAddons } from "../../goods/model/productAddons";
import { upsertRecordById } from "../../goods/model/productEditorHelpers";
import { listPhotos } from "../../goods/model/productPhotos";
import type { ProductAddon } from "../../goods/model/productRecord";

/** An add-on while somebody types it. */
export interface AddonDraft {
  /** The key by which the product knows the add-on. Empty for a new one. */
  key: string;
  name: string;
  cost: string;
  price: string;
  images: readonly string[];
  /** "custom" is shown as "Personalizado". What such an add-on is and costs is entered at each sale. */
  type: "fixed" | "custom";
}

/** The fields of a new add-on. */
export const emptyAddonDraft: AddonDraft = { key: "", name: "", cost: "", price: "", images: [], type: "fixed" };

export function openAddonDraft(addon: ProductAddon): AddonDraft {
  return {
    key: getAddonKey(addon),
    name: addon.name,
    cost: String(addon.cost ?? addon.capital ?? ""),
    // Old add-ons have a profit instead of a price.
    price: String(addon.price ?? (getAddonPrice(addon) || "")),
    images: listPhotos(addon),
    type: addon.type === "custom" ? "custom" : "fixed",
  };
}

/** Clears the fields, because nothing that was typed for one type fits the other. */
export function changeAddonType(type: AddonDraft["type"]): Partial<AddonDraft> {
  return { type, name: type === "custom" ? CUSTOM_ADDON_NAME : "", cost: "", price: "" };
}

/** Returns the product's add-ons, including the typed one. */
export function applyAddonDraft(addons: readonly ProductAddon[], draft: AddonDraft): ProductAddon[] {
  const { name, type, images } = draft;
  const id = draft.key || generateShortId();
  const amounts = { capital: Number(draft.cost) || 0, price: Number(draft.price) || 0 };
  const [addon] = normalizeProductAddons([{ id, name, type, ...amounts, images: [...images] }]);
  return addon ? upsertRecordById(addons, addon, getAddonKey) : [...addons];
}
