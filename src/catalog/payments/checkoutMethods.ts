import { toFields } from "../../core/rules/cloudValues";
import { toAmount } from "../../core/rules/recordAmounts";
import { asArray, sanitizePlainText } from "../../core/rules/text";
import type { CatalogCheckoutMethod } from "../snapshot/snapshotRecord";

export const MOST_BASIS_POINTS = 9_500;
const MOST_METHODS = 5;

/**
 * Reads the ways to pay from the record of a store or a catalog. Buyers' pages need this before anything else is
 * loaded.
 */
export function readCheckoutMethods(stored: unknown): CatalogCheckoutMethod[] {
  const methods = asArray(stored).slice(0, MOST_METHODS).map(toFields);
  return methods
    .map(({ provider, label, basisPoints, fixedCop }) => ({
      provider: sanitizePlainText(provider, 40),
      label: sanitizePlainText(label, 80),
      basisPoints: Math.min(MOST_BASIS_POINTS, Math.round(toAmount(basisPoints))),
      fixedCop: Math.round(toAmount(fixedCop)),
    }))
    .filter(({ provider }) => provider);
}
