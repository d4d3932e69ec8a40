import { createStore, type StoreApi } from "zustand";
import type { SplitPaymentMethod } from "../../core/rules/methodNames";
import type { StoreRow } from "../../core/rules/storeRow";
import type { CustomerForm } from "../../customers/customerEdit/customerForm";
import type { CustomerRecord } from "../../customers/customerRecord";
import type { ReceiptPrintRequest } from "../../sales/receipts/receipt";
import type { CartLine } from "../../sales/records/cartLine";
import type { SplitPaymentRow } from "../../sales/records/mixedPayment";
import type { OrderRecord } from "../../sales/records/saleRecords";
import type { Envios99QuoteSnapshot } from "../../shipping/quotes/quoteSnapshot";
import type { CartPrompt } from "../cart/cartOutcome";
import type { DiscountRequest } from "../cart/discounts/discountRequest";
import type { CatalogOrderQuestion } from "../inbox/catalogOrderQuestion";
import type { SavedCart } from "../savedCarts/savedCart";
import type { CartShippingQuoteState } from "../shipping/cartQuoteState";
import type { TableList, WaiterTicket } from "../tableService/tableService";
import type { PosShell } from "./posShell";

/** The terms of store credit, as they are typed. */
export interface CreditDetails {
  downPayment: string;
  downPaymentMethod: SplitPaymentMethod;
  installments: string;
  installmentValue: string;
  reminderDate: string;
  paymentFrequency: string;
}

/** The small form for a customer who isn't known yet. */
export type QuickCustomer = CustomerForm;

/** The committed sale, order or credit that is in the cart to be changed. */
export interface EditedTransaction {
  transactionKind: "sale" | "order" | "layaway";
  [field: string]: unknown;
}

/** Ids that tell one sale from every other. */
export interface SaleIdentity {
  mark: string;
  /** Number that the first try to record the sale gave it; empty before. */
  orderNumber: string;
  /** Time of the first try to record it; empty before. */
  startedAt: string;
  /** Whether the cloud may have the sale: it was sent, and the answer hasn't come or got lost. */
  isUnanswered?: boolean;
  /** Change that the cart was to make to an earlier record. Any other change is a sale with another identity. */
  change?: string;
}

/** Fields that must survive a reload. The draft stores them under the same names. */
export interface CartFields {
  identity: SaleIdentity | null;
  cart: CartLine[];
  /** Lines of the cart as they were loaded: while they are the cart's, they lie where they came from too. Null for others. */
  cartAsLoaded: CartLine[] | null;
  /** Answer to whether campaign prices apply to what is added from now on; empty until somebody was asked. */
  cartCampaignDecision: "" | "apply" | "skip";
  customerSearch: string;
  selectedCustomer: CustomerRecord | null;
  paymentMethod: string;
  /** Parts of a mixed payment, once they apply to the sale. */
  paymentBreakdown: SplitPaymentRow[];
  /** Account that a transfer goes to. */
  financeWalletId: string;
  discountPercent: number;
  extraProfitAmount: number;
  loadedDiscountRequestId: string;
  loadedSavedCartId: string;
  /** States of the saved cart that this device has seen; empty where it doesn't matter who has changed it since. */
  loadedSavedCartStates: string[];
  loadedCatalogOrderId: string;
  /** Buyer's order in the cart, as it was when it came in: its own record may be gone by now. */
  loadedCatalogOrder: StoreRow | null;
  savedCartName: string;
  orderNote: string;
  downPaymentOrderDraft: string;
  /** Payment method of the advance, which keeps its account when a carrier is to collect the rest; empty without one. */
  downPaymentMethod: string;
  hasShipping: boolean;
  shippingAmount: string;
  cartFreeShippingEnabled: boolean;
  cashReceived: string;
  requiresElectronicInvoice: boolean;
  fiadoDetails: CreditDetails;
  editingLayaway: EditedTransaction | null;
  quickCustomerOpen: boolean;
  quickCustomer: QuickCustomer;
  shippingQuoteSnapshot: object | null;
  /** Discount that gives the shipping back, and the one that it replaced. */
  freeShippingDiscount: FreeShippingDiscount | null;
  /** Ticket for a restaurant's kitchen that was sent, and whose answer hasn't come. */
  sentTicket: WaiterTicket | null;
}

/** What it would cost to send the cart if it were paid in advance. */
export interface AdvancePaymentQuoteState {
  /** Signature of the cart that was quoted. */
  cartSignature: string;
  loading: boolean;
  errorMessage: string;
  snapshot: Envios99QuoteSnapshot | null;
}

