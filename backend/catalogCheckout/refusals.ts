import type { GoodsLack } from "../../src/catalog/storefront/checkout/checkoutRecords";
import { ServiceError } from "../errors";

/** The reasons for refusing a buyer's order. Pages recognise a reason by its code, and show its message. */
const REASONS = {
  closed: "catalog_orders_closed",
  cart: "catalog_cart_changed",
  /** Something is missing about who buys. The cart is as it was. */
  buyer: "catalog_buyer_unknown",
  stock: "catalog_stock_unavailable",
  promotion: "catalog_promotion_unavailable",
  payment: "catalog_payment_unavailable",
  /** The order costs more than the buyer has read. */
  price: "catalog_price_changed",
  delivery: "catalog_delivery_unavailable",
  /** No carrier takes the parcel, or the store works with none. The buyer settles the delivery with the store. */
  noCarrier: "catalog_shipping_options_empty",
  /** None of the carriers that the store prefers takes the parcel. */
  preferredCarrier: "catalog_shipping_preferred_carrier_unavailable",
  collectingCarrier: "catalog_shipping_cod_carrier_unavailable",
  /** The carriers gave no answer. Trying again may help. */
  quote: "catalog_shipping_quote_failed",
  baseExpired: "catalog_shipping_base_quote_expired",
  baseUnknown: "catalog_shipping_base_selection_invalid",
  otherCart: "catalog_shipping_cart_changed",
} as const;

/** Refuses an order. With `lack`, the page corrects its catalog, which was published when the store had more. */
export function refuseOrder(reason: keyof typeof REASONS, message: string, lack?: GoodsLack): ServiceError {
  return new ServiceError("FAILED_PRECONDITION", message, { code: REASONS[reason], ...lack });
}
