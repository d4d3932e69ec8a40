import { giveUpOperation } from "../../local-first/discardOperation";
import { writeLocalDb } from "../../local-first/localTransaction";
import { announceOutboxChange } from "../../local-first/outbox";
import type { OutboxOperation } from "../../local-first/outboxTypes";

/** The product changed elsewhere while it was edited, in the same fields. The device shows it as the cloud has it since. */
export const OUTDATED_EDIT = "inventory-product-outdated";

/** For whoever has read that an edit doesn't hold any more. */
export async function dismissOutdatedEdit(clientMutationId: string): Promise<void> {
  await writeLocalDb(["outbox"], async (transaction) => {
    const operation = await transaction.get<OutboxOperation>("outbox", clientMutationId);
    if (operation?.lastError === OUTDATED_EDIT) await giveUpOperation(transaction, operation);
  });
  announceOutboxChange();
}
