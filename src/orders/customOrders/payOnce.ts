import { getCustomOrderBalanceDue } from "../../core/rules/orderState";
import { isNetworkError } from "../../core/runtime/networkErrors";
import { createClientMutationId } from "../../local-first/outbox";
import type { OrderWithWork } from "../../sales/customOrders/customOrderState";

/** The names of payments that the cloud may have taken or not. */
const unansweredPayments = new Map<string, string>();

interface Payment {
  /** The order as the person sees it. */
  order: OrderWithWork;
  amount: number;
  /** The beginning of the payment's id. */
  kind: string;
}

/**
 * Takes money for made-to-order work. Whoever presses again after a lost answer means the same payment, which has the same
 * name then. Who sees another balance by then means a further one.
 */
export async function payOnce<Paid>(
  { order, amount, kind }: Payment,
  pay: (clientMutationId: string) => Promise<Paid>,
): Promise<Paid> {
  const attempt = [kind, order.id, getCustomOrderBalanceDue(order), amount].join(":");
  const clientMutationId = unansweredPayments.get(attempt) ?? createClientMutationId(kind);
  unansweredPayments.set(attempt, clientMutationId);
  const paid = await pay(clientMutationId).catch((error) => {
    if (!isNetworkError(error)) unansweredPayments.delete(attempt);
    throw error;
  });
  unansweredPayments.delete(attempt);
  return paid;
}
