import type { Fields } from "../../core/rules/cloudValues";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { NamedProfile } from "../../sales/records/orderLabels";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { OrderPermissions } from "../screen/orderPermissions";

/** What the store answers to a payment that a buyer says to have made, or has made. */
export type BuyerPaymentDecision = "confirm" | "reject" | "cancel";

type OrderAction = (order: OrderListEntry) => unknown;

/**
 * What can be done with an order. The page hands in what this store, this device and this person have: nothing else is
 * offered.
 */
export interface OrderActions {
  openOrderDetail?: OrderAction;
  /** Who cancelled it, and why. */
  openCancelAudit?: OrderAction;
  requestOrderCancellation?: OrderAction;
  dispatchOrder?: OrderAction;
  confirmOrderDelivery?: OrderAction;
  startOrderEdit?: OrderAction;
  copyPurchaseReceipt?: OrderAction;
  openFormAnswers?: OrderAction;
  openMadeToOrderPayment?: OrderAction;
  refreshMarketplaceOrder?: OrderAction;
  /** The next two only for who manages the payments of the catalog. */
  decideCatalogTransfer?: (order: OrderListEntry, decision: BuyerPaymentDecision) => unknown;
  decidePaidCatalogOrder?: (order: OrderListEntry, decision: "confirm" | "reject") => unknown;
  openOrderShippingPanel?: OrderAction;
  requestGuideForOrder?: OrderAction;
  markGuideExternal?: OrderAction;
  openGuidePrintPrompt?: OrderAction;
  shareOrderGuideImage?: OrderAction;
  voidMissingGuideRecord?: OrderAction;
  markGuidePending?: OrderAction;
}

/** What takes a while, and must not be started twice for one order. */
export type OrderTask = "buyerPayment" | "marketplaceRefresh" | "guideReset" | "printMark" | "guideImage";

/** The id of the order for which each runs. */
export type RunningOrderTasks = Partial<Record<OrderTask, string>>;

/** What a page gives all its cards alike. It has to stay the same object: one that changes draws every card again. */
export interface OrderCardPage {
  permissions: OrderPermissions;
  actions: OrderActions;
  /** Those who may have sold an order, by the names that they have now. */
  profiles: readonly NamedProfile[];
  /** What the inventory has now of the product in a line, for its picture. */
  findProduct: (item: Fields) => InventoryProduct | undefined;
  /** Opens it, or closes the open one. An order's receipt can be prepared meanwhile. */
  toggleOrderActionsMenu: (menuKey: string, order: OrderListEntry) => void;
  closeOrderActionsMenu: () => void;
  toggleOrderSummary: (menuKey: string) => void;
  copyGuideNumber: (guideNumber: string) => unknown;
  showNotification: ShowNotification;
}
