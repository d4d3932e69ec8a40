import { setOutboxOperationStatus } from "../../local-first/outboxStatus";
import type { OutboxOperation } from "../../local-first/outboxTypes";

const SOLD: string[] = ["sale", "order", "layaway"];

/** The cloud refused it because other tills had sold the same units. */
export function isShortSale({ status, lastError, entityType }: OutboxOperation): boolean {
  return status === "conflict" && lastError === "stock-insufficient" && SOLD.includes(entityType);
}

/** For a person who has looked at the shelf: the money was taken, so the sale counts, with the stock that is there. */
export async function letShortSalePass({ clientMutationId }: OutboxOperation): Promise<void> {
  await setOutboxOperationStatus(clientMutationId, "pending", { acceptsShortage: true, lastError: "" });
}
