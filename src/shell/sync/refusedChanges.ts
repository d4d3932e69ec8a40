import { changeOutboxOperation } from "../../local-first/outboxStatus";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { isRefusedTicket, takeTicketAnew } from "../../restaurant/offline/restaurantOutbox";
import { showNotification } from "../services/notices";
import { takeOverOrder } from "./deliveredTwice";

/** Takes over the cloud's order, or its deletion, after somebody has read that another device was first. */
export async function showOvertakenOrder(operation: OutboxOperation): Promise<void> {
  if (!(await takeOverOrder(operation))) showNotification("La nube no respondió. Vuelve a intentarlo.", "error");
}

/**
 * Lets the next pass send a refused change again. What prevented it may be gone: stock came in, or a newer Quorvi can send
 * it. The cloud checks it anew. A waiter's ticket goes to its table as that is now.
 */
export async function renewRefused({ clientMutationId }: OutboxOperation): Promise<void> {
  await changeOutboxOperation(clientMutationId, (stored) => {
    if (stored.status !== "conflict") return null;
    const renewed = isRefusedTicket(stored) ? takeTicketAnew(stored) : stored;
    return { ...renewed, status: "pending", lastError: "", requiresManualReview: false };
  });
}
