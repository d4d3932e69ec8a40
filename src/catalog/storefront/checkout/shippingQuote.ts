import { toFields } from "../../../core/rules/cloudValues";
import { toAmount } from "../../../core/rules/recordAmounts";
import { toText } from "../../../core/rules/text";
import type { CheckoutShippingOption, ShippingOptionsAnswer } from "./checkoutRecords";

/** A carrier's offer that the buyer's order takes. */
export interface ShippingSelection {
  quoteId: string;
  optionId: string;
  expiresAt: string;
}

/** Only the buyer can mend it, in their data. */
export const UNKNOWN_PLACE = "Confirma una ciudad y departamento validos para calcular el envio.";

export const NO_SHIPPING: ShippingSelection = { quoteId: "", optionId: "", expiresAt: "" };

export const isSelected = ({ quoteId, optionId }: ShippingSelection) => quoteId !== "" && optionId !== "";

/**
 * The first offer is the one that is used: buyers choose no carrier. On a device whose clock is ahead, a new quote seems to be
 * over: there the cloud alone tells when it is.
 */
export function selectFirst({ quoteId, expiresAt, options }: ShippingOptionsAnswer): ShippingSelection {
  return {
    quoteId: quoteId || "",
    optionId: options[0]?.id ?? "",
    expiresAt: isQuoteExpiring(expiresAt) ? "" : expiresAt,
  };
}

export const hasRunOut = ({ expiresAt }: ShippingSelection) => expiresAt !== "" && isQuoteExpiring(expiresAt);

/** As the cloud or this device gives them. One without a price is none. */
export function normalizeShippingOptions(options: unknown): CheckoutShippingOption[] {
  if (!Array.isArray(options)) return [];
  return options
    .map(toFields)
    .map(({ id, carrierName, estimatedPrice, estimatedDelivery }) => ({
      id: toText(id).trim(),
      carrierName: toText(carrierName),
      estimatedPrice: toAmount(estimatedPrice),
      estimatedDelivery: toText(estimatedDelivery),
    }))
    .filter(({ id, estimatedPrice }) => id && estimatedPrice > 0);
}

/** One that ends while the buyer presses the button has ended. */
const EXPIRY_MARGIN_MS = 15_000;

export function isQuoteExpiring(expiresAt: string, now = Date.now()): boolean {
  const end = Date.parse(expiresAt);
  return Number.isNaN(end) || end <= now + EXPIRY_MARGIN_MS;
}
