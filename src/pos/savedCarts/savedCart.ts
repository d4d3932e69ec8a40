import { isRecord, readTexts } from "../../core/rules/cloudValues";
import { roundMoney } from "../../core/rules/money";
import { subtractAmount, sumPrices, toAmount, withoutDust } from "../../core/rules/recordAmounts";
import { asArray, toText } from "../../core/rules/text";
import { type CustomerRecord, readCustomer } from "../../customers/customerRecord";
import { dropPendingMarks } from "../../local-first/recordStamps";
import type { SaleItem } from "../../sales/records/saleItems";

/**
 * A cart that was put aside, with all that it held: by whoever charges it later, or by a seller for the cashier. What
 * earlier versions have stored lacks some of it.
 */
export interface SavedCart {
  id: string;
  storeId?: string;
  /** The profile that saved it. */
  profileId?: string;
  profileName?: string;
  sentByProfileId?: string;
  sentByProfileName?: string;
  name?: string;
  customerId?: string;
  customerName?: string;
  customerSearch?: string;
  customerSnapshot?: CustomerRecord | null;
  cartItems?: SaleItem[];
  /** The buyer's order that it came from. */
  sourceCatalogOrderId?: string;
  sourceCatalogOrderKey?: string;
  /** The approved request for its discount, which is sold with it. */
  discountRequestId?: string;
  status?: string;
  source?: string;
  sentToCashier?: boolean;
  sentToCashierAt?: string;
  /** What the customer was to pay when the cart was put aside. Older ones lack it. */
  total?: number;
  /** True if it is kept on this device, whether or not the cloud has it too. */
  localOnly?: boolean;
  /** The cloud has it as it is here. */
  cloudSynced?: boolean;
  /** When the cloud took it last, perhaps in an earlier state; empty for what only this device knows. */
  syncedAt?: string;
  /** States that this device has sent without an answer, or changed without a network. */
  earlierStates?: string[];
  /** When it was first saved, and last changed. */
  date?: string;
  createdAt?: string;
  updatedAt?: string;
  [field: string]: unknown;
}

const TEXTS = [
  ...(["name", "customerId", "customerName", "profileId", "profileName", "sentByProfileId"] as const),
  ...(["sentByProfileName", "sentToCashierAt", "date", "createdAt", "updatedAt"] as const),
];

/** Reads a cart from the cloud. Everybody in the store may write one. */
export function readSavedCart(cart: SavedCart): SavedCart {
  const { customerSnapshot } = cart;
  return {
    ...readTexts(cart, TEXTS),
    customerSnapshot: isRecord<CustomerRecord>(customerSnapshot) ? readCustomer(customerSnapshot) : null,
    cartItems: asArray(cart.cartItems).filter(isRecord),
  };
}

/** Reads a cart as the cloud has it. */
export const readSharedCart = (cart: SavedCart): SavedCart => ({
  ...dropPendingMarks(readSavedCart(cart)),
  localOnly: false,
  cloudSynced: true,
});

export function isSentToCashier({ status, sentToCashier, source }: SavedCart): boolean {
  return status === "sent_to_cashier" || sentToCashier === true || source === "seller_to_cashier";
}

/** Other devices can charge it, as it is or as it was. */
export function isSharedCart({ cloudSynced, syncedAt }: SavedCart): boolean {
  return cloudSynced === true || Boolean(syncedAt);
}

/** Lists the states of the cart that this device has seen, by the time of their change. */
export function listSeenStates({ earlierStates, syncedAt, updatedAt }: SavedCart): string[] {
  return [...new Set([...asArray(earlierStates), syncedAt, updatedAt].map(toText).filter(Boolean))];
}

/** What the customer was told, as far as the cart remembers it: otherwise its goods, with what was taken off or added. */
export function getSavedCartTotal({ total, cartItems, discountPercent, extraProfitAmount }: SavedCart): number {
  if (total !== undefined) return toAmount(total);
  const goods = sumPrices(
    asArray(cartItems).map(({ price, quantity }) => ({ price: toAmount(price), quantity: toAmount(quantity) })),
  );
  const reduced = subtractAmount(goods, roundMoney((goods * toAmount(discountPercent)) / 100));
  return withoutDust(reduced + toAmount(extraProfitAmount));
}
