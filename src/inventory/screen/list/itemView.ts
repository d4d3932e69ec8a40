import type { InventoryProduct } from "../../../goods/model/productRecord";

type ItemAction = (product: InventoryProduct) => void;

/**
 * What can be done with a product of the list. An action that is missing has no button. The functions stay the same at
 * every rendering, so that a product is only drawn again when it has something new to show.
 */
export interface InventoryItemActions {
  onOpenProduct?: ItemAction;
  onViewStock?: ItemAction;
  onOpenStock?: ItemAction;
  onChangeVisibility?: ItemAction;
  onShare?: ItemAction;
  onDuplicate?: ItemAction;
  onEdit: ItemAction;
  onRequestDelete: ItemAction;
}

export interface InventoryListSettings extends InventoryItemActions {
  restaurantMode: boolean;
  canEdit: boolean;
  photoAspectRatio: "1:1" | "3:4";
}

/** What the list needs to show one product, as a card or as a row. */
export interface InventoryItemView extends InventoryListSettings {
  item: InventoryProduct;
  /** The available stock. For a product made of components, it is what these allow. */
  stock: number;
  /** What a unit costs: of a dish, what its recipe says. */
  cost: InventoryProduct["cost"];
  /** True if its components decide the stock, by its own recipe or by the menu's. */
  isMadeOfComponents: boolean;
  /** True for a dish that somebody has marked as sold out, or whose ingredients have run out. */
  isSoldOut: boolean;
  isDuplicating: boolean;
}

/** A product that is currently rendered, and its place. */
export interface ListedItem {
  view: InventoryItemView;
  /** The position among all listed products. */
  place: number;
  /** The distance from the first product, in pixels. */
  top: number;
  onFocus: () => void;
}
