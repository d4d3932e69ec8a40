import type { Fields } from "../../core/rules/cloudValues";
import type { TeamProfile } from "../../core/rules/profiles";
import type { StoreRow } from "../../core/rules/storeRow";
import type { AuthorizationEvent, AuthorizationLog } from "../../customers/authorizations/authorizationLog";
import type { CustomerRecord } from "../../customers/customerRecord";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { InventoryPlanEntry } from "../../goods/stock/inventoryPlan";
import type { OrderNotice } from "../../notifications/eventTargets";
import type { CustomOrderStatus } from "../../sales/customOrders/customOrderStatuses";
import type { ReceiptPrintSettings } from "../../sales/receipts/receipt";
import type { CartLine } from "../../sales/records/cartLine";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import type { DownPaymentFinanceRecord, LayawayRecord, OrderRecord, SaleRecord } from "../../sales/records/saleRecords";
import type { Notification } from "../../ui/feedback/notification";
import type { DiscountRequest } from "../cart/discounts/discountRequest";
import type { PromotionCampaign } from "../promotions/promotionCampaigns";

/** What the store has. The lists are replaced when they change, never changed in place. */
export interface PosData {
  activeInventory: readonly InventoryProduct[];
  activeCustomers: readonly CustomerRecord[];
  /** Those that count. */
  storeSales: readonly StoreRow[];
  /** Of all the account's stores, with those that were voided: for who looks for a few of them. */
  allSales: readonly StoreRow[];
  storeFinances: readonly StoreRow[];
  orders: readonly StoreRow[];
  layaways: readonly StoreRow[];
  discountRequests: readonly DiscountRequest[];
  shifts: readonly StoreRow[];
  /** False while a device that has none yet is still looking for them. */
  areShiftsKnown: boolean;
  authorizationLogs: readonly AuthorizationLog[];
  /** What buyers have sent and nobody has sold or turned down. Somebody's form can be in it twice: both are dealt with. */
  catalogOrders: readonly StoreRow[];
  /** Somebody tapped the notice of it. */
  catalogInboxOpenRequest: CatalogInboxOpenRequest | null;
  /** Another page wants it changed here. */
  orderEditRequest: OrderEditRequest | null;
  /** A scanned invoice that is to be sold. */
  invoiceCart: InvoiceCart | null;
  /** When another page asked to connect the store's account at 99Envios here; 0 while nobody does. */
  envios99ConnectRequestedAt: number;
}

export interface CatalogInboxOpenRequest {
  /** Another one for each tap. */
  nonce: number;
  /** Of what the notice told; empty without one. */
  orderId: string;
}

/** An order that goes back into the cart to be changed. */
export interface OrderEditRequest {
  requestedAt: string;
  order: StoreRow;
  /** What is loaded in its place, such as the sale that it became. */
  transaction?: StoreRow | null;
}

/** An order that was just sold, and is to be sent at once. */
export interface AutoGuideRequest {
  orderId: string;
  orderNumber: string;
  /** In milliseconds. */
  requestedAt: number;
}

/** What a scanned invoice brings to the cart. Nobody has sold it yet. */
export interface InvoiceCart {
  documentNumber: string;
  lines: CartLine[];
}

export interface PosSettings {
  activeStoreId: string;
  shippingOwnerUid: string;
  storeName: string;
  storeAddress: string;
  /** An address or a data address; empty without one. */
  storeLogo: string;
  /** Every place where it may lie, for a drawing that needs the picture itself. */
  storeLogoSources: readonly string[];
  receiptPrintSettings: ReceiptPrintSettings;
  selectedProfile: TeamProfile | null;
  /** A profile opens a turn before it sells. */
  cashierMode: boolean;
  /** The profile sells for a cashier, who takes the money. */
  sellerMode: boolean;
  restaurantMode: boolean;
  tableServiceEnabled: boolean;
  counterServiceEnabled: boolean;
  fiadosEnabled: boolean;
  inventoryEnabled: boolean;
  canCreateInventoryFromScan: boolean;
  cardSurchargeEnabled: boolean;
  cardSurchargePercent: number;
  scannerModeSetting: string;
  discountMaxVisible: number;
  discountStep: number;
  discountManualEnabled: boolean;
  cashierMaxDiscount: number;
  /** Restaurants decide whether there are discounts at all. */
  restaurantDiscountsEnabled: boolean;
  /** Labels of the methods that a restaurant accepts. */
  restaurantPaymentMethods: readonly string[];
  requireCustomerForShipping: boolean;
  freeShippingEnabled: boolean;
  envios99Enabled: boolean;
  /** As the store's record tells: carriers can be asked with an account of its own. */
  isEnvios99Connected: boolean;
  isOnline: boolean;
  /** Sales reach the cloud; otherwise they stay on this device. */
  cloudSyncEnabled: boolean;
  electronicInvoiceEnabled: boolean;
  invoiceProvider: string;
  /** Where parcels leave from. */
  shippingOrigin: object | null;
  photoAspectRatio: "1:1" | "3:4";
  customOrdersEnabled: boolean;
  /** The steps of what is made to order, as the store names them. */
  customOrderStatuses: readonly CustomOrderStatus[];
  promotionCampaigns: readonly PromotionCampaign[];
  promotionCampaignsEnabled: boolean;
  /** Above the offers in the public catalog. */
  promotionOffersTitle: string;
  /** The day that the next sale is recorded under, as YYYY-MM-DD; empty for today. */
  backdatedSaleDate: string;
}

interface CommittedTransaction {
  clientMutationId: string;
  storeId: string;
  /** It waits for the cloud. */
  syncAllowed: boolean;
  transactionType: "sale" | "order" | "layaway";
}

