import type { RestaurantOrder } from "../orders/restaurantOrder";
import { emptyOperationsState, type OperationFocusRequest, type RestaurantOperationsState } from "./operationsState";

/** The open restaurant's orders, and how far this device knows them. */
export interface OperationsQueue {
  /** What screens show. */
  orders: readonly RestaurantOrder[];
  operations: RestaurantOperationsState;
  /** The cloud has said what the profile may do. Until then its permissions say so. */
  areCapabilitiesKnown: boolean;
  isRefreshing: boolean;
  /** As it is shown. */
  lastUpdatedAt: string;
  /** Says so while the orders come from the device's copy. */
  cacheNotice: string;
  /** The order whose change is on its way. */
  updatingOrderId: string;
  focusRequest: OperationFocusRequest | null;
}

export const emptyOperationsQueue: OperationsQueue = {
  orders: [],
  operations: emptyOperationsState,
  areCapabilitiesKnown: false,
  isRefreshing: false,
  lastUpdatedAt: "",
  cacheNotice: "",
  updatingOrderId: "",
  focusRequest: null,
};
