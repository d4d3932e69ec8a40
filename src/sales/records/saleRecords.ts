import type { CreditPayment } from "../../core/rules/orderState";
import type { CustomerRecord } from "../../customers/customerRecord";
import type { InventoryPlanEntry } from "../../goods/stock/inventoryPlan";
import type { LocalFirstRecordState } from "../../local-first/outboxTypes";
import type { FormAnswerRow } from "./formAnswers";
import type { PaymentAllocation } from "./mixedPayment";
import type { BusinessDates } from "./operationalDate";
import type { PaymentWallet } from "./paymentWallet";
import type { SaleItem } from "./saleItems";

/** Which account a payment went to. Absent where the method has none, such as cash on delivery. */
export interface PaymentRouting {
  financeWalletId: string;
  paymentWalletId: string;
  financeWalletName: string;
  financeWalletSnapshot: Pick<
    PaymentWallet,
    "id" | "name" | "method" | "color" | "iconLabel" | "imageDataUrl" | "imageUrl"
  >;
  paymentRouting: { financeWalletId: string; financeWalletName: string; paymentMethod: string };
}

/** What every sale, order and store credit says of itself. Amounts are in the store's currency, times in ISO 8601. */
interface TransactionRecord extends BusinessDates, Partial<PaymentRouting> {
  id: string;
  storeId: string;
  /** The code that people read and say. */
  orderNumber: string;
  /** The number by which a buyer of the catalog knows their order and asks the store about it. */
  buyerOrderNumber?: string;
  createdAt: string;
  updatedAt: string;
  customerId: string;
  customerName: string;
  customerSnapshot: CustomerRecord | null;
  /** What the buyer answered to the store's own questions. */
  formAnswers?: FormAnswerRow[];
  items: SaleItem[];
  subtotal: number;
  discountPercent: number;
  discountAmount: number;
  promotionCampaign: object | null;
  /**
   * Whether the store pays the shipping: for this sale alone, as for every one, or not at all. Older records know only the
   * first, and hold null otherwise.
   */
  freeShippingAdjustment?: { source: "order" | "store" | "none" } | null;
  extraProfitAmount: number;
  total: number;
  profileId: string;
  profileNameSnapshot: string;
  sellerId: string;
  sellerName: string;
  clientMutationId?: string;
  localFirst?: LocalFirstRecordState;
  editedAt?: string;
  editedByProfileId?: string;
  editedByProfileName?: string;
  editCount?: number;
}

interface ShippingCharge {
  enabled: boolean;
  amount: number;
  /** The carrier's part of the price, what the store earns on it, and what it pays itself. */
  providerAmount: number;
  extraProfitAmount: number;
  productDiscountAmount: number;
  city: string;
}

interface PaidTransaction {
  paymentMethod: string;
  /** The shares of a mixed payment. */
  paymentBreakdown: PaymentAllocation[];
  cardSurchargePercent: number;
  cardSurchargeAmount: number;
}

export interface SaleRecord extends TransactionRecord, PaidTransaction {
  /** When it was sold by the cloud's clock; missing where the till's own clock was right. */
  soldAt?: string;
  /** The shift's id, or "general" without one. */
  shiftId: string;
  pendingDiscountRequestId: string;
  /** With the carrier's name where one quoted the parcel. */
  shipping: ShippingCharge & { carrierName?: string };
  electronicInvoice: { requested: boolean; provider: string; status: string; feeCOP: number };
  /** The same as `orderNote`. Older sales have neither, and leave the note to their order. */
  note?: string;
  orderNote?: string;
  status?: string;
  /** The id of a changed sale itself. */
  originalSaleId?: string;
  /** `CashChange`s; missing while the sale's cash is what was paid at first. */
  cashChanges?: unknown[];
  /** The turn whose drawer gave the money of a voided sale back; "general" where that was none. */
  canceledShiftId?: string;
  /** The administrators' approval by which its cashier changed it. */
  editAuthorizationId?: string;
  /** True for a sale typed in one line, in a store without inventory. */
  manualMode?: true;
}

