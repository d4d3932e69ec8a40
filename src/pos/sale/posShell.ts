import type { Fields } from "../../core/rules/cloudValues";
import type { StoreRow } from "../../core/rules/storeRow";
import type { AuthorizationLog } from "../../customers/authorizations/authorizationLog";
import type { CustomerRecord } from "../../customers/customerRecord";
import type { FinanceRecord } from "../../finance/records/financeRecord";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { CustomOrderStatus } from "../../sales/customOrders/customOrderStatuses";
import type { ReceiptPrintSettings } from "../../sales/receipts/receipt";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import type { RecordServices, TeamNotices, Workplace } from "../../sales/records/recordServices";
import type { ListCompleteness } from "../../ui/EmptyList";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { DiscountRequest } from "../cart/discounts/discountRequest";
import type { PosMenu } from "../menu/menuOffer";
import type { PromotionCampaign } from "../promotions/promotionCampaigns";
import type { RestaurantCheckSettlement } from "../settlement/checkSettlement";
import type { TableService } from "../tableService/tableService";
import type {
  AutoGuideRequest,
  CatalogInboxOpenRequest,
  InvoiceCart,
  OrderEditRequest,
  RequestedDialog,
} from "./pageRequests";

/** The store's data. The lists are replaced when they change, never changed in place. */
export interface PosData {
  activeInventory: readonly InventoryProduct[];
  productsOnDevice: ListCompleteness;
  activeCustomers: readonly CustomerRecord[];
  /** Sales of the open store, without those that were voided. */
  storeSales: readonly StoreRow[];
  /** Sales of all the account's stores, voided ones too: for who looks for a few of them. */
  allSales: readonly StoreRow[];
  storeFinances: readonly StoreRow[];
  /** Whether those of this device are read; after a start that takes a while. */
  areFinancesKnown: boolean;
  orders: readonly StoreRow[];
  layaways: readonly StoreRow[];
  discountRequests: readonly DiscountRequest[];
  shifts: readonly StoreRow[];
  /** Whether the cashiers' turns are read; false while a device that has none yet is still looking for them. */
  areShiftsKnown: boolean;
  authorizationLogs: readonly AuthorizationLog[];
  /** Buyers' orders and forms that nobody has sold or turned down. A form can be in it twice: both are dealt with. */
  catalogOrders: readonly StoreRow[];
  /** A tap on a notice that is to open the buyers' inbox. */
  catalogInboxOpenRequest: CatalogInboxOpenRequest | null;
  /** A notice leads to this window. */
  requestedDialog: RequestedDialog | null;
  /** An order that another page wants changed in the cart. */
  orderEditRequest: OrderEditRequest | null;
  /** A scanned invoice that is to be sold. */
  invoiceCart: InvoiceCart | null;
  /** A restaurant's check that is to be paid now. The sale waits until then. */
  restaurantSettlement: RestaurantCheckSettlement | null;
  /** Time at which another page asked to connect the store's account at 99Envios; 0 while nobody does. */
  envios99ConnectRequestedAt: number;
}

/** Who sells where, and the store's settings for sales. */
export interface PosSettings extends Workplace {
  storeName: string;
  storeAddress: string;
  /** Address or data address of the logo; empty without one. */
  storeLogo: string;
  /** Every place where the logo may lie, for a drawing that needs the picture itself. */
  storeLogoSources: readonly string[];
  receiptPrintSettings: ReceiptPrintSettings;
  /** Whether a profile opens a turn before it sells. */
  cashierMode: boolean;
  /** Whether the profile sells for a cashier, who takes the money. */
  sellerMode: boolean;
  restaurantMode: boolean;
  /** The restaurant's menu; missing in a shop. */
  menu?: PosMenu;
  tableServiceEnabled: boolean;
  /** True if dishes are ready at the tables or guests call, and this person hasn't looked since. */
  haveTablesNews: boolean;
  counterServiceEnabled: boolean;
  fiadosEnabled: boolean;
  inventoryEnabled: boolean;
  canCreateInventoryFromScan: boolean;
  /** Whether the page of orders is there for this profile, or a restaurant's operation. */
  canOpenOrders: boolean;
  /** Whether the profile may read what buyers have sent. */
  seesCatalogOrders: boolean;
  cardSurchargeEnabled: boolean;
  cardSurchargePercent: number;
  scannerModeSetting: string;
  discountMaxVisible: number;
  discountStep: number;
  discountManualEnabled: boolean;
  cashierMaxDiscount: number;
  /** Whether a restaurant gives discounts at all. */
  restaurantDiscountsEnabled: boolean;
  /** Labels of the payment methods that a restaurant accepts. */
  restaurantPaymentMethods: readonly string[];
  requireCustomerForShipping: boolean;
  freeShippingEnabled: boolean;
  /** Whether 99Envios sends parcels in the store's country. */
  hasEnvios99: boolean;
  envios99Enabled: boolean;
  /** Whether the store's record tells of an account of its own, with which carriers can be asked. */
  isEnvios99Connected: boolean;
  /** Whether the store's own accounts pay for guides, since 99Envios doesn't deduct them from what it collects. */
  paysForGuides?: boolean;
  /** Whether sales go to the cloud; otherwise they stay on this device. */
  cloudSyncEnabled: boolean;
  electronicInvoiceEnabled: boolean;
  invoiceProvider: string;
  /** Address that parcels leave from. */
  shippingOrigin: object | null;
  photoAspectRatio: "1:1" | "3:4";
  customOrdersEnabled: boolean;
  /** Steps of made-to-order work, as the store names them. */
  customOrderStatuses: readonly CustomOrderStatus[];
  promotionCampaigns: readonly PromotionCampaign[];
  promotionCampaignsEnabled: boolean;
  /** Title above the offers in the public catalog. */
  promotionOffersTitle: string;
  /** Day that the next sale is recorded under, as YYYY-MM-DD; empty for today. */
  backdatedSaleDate: string;
}

