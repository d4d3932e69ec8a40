import type { InventoryProduct } from "../../goods/model/productRecord";
import type { OpenGroupDialog } from "./ComponentGroupDialogs";

/** What lies open over the list. */
export interface OpenWindows {
  /** Each with the window that shows or changes it. */
  viewed: InventoryProduct | null;
  stocked: InventoryProduct | null;
  lotsOf: InventoryProduct | null;
  /** The id of the product of which somebody chooses where it shows. */
  visibilityId: string;
  areHiddenListed: boolean;
  areAlertsOpen: boolean;
  areUnmeasuredListed: boolean;
  /** Of products that came in with an invoice, and wait for their price. */
  unpricedIds: readonly string[] | null;
  isCounting: boolean;
  isImportOpen: boolean;
  groups: OpenGroupDialog;
  /** Undefined until its first opening: from then on it keeps what was chosen. */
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
  unpricedIds: null,
  isCounting: false,
  isImportOpen: false,
  groups: "",
  isReportOpen: undefined,
};

/** A product that another device deletes takes the window of its visibility along. */
export function hasOpenWindow(
  { visibilityId, ...others }: OpenWindows,
  products: readonly InventoryProduct[],
): boolean {
  const isVisibilityOpen = visibilityId !== "" && products.some(({ id }) => id === visibilityId);
  return isVisibilityOpen || Object.values(others).some(Boolean);
}