export type PosDialog =
  | "mixed-payment"
  | "guest-payment"
  | "transfer-account"
  | "card-surcharge"
  | "credit"
  | "down-payment"
  | "quotation"
  | "shipping-quote"
  | "manual-item"
  | "order-note"
  | "sale-date"
  | "client-edit"
  | "campaigns"
  | "close-turn"
  | "sale-value"
  | "discount-approval"
  | "save-cart"
  | "saved-carts"
  | "received-carts"
  | "catalog-orders"
  | "today-transactions"
  | "pending-approvals"
  | "table-order"
  | "table-service"
  | "scanner";

/** A receipt with all that it says, and the order that it is for. */
export interface ReceiptJob extends ReceiptPrintRequest {
  orderNumber: string;
}

/** One sale being made. Each feature that shows something only it needs keeps that in its own component. */
export interface PosSaleState extends CartFields {
  /** Category of the menu that is shown; empty for all. */
  selectedCategory: string;
  productSearch: string;
  isProductSearchOpen: boolean;
  prompt: CartPrompt | null;
  /** Open dialog of the sale. What somebody types there stays inside it until they confirm. */
  dialog: PosDialog | null;
  /** Scanned codes that no product has; a dialog asks for the product of the first. */
  unknownCodes: readonly string[];
  /** Articles that were read for this sale, and that the cart didn't take. */
  refusedArticles: readonly RefusedArticle[];
  /** Quote for sending the cart if it is paid in advance, beside cash on delivery; null while nobody compares them. */
  advancePayment: AdvancePaymentQuoteState | null;
  /** Cash counted at the end of a turn, as it is typed. It stays while they look something up in between. */
  countedCash: string;
  /** Unsent requests to an administrator, by the transaction that they are about. They outlast a list closed by mistake. */
  adjustmentDrafts: { [transactionId: string]: AdjustmentDraft | undefined };
  /** Receipt of the last sale, while a dialog asks whether to print it. The cart is gone by then. */
  pendingReceipt: ReceiptJob | null;
  /** Order just recorded with something to make, while a dialog asks for the details. */
  customOrderFollowUp: OrderRecord | null;
  /** Turn whose drawer settles what a changed sale costs more or less, where somebody has chosen it; null before. */
  settlingTurnId: string | null;
  /** Whether a sale is being recorded: nothing else may be sold meanwhile. */
  isProcessing: boolean;
  isCreditApplied: boolean;
  /** Payment method that comes back when somebody sets up no store credit after all. */
  methodBeforeCredit: string;
  /** The restaurant's way of serving this sale. */
  serviceMode: "table" | "counter";
  /** The way of serving before something came into the cart that is charged at once. */
  modeBeforeCharge: "table" | "counter";
  /** The restaurant's tables, as they were read last; null before. */
  staffTables: TableList | null;
  /** Table that is being served, and that the next ticket goes to. */
  serviceTableId: string;
  /** Seat that what is added now goes to; empty for the whole table. */
  currentSeat: string;
  /** Whether the cart was found on the device, as after a reload, or a colleague's sales. It may be another customer's. */
  isDraftRestored: boolean;
  /** Request for a discount that administrators may have: it was sent, and the answer got lost. */
  unansweredDiscountRequest: DiscountRequest | null;
  /** Carriers' prices for the cart's parcel; null while nobody asks for them. */
  cartQuote: CartShippingQuoteState | null;
  /** Cart that carriers were asked about, and didn't give a price for; null once they did. */
  unquotedCart: readonly CartLine[] | null;
  /** Payment method before a quote changed it to cash on delivery; empty otherwise. */
  methodBeforeCollection: string;
  /** Order just sold with a carrier's offer, while a dialog asks whether to make its guide. */
  guideOffer: OrderRecord | null;
  /** Order whose goods were exchanged once its parcel had left, while a dialog asks what the second parcel costs. */
  secondParcel: OrderRecord | null;
  /** Window in which the store's own account at 99Envios is connected or created; empty while it is closed. */
  shippingAccountWindow: "" | "connect" | "create";
  /** Question about a buyer's order before it comes into the cart. */
  catalogOrderQuestion: CatalogOrderQuestion | null;
  /** Id or number of the buyer's order that the inbox shows first. */
  highlightedCatalogOrderId: string;
  /** Carts that were put aside on this device. */
  deviceSavedCarts: SavedCart[];
  /** Carts put aside in the whole store, as far as the cloud was asked for them since the screen opened. */
  cloudSavedCarts: SavedCart[];
  /** Whether the cloud was asked for them. Until then other devices may have some. */
  hasReadCloudCarts: boolean;
}

