/*
 * Describes, as a type without any code that runs, what the count's actions need from outside: the
 * current data, the rights of the person, and the functions that ask, notify, adjust stock and
 * reach the cloud.
 */
import type { DishNotes } from "../../goods/menu/dishRecipe";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { StockAdjuster } from "./closeCount";
import type { InventoryVerificationHistory } from "./countHistory";
import type { InventoryVerificationRow } from "./countRows";
import type { CountingProfile } from "./countSession";
import type { CountTexts } from "./countTexts";

/** What the actions read of the application around them. It changes while somebody counts, as sales and edits go on. */
export interface CountShell extends DishNotes {
  storeId: string;
  storeName: string;
  texts: CountTexts;
  products: readonly InventoryProduct[];
  inventoryItems: readonly InventoryProduct[];
  rows: readonly InventoryVerificationRow[];
  /**
   * Null stands for no selected profile, and getCountingName accepts it.
   */
  selectedProfile: CountingProfile | null;
  canEditInventory: boolean;
  isMatrixAdmin: boolean;
  showNotification: ShowNotification;
  setConfirmDialog: (request: ConfirmRequest) => void;
  /**
   * Closing writes the stock before and after, as this function reports them, into the history.
   */
  onAdjustStock: StockAdjuster;
  onLoadCloudHistories: () => Promise<InventoryVerificationHistory[]>;
  onSaveCloudHistory: (history: InventoryVerificationHistory) => Promise<InventoryVerificationHistory>;
  onDeleteCloudHistory: (id: string) => Promise<unknown>;
}
