import { generateShortId } from "../../core/rules/codes";

const ownActionIds = new Set<string>();

/** Names something that is done to an order, once: the cloud does nothing twice under it. */
export function createActionId(verb: string): string {
  const actionId = `${verb}-${generateShortId()}`;
  ownActionIds.add(actionId);
  return actionId;
}

/** Whoever pressed a button here needn't be told that something happened. */
export const isOwnAction = (actionId: string): boolean => ownActionIds.has(actionId);
