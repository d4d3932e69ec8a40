import type { GastronomyProfile } from "../../../goods/menu/gastronomyProfile";
import type { InventoryProduct } from "../../../goods/model/productRecord";

/** What each part of the editor gets. */
export interface ProfileEdit {
  profile: GastronomyProfile;
  change: (patch: Partial<GastronomyProfile>) => void;
  /** Dishes and drinks of the menu. */
  dishes: readonly InventoryProduct[];
}

/** The list with one item changed. */
export const replaceAt = <Item>(items: readonly Item[], index: number, patch: Partial<Item>): Item[] =>
  items.with(index, { ...(items[index] as Item), ...patch });
