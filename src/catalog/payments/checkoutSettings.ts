import { hasSameContent } from "../../core/rules/fingerprint";
import { MOST_BASIS_POINTS } from "./checkoutMethods";
import { catalogPaymentProviders, type GatewayId } from "./paymentProviders";

/** The settings of how buyers order and pay in a store's catalog. */
export interface CatalogPaymentSettings {
  checkoutEnabled: boolean;
  whatsappCheckoutEnabled: boolean;
  /** True when buyers can pay by transfer. The order is reserved until the store has seen the money. */
  transferEnabled: boolean;
  shipping99Enabled: boolean;
  transferReservationMinutes: number;
  defaultMethodId: string;
  adjustments: PaymentAdjustments;
  /**
   * The carriers of 99Envios, in the order in which they are asked. The list is empty, or has three places that may be
   * empty.
   */
  carrierPriorities: string[];
}

/** The surcharge for payments with one gateway. */
export interface CatalogPaymentAdjustment {
  enabled?: boolean;
  /** True when the store has agreed to tell buyers about the surcharge before they pay. */
  acknowledgementAccepted?: boolean;
  /** The surcharge in hundredths of a percent. */
  basisPoints?: number;
  fixedCop?: number;
  acknowledgementVersion?: string;
  acknowledgedAt?: string;
}

export type PaymentAdjustments = Partial<Record<GatewayId, CatalogPaymentAdjustment>>;

export const defaultCatalogPaymentSettings: Readonly<CatalogPaymentSettings> = {
  checkoutEnabled: false,
  whatsappCheckoutEnabled: true,
  transferEnabled: false,
  shipping99Enabled: false,
  transferReservationMinutes: 60,
  defaultMethodId: "",
  adjustments: {},
  carrierPriorities: [],
};

/** The version of the text that a store agrees to. */
export const SURCHARGE_ACKNOWLEDGEMENT_VERSION = "catalog-surcharge-2026-07";

/** Converts a typed percentage. */
export function toBasisPoints(percent: string): number {
  return Math.min(MOST_BASIS_POINTS, Math.max(0, Math.round((Number(percent) || 0) * 100)));
}

export function toFixedCop(pesos: string): number {
  return Math.max(0, Math.round(Number(pesos) || 0));
}

/** Turns the surcharge on or off. Turning it on requires a new agreement. */
export function switchSurcharge(
  { acknowledgementAccepted: _earlier, ...adjustment }: CatalogPaymentAdjustment,
  enabled: boolean,
): CatalogPaymentAdjustment {
  return enabled ? { ...adjustment, enabled, acknowledgementAccepted: false } : { ...adjustment, enabled };
}

/**
 * Adds an entry for each gateway. Those with a surcharge also record when the store agreed, and to which version of the
 * text.
 */
export function stampSurchargeAcknowledgements(
  settings: CatalogPaymentSettings,
  acknowledgementVersion: string,
  acknowledgedAt = new Date().toISOString(),
): CatalogPaymentSettings {
  const stamp = { acknowledgementVersion, acknowledgedAt };
  const entries = catalogPaymentProviders.map(({ id }) => {
    const adjustment = settings.adjustments[id] ?? {};
    return [id, adjustment.enabled === true ? { ...adjustment, ...stamp } : adjustment];
  });
  return { ...settings, adjustments: Object.fromEntries(entries) };
}

export const CARRIER_SLOTS = [0, 1, 2] as const;

/**
 * Puts a carrier into a slot. It is removed from any other slot. If a slot is emptied, all later ones are emptied too.
 */
export function setCarrierPriority(priorities: readonly string[], slot: number, carrier: string): string[] {
  return CARRIER_SLOTS.map((place) => {
    const current = priorities[place] ?? "";
    if (place === slot) return carrier;
    const isGivenUp = carrier ? current === carrier : place > slot;
    return isGivenUp ? "" : current;
  });
}

/** Compares settings. A surcharge that was turned on and off again counts as unchanged. */
export function haveSameSettings(one: CatalogPaymentSettings, other: CatalogPaymentSettings): boolean {
  return hasSameContent(withoutEmptyAdjustments(one), withoutEmptyAdjustments(other));
}

function withoutEmptyAdjustments(settings: CatalogPaymentSettings) {
  const adjustments = Object.entries(settings.adjustments).map(([id, adjustment]) => {
    return [id, Object.fromEntries(Object.entries(adjustment).filter(([, value]) => value))] as const;
  });
  const filled = adjustments.filter(([, adjustment]) => Object.keys(adjustment).length > 0);
  return { ...settings, adjustments: Object.fromEntries(filled) };
}
