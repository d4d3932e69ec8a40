import { toFields } from "../../core/rules/cloudValues";

/** A text about the points that the guest has earned, to be added to another message; empty if there are none. */
export function describeEarnedPoints({ loyaltyAward }: Record<string, unknown>): string {
  const points = Number(toFields(loyaltyAward).grossPoints) || 0;
  return points > 0 ? ` Ganó ${points} puntos.` : "";
}
