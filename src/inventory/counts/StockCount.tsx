/*
 * Passes a store's data to the counting screen and binds the services for stock and cloud
 * histories to it. The callbacks are made again with each render, so the services work with the
 * current props, and the screen needs to know nothing about them.
 */
import type { InventoryProduct } from "../../goods/model/productRecord";
import InventoryVerificationScreen, { type InventoryVerificationScreenProps } from "./InventoryVerificationScreen";
import {
  adjustCountedStock,
  deleteCloudHistory,
  loadCloudHistories,
  type StockCountStore,
  saveCloudHistory,
} from "./stockCountServices";

/**
 * Only these inputs come from outside under the screen's own names. `StockCount` derives others,
 * such as `canEditInventory` from `canEdit`.
 */
type ScreenInputs = Pick<
  InventoryVerificationScreenProps,
  | "storeName"
  | "products"
  | "restaurant"
  | "restaurantMode"
  | "scannerModeSetting"
  | "productsOnDevice"
  | "showNotification"
  | "setConfirmDialog"
  | "onClose"
>;

export interface StockCountProps extends StockCountStore, ScreenInputs {
  products: readonly InventoryProduct[];
}

/** Connects the count's screen with the store's stock and with the cloud. */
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
