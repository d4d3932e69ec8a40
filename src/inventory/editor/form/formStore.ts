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

/** What the form knows of the store, and may change in it. */
export interface FormStore extends KnownStore {
  /** What a restaurant says of its dishes, as its store holds it. Missing for a shop. */
  restaurant?: unknown;
  photoAspectRatio: PhotoAspectRatio;
  weightSalesEnabled: boolean;
  /** The kinds of variants that the store has added, as its record holds them. */
  variableTypes: unknown;
  /** False when only this device has them for now. */
  saveVariableTypes: (types: readonly string[]) => Promise<boolean>;
  /** Rejects when the store keeps its old settings. */
  saveWholesalePricing: (pricing: WholesalePricing) => Promise<unknown>;
  /** What its cameras read: "barcode", "qr" or "both". */
  scannerModeSetting: string;
  showNotification: (
    message: string,
    type?: "success" | "info" | "warning" | "error",
    action?: Notification["action"],
  ) => void;
}
