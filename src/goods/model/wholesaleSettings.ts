import { toFields } from "../../core/rules/cloudValues";

export const WHOLESALE_PRICING_MODES = Object.freeze({
  /** Each product has its `wholesalePrice`. */
  PER_PRODUCT: "per_product",
  /** One percentage off all retail prices. */
  GLOBAL_DISCOUNT: "global_discount",
} as const);

export type WholesalePricingMode = (typeof WHOLESALE_PRICING_MODES)[keyof typeof WHOLESALE_PRICING_MODES];

export interface CatalogWholesaleSettings {
  enabled: boolean;
  /** True once somebody has chosen the mode. */
  pricingConfigured: boolean;
  pricingMode: WholesalePricingMode;
  discountPercent: number;
  /** From how many units in the cart on buyers may pay online. */
  minimumQuantity: number;
  onlinePaymentsEnabled: boolean;
}

export const DEFAULT_DISCOUNT_PERCENT = 10;

/** Reads the settings from a store's record, or from themselves. Where both hold a value, the settings win. */
export function normalizeCatalogWholesaleSettings(store: unknown): CatalogWholesaleSettings {
  const fields = toFields(store);
  const settings = { ...fields, ...toFields(fields.settings) };
  const isGlobal = settings.catalogWholesalePricingMode === WHOLESALE_PRICING_MODES.GLOBAL_DISCOUNT;
  return {
    enabled: settings.catalogWholesaleEnabled === true,
    pricingConfigured: settings.catalogWholesalePricingConfigured === true,
    pricingMode: isGlobal ? WHOLESALE_PRICING_MODES.GLOBAL_DISCOUNT : WHOLESALE_PRICING_MODES.PER_PRODUCT,
    discountPercent: limitDiscountPercent(Number(settings.catalogWholesaleDiscountPercent ?? DEFAULT_DISCOUNT_PERCENT)),
    minimumQuantity: limitMinimumQuantity(Number(settings.catalogWholesaleMinimumQuantity ?? 1)),
    onlinePaymentsEnabled: settings.catalogWholesaleOnlinePaymentsEnabled !== false,
  };
}

export function limitDiscountPercent(percent: number): number {
  return Number.isNaN(percent) ? DEFAULT_DISCOUNT_PERCENT : Math.min(95, Math.max(1, percent));
}

export function limitMinimumQuantity(units: number): number {
  return Number.isNaN(units) ? 1 : Math.round(Math.min(9_999, Math.max(1, units)));
}
