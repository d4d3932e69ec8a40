import { MOST_BASIS_POINTS } from "../../src/catalog/payments/checkoutMethods";
import {
  CARRIER_SLOTS,
  type CatalogPaymentAdjustment,
  type CatalogPaymentSettings,
  type PaymentAdjustments,
  SURCHARGE_ACKNOWLEDGEMENT_VERSION,
} from "../../src/catalog/payments/checkoutSettings";
import {
  type CatalogPaymentProvider,
  catalogPaymentProviders,
  takesSurcharge,
} from "../../src/catalog/payments/paymentProviders";
import { toFields } from "../../src/core/rules/cloudValues";
import { asArray } from "../../src/core/rules/text";
import { carrierBrands } from "../../src/shipping/carrierBrands";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readNumber, readText } from "../plainData";

const MOST_MINUTES = 7 * 24 * 60;

/**
 * Checks the settings that a store's screen sends, and returns them as they are saved. Throws with what the store has
 * to correct.
 */
export function readSettings(sent: PlainRecord, kept: CatalogPaymentSettings): CatalogPaymentSettings {
  const minutes = readNumber(sent, "transferReservationMinutes");
  return {
    checkoutEnabled: sent.checkoutEnabled === true,
    whatsappCheckoutEnabled: sent.whatsappCheckoutEnabled !== false,
    transferEnabled: sent.transferEnabled === true,
    shipping99Enabled: sent.shipping99Enabled === true,
    transferReservationMinutes:
      minutes >= 1 && minutes <= MOST_MINUTES ? Math.round(minutes) : kept.transferReservationMinutes,
    defaultMethodId: readText(sent, "defaultMethodId"),
    adjustments: readAdjustments(toFields(sent.adjustments), kept.adjustments),
    carrierPriorities: readCarriers(asArray(sent.carrierPriorities)),
  };
}

function readAdjustments(sent: PlainRecord, kept: PaymentAdjustments): PaymentAdjustments {
  const entries = catalogPaymentProviders.map((provider) => {
    const { id } = provider;
    return [id, takesSurcharge(id) ? readAdjustment(toFields(sent[id]), provider) : (kept[id] ?? {})];
  });
  return Object.fromEntries(entries);
}

/**
 * Checks the surcharge for a gateway. The screen sends a version and a time for every surcharge that is switched on,
 * whether or not its box is ticked. Buyers must be told about the surcharge, and only the tick shows that the store
 * agreed to that.
 */
function readAdjustment(sent: PlainRecord, { label }: CatalogPaymentProvider): CatalogPaymentAdjustment {
  const basisPoints = Math.round(readNumber(sent, "basisPoints"));
  const fixedCop = Math.round(readNumber(sent, "fixedCop"));
  if (basisPoints < 0 || basisPoints > MOST_BASIS_POINTS || fixedCop < 0) {
    throw new ServiceError("INVALID_ARGUMENT", `Revisa el porcentaje y el cargo fijo de ${label}.`);
  }
  const isUnset = Object.keys(sent).length === 0;
  if (sent.enabled !== true) return isUnset ? {} : { enabled: false, basisPoints, fixedCop };
  const acknowledgementVersion = readText(sent, "acknowledgementVersion");
  if (sent.acknowledgementAccepted !== true || acknowledgementVersion !== SURCHARGE_ACKNOWLEDGEMENT_VERSION) {
    throw new ServiceError(
      "FAILED_PRECONDITION",
      `Acepta informar el ajuste de ${label} antes del pago para guardarlo.`,
    );
  }
  const acknowledgedAt = readText(sent, "acknowledgedAt");
  return {
    enabled: true,
    acknowledgementAccepted: true,
    basisPoints,
    fixedCop,
    acknowledgementVersion,
    acknowledgedAt,
  };
}

function readCarriers(sent: unknown[]): string[] {
  if (sent.length === 0) return [];
  const known = carrierBrands.map(({ label }) => label);
  const named = sent.filter((name) => name !== "");
  const isValid =
    sent.length === CARRIER_SLOTS.length &&
    new Set(named).size === named.length &&
    named.every((name) => known.includes(String(name)));
  if (!isValid) throw new ServiceError("INVALID_ARGUMENT", "Revisa las transportadoras de tus prioridades.");
  return sent.map(String);
}
