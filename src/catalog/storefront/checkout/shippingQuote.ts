import { toFields } from "../../../core/rules/cloudValues";
import { toAmount } from "../../../core/rules/recordAmounts";
import { toText } from "../../../core/rules/text";
import type { CheckoutShippingOption, ShippingOptionsAnswer } from "./checkoutRecords";

/** The carrier's offer that the buyer's order uses. */
export interface ShippingSelection {
  quoteId: string;
  optionId: string;
  expiresAt: string;
}

/** Shown when the buyer's place is unknown. Only they can correct it. */
export const UNKNOWN_PLACE = "Confirma una ciudad y departamento validos para calcular el envio.";

export const NO_SHIPPING: ShippingSelection = { quoteId: "", optionId: "", expiresAt: "" };

export const isSelected = ({ quoteId, optionId }: ShippingSelection) => quoteId !== "" && optionId !== "";

/**
 * Selects the first offer, because buyers don't choose a carrier. On a device whose clock is ahead, a new offer seems
 * to have expired. Its expiry is then left empty, and only the cloud decides about it.
 */
export function selectFirst({ quoteId, expiresAt, options }: ShippingOptionsAnswer): ShippingSelection {
  return {
    quoteId: quoteId || "",
    optionId: options[0]?.id ?? "",
    expiresAt: isQuoteExpiring(expiresAt) ? "" : expiresAt,
  };
}

export const hasRunOut = ({ expiresAt }: ShippingSelection) => expiresAt !== "" && isQuoteExpiring(expiresAt);

/** Reads the options from the cloud or from this device. Those without a price are dropped. */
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

/** An offer that ends within this time counts as expired, because it could end while the buyer presses the button. */
const EXPIRY_MARGIN_MS = 15_000;

export function isQuoteExpiring(expiresAt: string, now = Date.now()): boolean {
  const end = Date.parse(expiresAt);
  return Number.isNaN(end) || end <= now + EXPIRY_MARGIN_MS;
}
