import { createStore, type StoreApi } from "zustand";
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
import type { PosShell } from "./posShell";

/** How store credit is paid back, as it is typed. */
export interface CreditDetails {
  downPayment: string;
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

/** Tells a sale from every other. Its code and its time are those of the first try to record it; empty before. */
export interface SaleIdentity {
  mark: string;
  orderNumber: string;
  startedAt: string;
  /** It was sent to the cloud, which may have it: the answer hasn't come, or got lost. */
  isUnanswered?: boolean;
  /** What the cart was to make of an earlier record. Asked for anything else, it is another change. */
  change?: string;
}

/** What a reload must not lose: the draft holds these fields, under the same names. */
export interface CartFields {
  identity: SaleIdentity | null;
  cart: CartLine[];
  /** Whether campaign prices apply to what is added from now on; empty until somebody was asked. */
  cartCampaignDecision: "" | "apply" | "skip";
  customerSearch: string;
  selectedCustomer: CustomerRecord | null;
  paymentMethod: string;
  /** Applied to the sale. */
  paymentBreakdown: SplitPaymentRow[];
  /** The chosen account for transfers. */
  financeWalletId: string;
  discountPercent: number;
  extraProfitAmount: number;
  loadedDiscountRequestId: string;
  loadedSavedCartId: string;
  loadedCatalogOrderId: string;
  /** The buyer's order in the cart, as it was when it came in: its own record may be gone by now. */
  loadedCatalogOrder: StoreRow | null;
  savedCartName: string;
  orderNote: string;
  downPaymentOrderDraft: string;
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
}

/** What the cart would cost to send if it were paid before. Nobody compares while the sale has none. */
export interface AdvancePaymentQuoteState {
  /** Of the cart that it is compared with. */
  cartSignature: string;
  loading: boolean;
  errorMessage: string;
  snapshot: Envios99QuoteSnapshot | null;
}

export type PosDialog =
  | "mixed-payment"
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
  | "scanner";

/** A receipt with all that it says, and the order that it is for. */
export interface ReceiptJob extends ReceiptPrintRequest {
  orderNumber: string;
}

/** One sale being made. Each feature that shows something only it needs keeps that in its own component. */
export interface PosSaleState extends CartFields {
  /** The menu's category; empty for all. */
  selectedCategory: string;
  productSearch: string;
  isProductSearchOpen: boolean;
  prompt: CartPrompt | null;
  /** One of the sale's own dialogs; what it asks for is kept inside it until it is answered. */
  dialog: PosDialog | null;
  /** It was read, and no product has it: somebody is asked what it stands on. */
  unknownCode: string;
  /** What the quotation offers beside cash on delivery. */
  advancePayment: AdvancePaymentQuoteState | null;
  /** What somebody counts in the drawer at the end of a turn, as it is typed: they may look something up in between. */
  countedCash: string;
  /** What is written to an administrator, by the transaction that it is about. It outlasts a list closed by mistake. */
  adjustmentDrafts: { [transactionId: string]: AdjustmentDraft | undefined };
  /** Somebody is asked whether to print it. The sale itself is done, and its cart gone. */
  pendingReceipt: ReceiptJob | null;
  /** It was just recorded with something to make, and somebody is asked for the details. */
  customOrderFollowUp: OrderRecord | null;
  /** A commit runs: nothing else may sell. */
  isProcessing: boolean;
  isCreditApplied: boolean;
  /** Whoever sets up no credit after all pays in this way. */
  methodBeforeCredit: string;
  /** Restaurants: at the table, or at the counter. */
  serviceMode: "table" | "counter";
  /** It was found on the device, and nobody was told yet. */
  isDraftRestored: boolean;
  /** It was sent to the administrators, who may have it: the answer got lost. */
  unansweredDiscountRequest: DiscountRequest | null;
  /** What carriers ask for the cart's parcel; null while nobody is asking. */
  cartQuote: CartShippingQuoteState | null;
  /** Before a quote had the money collected at the door; empty otherwise. */
  methodBeforeCollection: string;
  /** It was just sold with a carrier's offer, and its guide can be asked for. */
  guideOffer: OrderRecord | null;
  /** The store's own account at 99Envios is being connected, or made first. */
  shippingAccountWindow: "" | "connect" | "create";
  /** The discount that gives the shipping back, and what it took the place of. */
  freeShippingDiscount: FreeShippingDiscount | null;
  /** Somebody is asked about an order before it comes into the cart. */
  catalogOrderQuestion: CatalogOrderQuestion | null;
  /** Which of the buyers' orders the inbox shows first: its id or its number. */
  highlightedCatalogOrderId: string;
  /** The carts that were put aside on this device. */
  deviceSavedCarts: SavedCart[];
  /** Those of the whole store, as far as the cloud was asked for them since the screen opened. */
  cloudSavedCarts: SavedCart[];
}

/** With an id for each thing that it can ask for: sent again after a lost answer, it is still the same request. */
export interface AdjustmentDraft {
  observation: string;
  edit: string;
  delete: string;
}

interface FreeShippingDiscount {
  percent: number;
  replacedPercent: number;
  /** It was worked out for this cart and this price. */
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

/** Whoever closes the form has decided against that customer: the next one begins with an empty form. */
export const closedCustomerForm = { quickCustomerOpen: false, quickCustomer: emptyQuickCustomer };

/** What every commit, and "clear", leave behind. */
export const clearedCart = {
  identity: null,
  cart: [],
  cartCampaignDecision: "",
  customerSearch: "",
  selectedCustomer: null,
  paymentMethod: "Efectivo",
  paymentBreakdown: [],
  discountPercent: 0,
  extraProfitAmount: 0,
  loadedDiscountRequestId: "",
  loadedSavedCartId: "",
  loadedCatalogOrderId: "",
  loadedCatalogOrder: null,
  catalogOrderQuestion: null,
  orderNote: "",
  downPaymentOrderDraft: "",
  hasShipping: false,
  shippingAmount: "",
  cartFreeShippingEnabled: false,
  cashReceived: "",
  requiresElectronicInvoice: false,
  fiadoDetails: emptyCreditDetails,
  editingLayaway: null,
  shippingQuoteSnapshot: null,
  prompt: null,
  dialog: null,
  advancePayment: null,
  cartQuote: null,
  methodBeforeCollection: "",
  isProcessing: false,
  isCreditApplied: false,
  isDraftRestored: false,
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
  unknownCode: "",
  countedCash: "",
  adjustmentDrafts: {},
  methodBeforeCredit: "Efectivo",
  serviceMode: "counter",
  pendingReceipt: null,
  customOrderFollowUp: null,
  guideOffer: null,
  highlightedCatalogOrderId: "",
  deviceSavedCarts: [],
  cloudSavedCarts: [],
  shippingAccountWindow: "",
};

export function createPosSaleStore(initial: Partial<PosSaleState> = {}): PosSaleStore {
  return createStore<PosSaleState>(() => ({ ...newSale, ...initial }));
}
