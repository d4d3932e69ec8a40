import { parseNonNegative, toFields } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";

/** A change of a dish after the order was sent. */
export interface OrderCorrection {
  lineId: string;
  productName: string;
  /** The station that had the dish. Empty in older orders. */
  stationId: string;
  previousQuantity: number;
  nextQuantity: number;
  reason: string;
  correctedAt: string;
}

const MOST_CORRECTIONS = 20;

/**
 * The order's fields after another change. A printed ticket takes none of them away, since another station may not have
 * read it yet.
 */
export const addCorrection = (corrections: readonly OrderCorrection[], lastCorrection: OrderCorrection) => ({
  lastCorrection,
  corrections: [...corrections, lastCorrection].slice(-MOST_CORRECTIONS),
});

/** All changes of an order, the oldest first. Older orders only know the last one. */
export function readCorrections(order: { corrections?: unknown; lastCorrection?: unknown }): OrderCorrection[] {
  const { corrections = [order.lastCorrection] } = order;
  return asArray(corrections).flatMap((stored) => readCorrection(stored) ?? []);
}

export function readCorrection(stored: unknown): OrderCorrection | null {
  if (!stored) return null;
  const correction = toFields(stored);
  return {
    lineId: toText(correction.lineId),
    productName: toText(correction.productName),
    stationId: toText(correction.stationId),
    previousQuantity: parseNonNegative(correction.previousQuantity),
    nextQuantity: parseNonNegative(correction.nextQuantity),
    reason: toText(correction.reason),
    correctedAt: toText(correction.correctedAt),
  };
}

/** "Ya no va: 2 × Ajiaco · Llegó tarde", as the kitchen reads it on the board and on paper. */
export const describeCorrection = (correction: OrderCorrection): string =>
  [describeChange(correction), correction.reason].filter(Boolean).join(" · ");

function describeChange({ productName, previousQuantity, nextQuantity }: OrderCorrection): string {
  if (nextQuantity === 0) return `Ya no va: ${previousQuantity} × ${productName}`;
  // Other changes of the dish are named in the reason.
  if (nextQuantity === previousQuantity) return "Cambio";
  return `Cambio: ${nextQuantity} × ${productName}, eran ${previousQuantity}`;
}