/** An article whose code was read, and that the cart didn't take. */
export interface RefusedArticle {
  /** Id of its product; empty if no product has the code. */
  productId: string;
  /** What the notices call it: its name, or its code. */
  name: string;
  /** Units of its product that were in the cart then. */
  unitsBefore: number;
  /** Time at which it was read. */
  readAt: number;
}

/** A request to change or void a sale, as it is typed. */
export interface AdjustmentDraft {
  observation: string;
  /** Id of the request to change the sale: sent again after a lost answer, it is still the same request. */
  edit: string;
  /** Id of the request to void it. */
  delete: string;
}

export interface FreeShippingDiscount {
  percent: number;
  replacedPercent: number;
  /** Cart and price of the shipping that the percentage was worked out for. */
  cart: CartLine[];
  shippingTotal: number;
}

export type PosSaleStore = StoreApi<PosSaleState>;

/** The sale and what surrounds it, for actions: they read what is true when they run. */
export interface PosStores {
  sale: PosSaleStore;
  shell: StoreApi<PosShell>;
}

export const emptyCreditDetails: CreditDetails = {
  downPayment: "",
  downPaymentMethod: "Efectivo",
  installments: "1",
  installmentValue: "",
  reminderDate: "",
  paymentFrequency: "",
};

export const emptyQuickCustomer: QuickCustomer = {
  name: "",
  phone: "",
  document: "",
  email: "",
  address: "",
  neighborhood: "",
  city: "",
  department: "",
};

/** Closes the form for a new customer and empties it, since whoever closes it has decided against that customer. */
export const closedCustomerForm = { quickCustomerOpen: false, quickCustomer: emptyQuickCustomer };

/** The state after a sale was stored, or the cart was emptied. */
export const clearedCart = {
  identity: null,
  cart: [],
  cartAsLoaded: null,
  cartCampaignDecision: "",
  customerSearch: "",
  selectedCustomer: null,
  paymentMethod: "Efectivo",
  paymentBreakdown: [],
  discountPercent: 0,
  extraProfitAmount: 0,
  loadedDiscountRequestId: "",
  loadedSavedCartId: "",
  loadedSavedCartStates: [],
  loadedCatalogOrderId: "",
  loadedCatalogOrder: null,
  catalogOrderQuestion: null,
  orderNote: "",
  downPaymentOrderDraft: "",
  downPaymentMethod: "",
  hasShipping: false,
  shippingAmount: "",
  cartFreeShippingEnabled: false,
  cashReceived: "",
  requiresElectronicInvoice: false,
  fiadoDetails: emptyCreditDetails,
  editingLayaway: null,
  shippingQuoteSnapshot: null,
  sentTicket: null,
  currentSeat: "",
  prompt: null,
  dialog: null,
  advancePayment: null,
  cartQuote: null,
  unquotedCart: null,
  methodBeforeCollection: "",
  settlingTurnId: null,
  isProcessing: false,
  isCreditApplied: false,
  isDraftRestored: false,
  refusedArticles: [],
  unansweredDiscountRequest: null,
  freeShippingDiscount: null,
} satisfies Partial<PosSaleState>;

const newSale: PosSaleState = {
  ...clearedCart,
  financeWalletId: "",
  savedCartName: "",
  ...closedCustomerForm,
  selectedCategory: "",
  productSearch: "",
  isProductSearchOpen: false,
  unknownCodes: [],
  countedCash: "",
  adjustmentDrafts: {},
  methodBeforeCredit: "Efectivo",
  serviceMode: "table",
  modeBeforeCharge: "table",
  staffTables: null,
  serviceTableId: "",
  pendingReceipt: null,
  customOrderFollowUp: null,
  guideOffer: null,
  secondParcel: null,
  highlightedCatalogOrderId: "",
  deviceSavedCarts: [],
  cloudSavedCarts: [],
  hasReadCloudCarts: false,
  shippingAccountWindow: "",
};

export function createPosSaleStore(initial: Partial<PosSaleState> = {}): PosSaleStore {
  return createStore<PosSaleState>(() => ({ ...newSale, ...initial }));
}
