import { toText } from "../../core/rules/text";
import { useDrawerChoice } from "../../finance/drawer/DrawerField";
import type { ReachableDrawer } from "../../finance/drawer/reachableDrawers";
import { NO_TURN } from "./cashTurns";
import type { GivingDrawer } from "./givingDrawer";

/** Asks whose drawer gives money back, where that isn't clear: what a `DrawerField` needs, and the turn that the record names. */
export function useGivingDrawer({ giverId, choices }: GivingDrawer) {
  const field = useDrawerChoice(listDrawers(choices), { money: "leaves", amount: 0, proposed: giverId });
  return { field, giverId: choices.length > 0 ? field.shiftId || NO_TURN : giverId };
}

/** One's own stands first. */
export const listDrawers = (choices: GivingDrawer["choices"]): readonly ReachableDrawer[] =>
  choices.map(({ id, profileName, status }, place) => {
    return { shiftId: id, name: toText(profileName), isOwn: place === 0, isCounted: status === "closed" };
  });
