import type { PurchaseCharges } from "../../services/marketplace";

const COMMISSION_PERCENT = 14;
const WITHHOLDING_PERCENT = 1.5;
/** The highest share of what the buyer paid that shipping may cost the seller. */
const MOST_SHIPPING_PERCENT = 15;
const SHIPPING_COST = 6_000;

/** Taxes are withheld when the money is paid out, so an estimate doesn't include them. */
export function chargeSeller(paidAmount: number, isPaidOut: boolean): PurchaseCharges {
  const takePercent = (percent: number) => Math.round((paidAmount * percent) / 100);
  return {
    commission: takePercent(COMMISSION_PERCENT),
    shipping: Math.min(SHIPPING_COST, takePercent(MOST_SHIPPING_PERCENT)),
    withheldTaxes: isPaidOut ? takePercent(WITHHOLDING_PERCENT) : 0,
    isPaidOut,
  };
}
