import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { ProductChange } from "../sync/productChange";

/** What the backup needs of the application around it. */
export interface BackupShell {
  storeId: string;
  storeName: string;
  restaurantMode: boolean;
  canEdit: boolean;
  /** The categories and types of variants, as the store's record holds them. */
  catalogCategories: unknown;
  variableTypes: unknown;
  /** Rejects while the device has only some of the products. */
  readAllProducts: () => Promise<readonly InventoryProduct[]>;
  /** True for another store that the account has: the units in a copy of its inventory are on the shelves there. */
  isOtherStore: (storeId: string) => boolean;
  /** True for a product that was deleted a moment ago, while the cloud still has it. */
  isBeingDeleted: (productId: string) => boolean;
  /** Returns the new category, or the existing one with that name. */
  createCategory?: (name: string) => Promise<{ id: string; name: string } | null>;
  saveVariableTypes: (types: readonly string[]) => Promise<boolean>;
  queueInventoryProductSync: (change: ProductChange) => Promise<{ queued: boolean }>;
  /** Shows the products that the cloud has accepted, on this device and on the store's others. */
  onProductsRestored: (products: readonly InventoryProduct[]) => void;
  showNotification: ShowNotification;
}
