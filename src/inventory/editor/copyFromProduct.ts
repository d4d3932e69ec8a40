import { generateShortId } from "../../core/rules/codes";
import { PHOTO_LIMITS } from "../../goods/model/photoLimits";
import { mergeImportedAddons } from "../../goods/model/productEditorHelpers";
import type { ProductAddon } from "../../goods/model/productRecord";

/** Adds the add-ons of other products that the form doesn't have yet. */
export function copyAddons(currentAddons: readonly ProductAddon[], sourceAddons: readonly ProductAddon[]) {
  return mergeImportedAddons({ currentAddons, sourceAddons, makeId: generateShortId, maxImages: PHOTO_LIMITS.addon });
}
