import { setOutboxOperationStatus } from "../../local-first/outboxStatus";
import type { OutboxOperation } from "../../local-first/outboxTypes";

const SOLD: string[] = ["sale", "order", "layaway"];

/** The cloud refused it because other tills had sold the same units. */
export function isShortSale({ status, lastError, entityType }: OutboxOperation): boolean {
  return status === "conflict" && lastError === "stock-insufficient" && SOLD.includes(entityType);
}

/**
 * Lets a sale pass after a person has looked at the shelf. Its money was taken, so it counts, with the stock that there
 * is.
 */
export async function letShortSalePass({ clientMutationId }: OutboxOperation): Promise<void> {
  await setOutboxOperationStatus(clientMutationId, "pending", { acceptsShortage: true, lastError: "" });
}
