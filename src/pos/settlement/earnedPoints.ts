import { toFields } from "../../core/rules/cloudValues";

/** What a payment's answer says of its guest's points, to stand after what else is told; empty without any. */
export function describeEarnedPoints({ loyaltyAward }: Record<string, unknown>): string {
  const points = Number(toFields(loyaltyAward).grossPoints) || 0;
  return points > 0 ? ` Ganó ${points} puntos.` : "";
}
