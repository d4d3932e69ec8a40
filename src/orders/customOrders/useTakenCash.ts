import { useDrawerChoice } from "../../finance/drawer/DrawerField";
import { offerDrawers, type ReachableDrawer } from "../../finance/drawer/reachableDrawers";

/**
 * Asks in whose drawer a customer's cash lies, where a colleague may have taken it: `field` goes into the window, and `taken`
 * into the payment. Where nobody else has a drawer, it is one's own.
 */
export function useTakenCash(
  drawers: readonly ReachableDrawer[],
  { amount, isCash }: { amount: number; isCash: boolean },
) {
  const isAsked = isCash && offerDrawers(drawers, { money: "arrives", amount }).some(({ isOwn }) => !isOwn);
  const field = useDrawerChoice(isAsked ? drawers : [], { money: "arrives", amount });
  return { field, taken: isAsked ? { shiftId: field.shiftId } : {} };
}
