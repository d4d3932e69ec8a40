import { giveUpOperation } from "../../local-first/discardOperation";
import { writeLocalDb } from "../../local-first/localTransaction";
import { announceOutboxChange } from "../../local-first/outbox";
import type { OutboxOperation } from "../../local-first/outboxTypes";

/**
 * The same fields of the product were changed elsewhere while it was edited. The device now shows the cloud's version.
 */
export const OUTDATED_EDIT = "inventory-product-outdated";

/** Drops an edit once the person has read that it no longer applies. */
export async function dismissOutdatedEdit(clientMutationId: string): Promise<void> {
  await writeLocalDb(["outbox"], async (transaction) => {
    const operation = await transaction.get<OutboxOperation>("outbox", clientMutationId);
    if (operation?.lastError === OUTDATED_EDIT) await giveUpOperation(transaction, operation);
  });
  announceOutboxChange();
}
