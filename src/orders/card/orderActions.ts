import type { Fields } from "../../core/rules/cloudValues";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { NamedProfile } from "../../sales/records/orderLabels";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { OrderPermissions } from "../screen/orderPermissions";

/** The store's answer to a payment that a buyer has made, or claims to have made. */
export type BuyerPaymentDecision = "confirm" | "reject" | "cancel";

type OrderAction = (order: OrderListEntry) => unknown;

/**
 * What can be done with an order. The page hands in only what this store, this device and this person may use; nothing
 * else is offered.
 */
export interface OrderActions {
  openOrderDetail?: OrderAction;
  /** Who cancelled it, and why. */
  openCancelAudit?: OrderAction;
  requestOrderCancellation?: OrderAction;
  dispatchOrder?: OrderAction;
  confirmOrderDelivery?: OrderAction;
  startOrderEdit?: OrderAction;
  /** Asks the administrators to let a sale be changed, for whoever may not do it alone. */
  requestSaleEdit?: OrderAction;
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

/** Tasks that take a while, and must not be started twice for one order. */
export type OrderTask = "buyerPayment" | "marketplaceRefresh" | "guideReset" | "printMark" | "guideImage";

/** The id of the order for which each runs. */
export type RunningOrderTasks = Partial<Record<OrderTask, string>>;

/** What all cards of a page share. It has to stay the same object: a new one draws every card again. */
export interface OrderCardPage {
  permissions: OrderPermissions;
  actions: OrderActions;
  /** People who may have sold an order, by their present names. */
  profiles: readonly NamedProfile[];
  /** Finds the product of a line as the inventory has it now, for its picture. */
  findProduct: (item: Fields) => InventoryProduct | undefined;
  /** Opens it, or closes the open one. An order's receipt can be prepared meanwhile. */
  toggleOrderActionsMenu: (menuKey: string, order: OrderListEntry) => void;
  closeOrderActionsMenu: () => void;
  toggleOrderSummary: (menuKey: string) => void;
  copyGuideNumber: (guideNumber: string) => unknown;
  showNotification: ShowNotification;
}
