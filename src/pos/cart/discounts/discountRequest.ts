import { isRecord, readTexts } from "../../../core/rules/cloudValues";
import { toNumber, withoutDust } from "../../../core/rules/recordAmounts";
import type { StoreRow } from "../../../core/rules/storeRow";
import { asArray } from "../../../core/rules/text";
import type { CustomerRecord } from "../../../customers/customerRecord";
import type { SaleItem } from "../../../sales/records/saleItems";

/** A cashier asks for a larger discount than they may give. The cart waits in it for the answer. */
export interface DiscountRequest {
  id: string;
  storeId: string;
  status: "pending" | "approved" | "rejected";
  cashierId: string;
  cashierName: string;
  /** A customer, a restaurant's table or bill, or "anonymous". */
  customerId: string;
  customerName: string;
  customerPhone: string;
  customerDocument: string;
  customerSnapshot: CustomerRecord | null;
  cartItems: SaleItem[];
  /** The cart was taken from the saved ones, where it stays until it is sold. */
  savedCartId?: string;
  /** The states of that saved cart which whoever asked had seen. Older requests lack them. */
  savedCartStates?: string[];
  /** The buyer's order in the cart: it waits in the inbox until it is sold. */
  catalogOrder?: StoreRow | null;
  orderNote?: string;
  /** How the customer pays, and what in advance, as in a cart that is put aside. Older requests lack it. */
  paymentMethod?: string;
  downPaymentOrderDraft?: string;
  subtotal: number;
  totalCOGS: number;
  /** A percentage, like the approved discount. */
  requestedDiscount: number;
  shipping: {
    enabled: boolean;
    amount: number;
    providerAmount: number;
    extraProfitAmount: number;
    productDiscountAmount: number;
    city: string;
    /** The carrier's offer that was chosen. */
    envios99?: object | null;
  };
  date: string;
  updatedAt?: string;
  /** 0 for what was rejected; missing until somebody has decided. */
  approvedDiscount?: number;
  approvedBy?: string;
  approvedAt?: string;
  rejectedBy?: string;
  rejectedAt?: string;
  [field: string]: unknown;
}

/** Reads a request. Everybody in the store may write one. */
export function readDiscountRequest(request: DiscountRequest): DiscountRequest {
  const { cartItems } = request;
  return {
    ...readTexts(request, ["status", "cashierId", "cashierName", "customerId", "customerName", "approvedBy"]),
    ...(cartItems !== undefined && { cartItems: asArray(cartItems).filter(isRecord) }),
  };
}

/** The percentage that the sale gets. */
export function getApprovedPercent({ approvedDiscount, requestedDiscount }: DiscountRequest): number {
  return toNumber(approvedDiscount ?? requestedDiscount);
}

/** The price of the goods in the request, whatever total is stored beside them. */
export function getRequestedSubtotal({ cartItems, subtotal }: DiscountRequest): number {
  const items = asArray(cartItems);
  if (items.length === 0) return toNumber(subtotal);
  return withoutDust(items.reduce((sum, { price, quantity }) => sum + toNumber(price) * toNumber(quantity), 0));
}

/** The requests of one profile, with their answers. */
export function listOwnDiscountRequests(
  requests: readonly DiscountRequest[],
  profile: { id: string } | null,
): DiscountRequest[] {
  return requests.filter(({ cashierId }) => cashierId === profile?.id);
}
