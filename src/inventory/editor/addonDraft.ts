import { generateShortId } from "../../core/rules/codes";
import { CUSTOM_ADDON_NAME, getAddonKey, getAddonPrice, normalizeProductAddons } from "../../goods/model/productAddons";
import { upsertRecordById } from "../../goods/model/productEditorHelpers";
import { listPhotos } from "../../goods/model/productPhotos";
import type { ProductAddon } from "../../goods/model/productRecord";

/** Something that is sold with a product, while somebody types it. */
export interface AddonDraft {
  /** By which the product knows it; empty for a new one. */
  key: string;
  name: string;
  cost: string;
  price: string;
  images: readonly string[];
  /** "custom" is shown as "Personalizado": what it is, and costs, is said at each sale. */
  type: "fixed" | "custom";
}

/** What a new one starts from. */
export const emptyAddonDraft: AddonDraft = { key: "", name: "", cost: "", price: "", images: [], type: "fixed" };

export function openAddonDraft(addon: ProductAddon): AddonDraft {
  return {
    key: getAddonKey(addon),
    name: addon.name,
    cost: String(addon.cost ?? addon.capital ?? ""),
    // An old one has its profit instead.
    price: String(addon.price ?? (getAddonPrice(addon) || "")),
    images: listPhotos(addon),
    type: addon.type === "custom" ? "custom" : "fixed",
  };
}

/** Nothing that was typed for one type fits the other. */
export function changeAddonType(type: AddonDraft["type"]): Partial<AddonDraft> {
  return { type, name: type === "custom" ? CUSTOM_ADDON_NAME : "", cost: "", price: "" };
}

/** The product's add-ons with the typed one among them. */
export function applyAddonDraft(addons: readonly ProductAddon[], draft: AddonDraft): ProductAddon[] {
  const { name, type, images } = draft;
  const id = draft.key || generateShortId();
  const amounts = { capital: Number(draft.cost) || 0, price: Number(draft.price) || 0 };
  const [addon] = normalizeProductAddons([{ id, name, type, ...amounts, images: [...images] }]);
  return addon ? upsertRecordById(addons, addon, getAddonKey) : [...addons];
}
