import { generateShortId } from "../../core/rules/codes";

/** Names something that is done to an order, once: the cloud does nothing twice under it. */
export const createActionId = (verb: string): string => `${verb}-${generateShortId()}`;