/** Where records go with a network only: somebody else has to agree, or to take over. */
type DirectCollection =
  | "shifts"
  | "authorization_logs"
  | "discount_requests"
  | "saved_carts"
  | "sales"
  | "orders"
  | "layaways"
  | "finances"
  | "inventory"
  | "customers";

/** What the sale screen asks of the application around it. */
export interface PosActions {
  showNotification: (
    text: string,
    type?: "success" | "error" | "warning" | "info",
    action?: Notification["action"],
  ) => void;
  onOpenOrders: () => void;
  /** The page of orders asks for the guide of what was just sold, as soon as it opens. */
  onAutoGenerateShippingGuide: (request: AutoGuideRequest) => void;
  /** Opens the form in which an order that is paid at the door is changed. */
  onEditOrderAtDoor: (order: OrderListEntry) => void;
  /** With the code that no product has, or "__new__". */
  onOpenFullProductCreate: (code: string) => void;
  /** The store's settings of the card surcharge, for whoever may change them. */
  onOpenCardSurchargeConfig: () => void;
  /** The warehouse's address in the store's settings, for whoever may change it. */
  onEditShippingOrigin: () => void;
  /** The next sale is recorded under this day, given as YYYY-MM-DD, until it is made or cleared. */
  onSetBackdatedSaleDate: (date: string) => void;
  onClearBackdatedSaleDate: () => void;
  /** The order that was asked for is changed, or nobody wants to change it any more. */
  onOrderEditRequestResolved: (orderId: string) => void;
  /** Reads what buyers have sent again, and gives how many of them wait. It rejects when the cloud can't be read. */
  onRefreshCatalogOrders: () => Promise<number>;
  /** It leaves the inbox at once, before the cloud knows. */
  onCatalogOrderDeleted: (orderId: string) => void;
  /** Changed fields are enough. */
  onCatalogOrderUpdated: (order: StoreRow) => void;
  /** With the request's nonce: one that came later stays. */
  onCatalogInboxOpenRequestConsumed: (nonce: number) => void;
  /** It comes into the cart now. False where it was taken before. */
  onInvoiceCartTaken: (taken: InvoiceCart) => boolean;
  /** Somebody is asked for the account now. */
  onEnvios99ConnectOpened: () => void;
  onEnvios99AccountConnected: (storeId: string, emailMasked: string) => void;
  /** All campaigns as they are to be. It rejects when they weren't saved. */
  onPromotionCampaignsChange: (
    campaigns: readonly PromotionCampaign[],
    options: { publishCatalog: boolean; offersTitle: string },
  ) => Promise<void>;
  onPersistCustomer: (customer: Partial<CustomerRecord>) => Promise<CustomerRecord>;
  /** Keeps what changed of made-to-order work. It rejects when the device couldn't. */
  saveCustomOrderLocalFirst: (save: { order: StoreRow; customOrder: Fields }) => Promise<unknown>;
  /** What the device has just stored, for the other pages to show. */
  onLocalInventoryPlanApplied: (inventoryPlan: readonly InventoryPlanEntry[]) => void;
  onLocalSaleCreated: (sale: SaleRecord) => void;
  onLocalOrderCreated: (order: OrderRecord) => void;
  onLocalLayawayCreated: (layaway: LayawayRecord) => void;
  onLocalFinanceCreated: (finance: DownPaymentFinanceRecord | StoreRow) => void;
  onLocalTransactionCommitted: (transaction: CommittedTransaction) => void;
  /** Reads what the cloud has changed of them. Its promise tells whether that was possible. */
  onRefreshRecords: (
    collection: "inventory" | "sales" | "orders" | "layaways" | "finances" | "authorization_logs",
  ) => unknown;
  /** The cloud has deleted them. */
  onRemoteInventoryProductsMissing: (productIds: string[]) => void;
  /**
   * Somebody has written them straight to the cloud, and it has taken them. Changed fields are enough. The reason is what
   * other devices are told.
   */
  onCloudRecordsWritten: (collection: DirectCollection, records: readonly StoreRow[], reason?: string) => void;
  onCloudRecordDeleted: (collection: DirectCollection, id: string, reason?: string) => void;
  /** Tells those who may decide it that something waits for them. */
  onAuthorizationRequested: (event: AuthorizationEvent) => unknown;
  /** Tells others in the store what runs out, and what happened to an order. */
  onInventoryThresholdNotification: (changes: readonly InventoryPlanEntry[], source?: string) => unknown;
  onOrderNotification: (notice: OrderNotice) => unknown;
  onCustomOrderNotification: (notice: OrderNotice) => unknown;
  onShippingNotification: (notice: OrderNotice) => unknown;
  /** The cloud has changes of this device, which the store's other devices don't know yet. */
  onRemoteOperationalModulesChanged: (modules: readonly string[], reason: string) => unknown;
}

export interface PosShell {
  data: PosData;
  settings: PosSettings;
  actions: PosActions;
}

/** The part of it that a change in the cloud needs, wherever somebody makes it. */
export interface CloudChangeShell {
  data: Pick<PosData, "activeInventory">;
  settings: Pick<PosSettings, "activeStoreId" | "shippingOwnerUid" | "selectedProfile" | "isOnline" | "restaurantMode">;
  actions: Pick<
    PosActions,
    | "onRemoteInventoryProductsMissing"
    | "onLocalInventoryPlanApplied"
    | "onLocalSaleCreated"
    | "onLocalOrderCreated"
    | "onLocalLayawayCreated"
    | "onLocalFinanceCreated"
    | "onRefreshRecords"
    | "onRemoteOperationalModulesChanged"
    | "onInventoryThresholdNotification"
    | "onOrderNotification"
    | "onCustomOrderNotification"
  >;
}
