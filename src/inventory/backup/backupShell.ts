import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { ProductChange } from "../sync/productChange";

/** What a store's backup reads and writes of the application around it. */
export interface BackupShell {
  storeId: string;
  storeName: string;
  restaurantMode: boolean;
  canEdit: boolean;
  /** As the store's record holds them. */
  catalogCategories: unknown;
  variableTypes: unknown;
  /** Rejects while the device has only some of them. */
  readAllProducts: () => Promise<readonly InventoryProduct[]>;
  /** Somebody deleted it a moment ago, and the cloud still has it. */
  isBeingDeleted: (productId: string) => boolean;
  /** Or the one that has the name already. */
  createCategory?: (name: string) => Promise<{ id: string; name: string } | null>;
  saveVariableTypes: (types: readonly string[]) => Promise<boolean>;
  queueInventoryProductSync: (change: ProductChange) => Promise<{ queued: boolean }>;
  /** Shows what the cloud has taken, on this device and on the store's others. */
  onProductsRestored: (products: readonly InventoryProduct[]) => void;
  showNotification: ShowNotification;
}
