import type { InventoryProduct } from "../../goods/model/productRecord";
import InventoryVerificationScreen, { type InventoryVerificationScreenProps } from "./InventoryVerificationScreen";
import {
  adjustCountedStock,
  deleteCloudHistory,
  loadCloudHistories,
  type StockCountStore,
  saveCloudHistory,
} from "./stockCountServices";

type ScreenInputs = Pick<
  InventoryVerificationScreenProps,
  | "storeName"
  | "products"
  | "restaurantMode"
  | "scannerModeSetting"
  | "showNotification"
  | "setConfirmDialog"
  | "onClose"
>;

export interface StockCountProps extends StockCountStore, ScreenInputs {
  products: readonly InventoryProduct[];
}

/** The count's screen, and the ways from it into the store's stock and its cloud. */
export default function StockCount(props: StockCountProps) {
  return (
    <InventoryVerificationScreen
      {...props}
      inventoryItems={props.inventory}
      canEditInventory={props.canEdit}
      onAdjustStock={(adjustment) => adjustCountedStock(props, adjustment)}
      onLoadCloudHistories={() => loadCloudHistories(props.storeId)}
      onSaveCloudHistory={(history) => saveCloudHistory(props, history)}
      onDeleteCloudHistory={(id) => deleteCloudHistory(props, id)}
    />
  );
}
