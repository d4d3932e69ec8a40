import { hasSameContent } from "../../core/rules/fingerprint";
import { MOST_BASIS_POINTS } from "./checkoutMethods";
import { catalogPaymentProviders, type GatewayId } from "./paymentProviders";

/** How buyers order and pay in a store's catalog. */
export interface CatalogPaymentSettings {
  checkoutEnabled: boolean;
  whatsappCheckoutEnabled: boolean;
  /** The order is reserved until the store has seen the money. */
  transferEnabled: boolean;
  shipping99Enabled: boolean;
  transferReservationMinutes: number;
  defaultMethodId: string;
  adjustments: PaymentAdjustments;
  /** 99Envios' carriers in the order in which they are asked: none, or three slots that may be empty. */
  carrierPriorities: string[];
}

/** What the buyers of one gateway pay besides. */
export interface CatalogPaymentAdjustment {
  enabled?: boolean;
  /** The store has agreed to tell buyers of it before they pay. */
  acknowledgementAccepted?: boolean;
  /** Hundredths of a percent. */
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

/** Of the text that a store agrees to. */
export const SURCHARGE_ACKNOWLEDGEMENT_VERSION = "catalog-surcharge-2026-07";

/** `percent` as it was typed. */
export function toBasisPoints(percent: string): number {
  return Math.min(MOST_BASIS_POINTS, Math.max(0, Math.round((Number(percent) || 0) * 100)));
}

export function toFixedCop(pesos: string): number {
  return Math.max(0, Math.round(Number(pesos) || 0));
}

/** Whoever switches it on agrees anew. */
export function switchSurcharge(
  { acknowledgementAccepted: _earlier, ...adjustment }: CatalogPaymentAdjustment,
  enabled: boolean,
): CatalogPaymentAdjustment {
  return enabled ? { ...adjustment, enabled, acknowledgementAccepted: false } : { ...adjustment, enabled };
}

/** Every gateway has its entry; those that add something say to which text the store agreed, and when. */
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

/** A carrier has one place. Without one in a slot, none of the later slots has any. */
export function setCarrierPriority(priorities: readonly string[], slot: number, carrier: string): string[] {
  return CARRIER_SLOTS.map((place) => {
    const current = priorities[place] ?? "";
    if (place === slot) return carrier;
    const isGivenUp = carrier ? current === carrier : place > slot;
    return isGivenUp ? "" : current;
  });
}

/** A surcharge that was switched on and off again is as it was. */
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
