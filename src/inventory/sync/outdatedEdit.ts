import { dismissOperation } from "../../local-first/discardOperation";

/**
 * The same fields of the product were changed elsewhere while it was edited. The device now shows the cloud's version.
 */
export const OUTDATED_EDIT = "inventory-product-outdated";

/** Drops an edit once the person has read that it no longer applies. */
export const dismissOutdatedEdit = (clientMutationId: string): Promise<void> =>
  dismissOperation(clientMutationId, ({ lastError }) => lastError === OUTDATED_EDIT);
