import { create } from "zustand";
import type { OpenThreadRequest } from "../../chat/app/chatHost";
import type { CustomerFocus } from "../../customers/screen/focusedCustomer";
import type { GoodsToPrice } from "../../goods/model/goodsToPrice";
import type { CustomOrderViewState } from "../../orders/customOrders/screen/useCustomOrdersView";
import type {
  AutoGuideRequest,
  CatalogInboxOpenRequest,
  InvoiceCart,
  OrderEditRequest,
  RequestedDialog,
} from "../../pos/sale/pageRequests";
import type { RestaurantCheckSettlement } from "../../pos/settlement/checkSettlement";
import type { TabId } from "../settings/tabIds";
import { useSession } from "./session";
import { getActiveStoreId } from "./storeViews";

/** An order that opens with the page of orders: all of its record, or only what finds it. */
interface OrderDetailRequest {
  id?: string;
  orderId?: string;
  saleId?: string;
  orderNumber?: string;
  restoreNonce: number;
  /** The page to which closing the detail leads back. */
  returnContext?: { tab: TabId };
  /** True if a notification asked for it, which can arrive before the order itself. */
  notificationOpen?: boolean;
  openActionsMenu?: boolean;
  [field: string]: unknown;
}

/** The page from which a customer was opened, and what was open there. */
export interface CustomerReturnContext {
  tab: TabId;
  saleDetail?: object | null;
  orderDetail?: object | null;
  nonce: number;
}

/** A sale that opens with the page of finances. */
interface SaleDetailRequest {
  restoreNonce: number;
  [field: string]: unknown;
}

/** What one screen asks another to open. The screen that answers a request removes it. */
export interface Requests {
  customerFocus: CustomerFocus | null;
  customerReturnContext: CustomerReturnContext | null;
  restoreOrderDetail: OrderDetailRequest | null;
  restoreSaleDetail: SaleDetailRequest | null;
  /** The state in which somebody left the page of made-to-order work for one of its orders. */
  customOrdersView: CustomOrderViewState | null;
  orderEditRequest: OrderEditRequest | null;
  /** A notice of what a buyer sent was tapped. */
  catalogInboxOpenRequest: CatalogInboxOpenRequest | null;
  /** A notice of what the administrators decided was tapped. */
  tillDialog: RequestedDialog | null;
  /** A notice of a message was tapped. */
  openConversation: OpenThreadRequest | null;
  /** A scanned invoice on its way to the cart. */
  invoiceCart: InvoiceCart | null;
  /** A restaurant's check on its way to the till. Whoever reloads finds it on the board again. */
  restaurantSettlement: RestaurantCheckSettlement | null;
  /** The barcode of a product to create; "__new__" for one without. */
  initialCreateBarcode: string;
  /** The supplier of that product. */
  initialSupplierForCreate: { id: string; name: string } | null;
  initialEditProductId: string;
  initialViewProductId: string;
  /** Products without measures are to be given them. */
  areUnmeasuredRequested: boolean;
  /** Goods of a scanned invoice that earn nothing are to be given a price. */
  goodsToPrice: readonly GoodsToPrice[];
  /** Counts how often the debts were asked for; 0 when nobody waits for them. */
  openDebtManagerSignal: number;
  /** An order just sold, for which the page of orders asks for a guide at once. */
  autoShippingGuideRequest: AutoGuideRequest | null;
  /** When somebody asked to connect the store's account with 99Envios. */
  envios99ConnectRequestedAt: number;
}

const noRequests: Requests = {
  customerFocus: null,
  customerReturnContext: null,
  restoreOrderDetail: null,
  restoreSaleDetail: null,
  customOrdersView: null,
  orderEditRequest: null,
  catalogInboxOpenRequest: null,
  tillDialog: null,
  openConversation: null,
  invoiceCart: null,
  restaurantSettlement: null,
  initialCreateBarcode: "",
  initialSupplierForCreate: null,
  initialEditProductId: "",
  initialViewProductId: "",
  areUnmeasuredRequested: false,
  goodsToPrice: [],
  openDebtManagerSignal: 0,
  autoShippingGuideRequest: null,
  envios99ConnectRequestedAt: 0,
};

export const useRequests = create<Requests>(() => noRequests);

export const askForDebts = () =>
  useRequests.setState(({ openDebtManagerSignal }) => ({ openDebtManagerSignal: openDebtManagerSignal + 1 }));

// The requests are about records of the open store, which another store or account doesn't know.
useSession.subscribe((session, previous) => {
  if (getActiveStoreId(session) !== getActiveStoreId(previous)) {
    useRequests.setState(noRequests);
    return;
  }
  // The next person at the till hasn't taken that money.
  if (session.selectedProfile?.id !== previous.selectedProfile?.id)
    useRequests.setState({ restaurantSettlement: null });
  // Nor did they ask for what somebody else wanted to see, or come from where that one did. What a sale needs goes on.
  if (previous.trustedProfileId && session.trustedProfileId !== previous.trustedProfileId) {
    const { orderEditRequest, invoiceCart, autoShippingGuideRequest } = useRequests.getState();
    useRequests.setState({ ...noRequests, orderEditRequest, invoiceCart, autoShippingGuideRequest });
  }
});
