import { toFields } from "../../core/rules/cloudValues";
import { getMoneyDecimals } from "../../core/rules/money";
import { amountWithin } from "../../core/rules/recordAmounts";
import { countParts, numberWithin } from "../../core/rules/rounding";
import { isMoneyInThousands } from "../settings/proposedAmounts";

/** A restaurant's points programme. Amounts are in the store's currency. */
export interface RestaurantLoyaltySettings {
  enabled: boolean;
  /** Points for each whole `earnSpendUnit` that somebody spends. */
  earnPoints: number;
  earnSpendUnit: number;
  pointValue: number;
  minimumRedemptionPoints: number;
  /** The largest share of a check that points may pay. */
  maximumRedemptionPercent: number;
}

/**
 * The limits of the settings, also for their fields. Money with cents is worth more than pesos, and has other limits.
 */
export function getLoyaltyLimits() {
  const hasCents = getMoneyDecimals() > 0;
  return {
    earnPoints: { min: 1, max: 1_000 },
    earnSpendUnit: { min: hasCents ? 1 : 100, max: 10_000_000 },
    pointValue: { min: hasCents ? 0.01 : 1, max: 100_000 },
    minimumRedemptionPoints: { min: 1, max: 1_000_000 },
    maximumRedemptionPercent: { min: 1, max: 100 },
  };
}

/** The settings that are amounts of money. */
export const loyaltyAmounts: readonly string[] = ["earnSpendUnit", "pointValue"];

/** The defaults: one hundredth comes back, once there is enough of it. */
const getFallbacks = () => ({
  earnPoints: 1,
  ...(isMoneyInThousands() ? { earnSpendUnit: 1_000, pointValue: 10 } : { earnSpendUnit: 1, pointValue: 0.01 }),
  minimumRedemptionPoints: 100,
  maximumRedemptionPercent: 50,
});

/** Nobody collects points before the restaurant has switched them on. What was cleared is as if nobody had typed it. */
export function normalizeRestaurantLoyaltySettings(stored: unknown): RestaurantLoyaltySettings {
  const settings = toFields(stored);
  const limits = getLoyaltyLimits();
  const fallbacks = getFallbacks();
  const read = (name: keyof typeof fallbacks) => {
    const { min, max } = limits[name];
    const readWithin = loyaltyAmounts.includes(name) ? amountWithin : numberWithin;
    return readWithin(min, max, fallbacks[name])(settings[name] || undefined);
  };
  return {
    enabled: settings.enabled === true,
    earnPoints: read("earnPoints"),
    earnSpendUnit: read("earnSpendUnit"),
    pointValue: read("pointValue"),
    minimumRedemptionPoints: read("minimumRedemptionPoints"),
    maximumRedemptionPercent: read("maximumRedemptionPercent"),
  };
}

/** How many of a customer's points a check accepts. The tip isn't part of the amount. */
export function getMaxRedeemableLoyaltyPoints(
  availablePoints: number | undefined,
  eligibleAmount: number,
  { pointValue, maximumRedemptionPercent }: RestaurantLoyaltySettings,
): number {
  const most = Math.floor(countParts((Math.max(0, eligibleAmount) * maximumRedemptionPercent) / 100, pointValue));
  return Math.max(0, Math.min(Math.floor(availablePoints ?? 0), most));
}

export const getEarnedPoints = (
  amount: number,
  { earnPoints, earnSpendUnit }: Pick<RestaurantLoyaltySettings, "earnPoints" | "earnSpendUnit">,
): number => Math.floor(countParts(Math.max(0, amount), earnSpendUnit)) * earnPoints;
