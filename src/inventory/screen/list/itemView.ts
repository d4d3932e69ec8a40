import type { InventoryProduct } from "../../../goods/model/productRecord";

type ItemAction = (product: InventoryProduct) => void;

/**
 * What can be done with a product of the list. What isn't given has no button. They are the same functions at every
 * drawing, so that a product is drawn again only when it has something new to show.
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

/** One product, wherever the list shows it. */
export interface InventoryItemView extends InventoryListSettings {
  item: InventoryProduct;
  /** What its components allow, where it is made of some. */
  stock: number;
  isDuplicating: boolean;
}

/** A product that is in the page, and where. */
export interface ListedItem {
  view: InventoryItemView;
  /** Among all that are listed. */
  place: number;
  /** In pixels below the first. */
  top: number;
  onFocus: () => void;
}
