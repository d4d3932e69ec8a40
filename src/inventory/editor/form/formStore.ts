import type { DishNotes } from "../../../goods/menu/dishRecipe";
import type { Notification } from "../../../ui/feedback/notification";
import type { PhotoAspectRatio } from "../../../ui/images/logoFrame";
import type { WholesalePricing } from "../dialogs/WholesalePricingSetupDialog";
import type { ProductEditorInputs } from "../productEditor";

type KnownStore = Pick<
  ProductEditorInputs,
  | "storeId"
  | "restaurantMode"
  | "canEdit"
  | "inventory"
  | "catalogCategories"
  | "suppliers"
  | "madeToOrderSalesEnabled"
  | "wholesaleSalesEnabled"
  | "wholesaleSettings"
>;

/** What the form knows about the store, and what it may change there. */
export interface FormStore extends KnownStore, DishNotes {
  photoAspectRatio: PhotoAspectRatio;
  weightSalesEnabled: boolean;
  /** The types of variants that the store has added, as its record holds them. */
  variableTypes: unknown;
  /** Returns false if only this device has them for now. */
  saveVariableTypes: (types: readonly string[]) => Promise<boolean>;
  /** Rejects if the store keeps its old settings. */
  saveWholesalePricing: (pricing: WholesalePricing) => Promise<unknown>;
  /** What the store's cameras read: "barcode", "qr" or "both". */
  scannerModeSetting: string;
  showNotification: (
    message: string,
    type?: "success" | "info" | "warning" | "error",
    action?: Notification["action"],
  ) => void;
}
