import { toFields } from "../../core/rules/cloudValues";
import { toAmount } from "../../core/rules/recordAmounts";
import { asArray, sanitizePlainText } from "../../core/rules/text";
import type { CatalogCheckoutMethod } from "../snapshot/snapshotRecord";

export const MOST_BASIS_POINTS = 9_500;
const MOST_METHODS = 5;

/** How buyers can pay, as a store's or a catalog's record has it. Their pages read it before anything else is there. */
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