/** What the shop still has to do or to hand over. */
export interface OrderRecord extends TransactionRecord, PaidTransaction {
  source: string;
  sourceType?: "order" | "layaway";
  sourceId?: string;
  status: string;
  paymentStatus: string;
  /** The sale that the order belongs to; empty without one. */
  saleId: string;
  catalogOrderId: string;
  shipping: ShippingCharge & {
    origin: object | null;
    envios99: object | null;
    quoteSnapshot: object | null;
    quoteExpiresAt: string;
  };
  note?: string;
  orderNote?: string;
  customOrder?: object | null;
  downPayment?: number;
  paidAmount?: number;
  pendingAccountingAmount?: number;
  madeToOrderDownPayment?: MadeToOrderDownPayment;
  /** The shift that took the advance. A `shiftId` would put the whole later sale into that drawer. */
  advanceShiftId?: string;
  inventoryDispatch?: object;
  layawayId?: string;
  layawayPaidAmount?: number;
  /** The time of the last payment, or an empty text. Orders of older versions don't say. */
  layawayLastPaidAt?: string;
  /** Which account got each payment. */
  layawayTransfers?: CreditPayment[];
  layawayRemainingBalance?: number;
  layawayDueDate?: string;
  reminderDates?: string[];
  paidAt?: string;
  settledByOrderEdit?: boolean;
  /** True for a void order that its carrier had collected before the parcel came back: the store still gets that money. */
  collectedByCarrier?: boolean;
}

interface MadeToOrderDownPayment {
  enabled: true;
  amount: number;
  remainingAmount: number;
  pendingAccountingAmount: number;
  status: "pending_balance" | "paid";
  initialFinanceId?: string;
  createdAt: string;
  updatedAt: string;
}

/** A sale on store credit. The shop sees it as an order too, written together with it. */
export interface LayawayRecord extends TransactionRecord {
  layawayId: string;
  orderId: string;
  status: "paid" | "con_saldo";
  paymentStatus: "paid" | "partial" | "pending";
  customerPhone: string;
  shipping: ShippingCharge;
  downPayment: number;
  paidAmount: number;
  payments: LayawayPayment[];
  remainingBalance: number;
  installments: number;
  installmentValue: number;
  dueDate: string;
  nextDueDate: string;
  reminderDates: string[];
  paymentFrequency: string;
  /** False if no stock was taken when it was made. */
  stockAdjusted: boolean;
  paidAt?: string;
  settledByOrderEdit?: boolean;
  note?: string;
  orderNote?: string;
}

interface LayawayPayment {
  amount: number;
  date: string;
  note: string;
  receivedBy: string;
  clientMutationId?: string;
  localFirst?: true;
}

/** What was paid in advance for something made to order: money that the store holds and hasn't earned yet. */
export interface DownPaymentFinanceRecord {
  id: string;
  storeId: string;
  type: "capital";
  withdrawalType: "capital";
  balanceType: "capital";
  financeDirection: "income";
  transactionType: "income";
  operationType: "income";
  category: "made_to_order_down_payment";
  amount: number;
  note: string;
  description: string;
  date: string;
  createdAt: string;
  updatedAt: string;
  orderId: string;
  orderNumber: string;
  profileId: string;
  profileName: string;
  profileNameSnapshot: string;
  localFirst?: LocalFirstRecordState;
}

/** What the cart was loaded from, and what must be gone once it is sold. */
export interface SaleCleanupRefs {
  savedCartId: string;
  /** True if the cloud had the saved cart when it was charged: another till may have charged it too. */
  isSavedCartShared?: boolean;
  /** The state in which it was charged; empty where it isn't known which one the cloud had. */
  savedCartState?: string;
  /** The approval of its prices that lies beside the saved cart; empty without one. */
  cartApprovalId?: string;
  discountRequestId: string;
  catalogOrderId: string;
  catalogOrderIds: string[];
  catalogOrderMode: "form" | "order";
  publicFormIds: string[];
}

/** One sale on its way to the cloud, with everything that it changes. */
export interface PosOutboxPayload {
  transactionType: "sale" | "order" | "layaway";
  sale?: SaleRecord | null;
  order?: OrderRecord | null;
  layaway?: LayawayRecord;
  finance?: DownPaymentFinanceRecord | null;
  itemsToSell: SaleItem[];
  inventoryPlan: InventoryPlanEntry[];
  cleanup?: SaleCleanupRefs;
}