/** What the sale screen needs of the application. */
export interface PosActions extends RecordServices, TeamNotices {
  showNotification: ShowNotification;
  setConfirmDialog: (question: ConfirmRequest) => void;
  onOpenOrders: () => void;
  /** Opens the page of orders, which asks for the guide of what was just sold. */
  onAutoGenerateShippingGuide: (request: AutoGuideRequest) => void;
  /** Opens the form in which an order that is paid at the door is changed. */
  onEditOrderAtDoor: (order: OrderListEntry) => void;
  /** Opens store credit on the page of orders, which changes and voids it. Missing for whoever has no such page. */
  onOpenCreditOrder?: (credit: StoreRow) => void;
  /** Opens who has reserved a table and who waits for one. Missing where nobody here receives guests. */
  onReceiveGuests?: () => void;
  /** Opens the form for a new product, with the code that no product has, or with "__new__". */
  onOpenFullProductCreate: (code: string) => void;
  /** Opens the store's settings of the card surcharge. Missing for whoever may not change them. */
  onOpenCardSurchargeConfig?: () => void;
  /** Opens the warehouse's address in the store's settings. Missing for whoever may not change it. */
  onEditShippingOrigin?: () => void;
  /** Records the next sale under this day, given as YYYY-MM-DD. It holds until the sale is made, or the day cleared. */
  onSetBackdatedSaleDate: (date: string) => void;
  onClearBackdatedSaleDate: () => void;
  /** Ends the request to change an order: it is changed, or nobody wants to change it any more. */
  onOrderEditRequestResolved: (orderId: string) => void;
  /** Reads what buyers have sent again, and gives how many of them wait. It rejects when the cloud can't be read. */
  onRefreshCatalogOrders: () => Promise<number>;
  /** Takes a buyer's order out of the inbox at once, before the cloud knows. */
  onCatalogOrderDeleted: (orderId: string) => void;
  /** Shows a buyer's order as it is now. Changed fields are enough. */
  onCatalogOrderUpdated: (order: StoreRow) => void;
  /** Ends the request with this nonce to open the inbox. One that came later stays. */
  onCatalogInboxOpenRequestConsumed: (nonce: number) => void;
  /** Ends the request for a dialog: it is open. */
  onRequestedDialogOpened: () => void;
  /** Ends the request to sell an invoice, which comes into the cart now. False where it was taken before. */
  onInvoiceCartTaken: (taken: InvoiceCart) => boolean;
  /** Shows what the cloud has answered about a check that was paid, and gives the till back to its sale. */
  onRestaurantSettlementCompleted: (answer: Fields) => void;
  /** Leaves the check as it was, for whoever handed it over. */
  onRestaurantSettlementDropped: () => void;
  /** Ends the request to connect an account at 99Envios: somebody is asked for it now. */
  onEnvios99ConnectOpened: () => void;
  onEnvios99AccountConnected: (storeId: string, emailMasked: string) => void;
  /** Saves all campaigns as they are to be. It rejects when they weren't saved. */
  onPromotionCampaignsChange: (
    campaigns: readonly PromotionCampaign[],
    options: { publishCatalog: boolean; offersTitle: string },
  ) => Promise<void>;
  /** For restaurants that serve at tables. */
  tableService: TableService;
  onPersistCustomer: (customer: Partial<CustomerRecord>) => Promise<CustomerRecord>;
  /** Keeps money that moved. It rejects when the device couldn't. */
  onPersistFinance: (record: FinanceRecord) => Promise<unknown>;
  /** Keeps what changed of made-to-order work. It rejects when the device couldn't. */
  saveCustomOrderLocalFirst: (save: { order: StoreRow; customOrder: Fields }) => Promise<unknown>;
}

export interface PosShell {
  data: PosData;
  settings: PosSettings;
  actions: PosActions;
}
