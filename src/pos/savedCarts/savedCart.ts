import { asArray } from "../../core/rules/text";
import type { CustomerRecord } from "../../customers/customerRecord";
import type { SaleItem } from "../records/saleItems";

/**
 * A cart that was put aside, with all that it held: by whoever charges it later, or by a seller for the cashier. What
 * earlier versions have stored lacks some of it.
 */
export interface SavedCart {
  id: string;
  storeId?: string;
  /** Who saved it. */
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
  status?: string;
  source?: string;
  sentToCashier?: boolean;
  sentToCashierAt?: string;
  /** Kept on this device, whether or not the cloud has it too. */
  localOnly?: boolean;
  /** The cloud has taken it: other devices can charge it. */
  cloudSynced?: boolean;
  /** When it was first saved, and last changed. */
  date?: string;
  createdAt?: string;
  updatedAt?: string;
  [field: string]: unknown;
}

export function isSentToCashier({ status, sentToCashier, source }: SavedCart): boolean {
  return status === "sent_to_cashier" || sentToCashier === true || source === "seller_to_cashier";
}

export function getSavedCartTotal({ cartItems }: SavedCart): number {
  return (asArray(cartItems) as SaleItem[]).reduce((sum, { price, quantity }) => sum + price * quantity, 0);
}
