import { toText } from "../../core/rules/text";
import { createTargetId, getCheckName, roundAccountAmount, toAmountText } from "./accountAmounts";
import { readProportion, type SplitTarget } from "./divideAccount";
import type { RestaurantAccount } from "./restaurantAccount";

/** A check of a division while somebody types it. */
export interface TypedTarget {
  id: string;
  guestName: string;
  proportion: string;
  amount: string;
}

const emptyTarget = (id: string): TypedTarget => ({ id, guestName: "", proportion: "1", amount: "" });

/** The account's checks, or the first two of a new division. */
export function readTargets({ checks }: RestaurantAccount): TypedTarget[] {
  if (checks.length < 2) return [emptyTarget("check-1"), emptyTarget("check-2")];
  return checks.map((check, place) => ({
    ...emptyTarget(check.id || `check-${place + 1}`),
    guestName: getCheckName(check),
    proportion: toText(check.proportion),
    amount: toAmountText(check.subtotal),
  }));
}

export const addTarget = (targets: readonly TypedTarget[]): TypedTarget[] => [
  ...targets,
  emptyTarget(createTargetId(targets)),
];

export function toSplitTarget({ id, guestName: typedName, proportion, amount }: TypedTarget): SplitTarget {
  const guestName = typedName.trim();
  return {
    id,
    guestName,
    proportion: readProportion({ id, guestName }, Number(proportion) || 0),
    amount: roundAccountAmount(amount),
  };
}
