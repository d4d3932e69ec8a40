import type { GoodsToPrice } from "../../goods/model/goodsToPrice";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { OpenGroupDialog } from "./ComponentGroupDialogs";

/** The windows that are open over the list. */
export interface OpenWindows {
  /** The product in each window: to look at it, to add stock, or to see its lots. */
  viewed: InventoryProduct | null;
  stocked: InventoryProduct | null;
  lotsOf: InventoryProduct | null;
  /** The id of the product for which somebody chooses where it is shown. */
  visibilityId: string;
  areHiddenListed: boolean;
  areAlertsOpen: boolean;
  areUnmeasuredListed: boolean;
  /** Goods of a scanned invoice that need a price. */
  goodsToPrice: readonly GoodsToPrice[] | null;
  isCounting: boolean;
  isImportOpen: boolean;
  groups: OpenGroupDialog;
  /** Undefined until the report is opened for the first time. From then on it keeps what was chosen. */
  isReportOpen: boolean | undefined;
}

export const NO_WINDOWS: OpenWindows = {
  viewed: null,
  stocked: null,
  lotsOf: null,
  visibilityId: "",
  areHiddenListed: false,
  areAlertsOpen: false,
  areUnmeasuredListed: false,
  goodsToPrice: null,
  isCounting: false,
  isImportOpen: false,
  groups: "",
  isReportOpen: undefined,
};

/** Returns whether a window is open. If another device deletes a product, the window for its visibility is gone too. */
export function hasOpenWindow(
  { visibilityId, ...others }: OpenWindows,
  products: readonly InventoryProduct[],
): boolean {
  const isVisibilityOpen = visibilityId !== "" && products.some(({ id }) => id === visibilityId);
  return isVisibilityOpen || Object.values(others).some(Boolean);
}
