import type { BuyersClient } from "../../../core/backend/buyersClient";
import type { CheckoutCancelRequest, CheckoutCart, CheckoutStartRequest, CheckoutStartResult } from "./checkoutRecords";
import { askOfEarlierOrder, endOrderTries, findOrderTry, getCheckoutRoad, listOrderTries } from "./orderTries";
import { isFinalSession } from "./paymentStatus";

/** What makes an order one and the same, and who may follow it. */
export type OrderMarks = Pick<CheckoutStartRequest, "idempotencyKey" | "trackingAccessToken">;

/** An order that the cloud has. */
export interface SentOrder extends OrderMarks {
  answer: CheckoutStartResult;
  /** The next order is another one, whatever is in its cart. */
  endTries: () => void;
}

/**
 * An order for this cart whose answer was lost, and which stands. One that waits for its gateway ends here: that never opened for
 * the buyer, who now chooses anew how to order.
 */
export async function findOrderWithoutAnswer(
  client: Pick<BuyersClient, "status" | "cancel">,
  cart: CheckoutCart,
  isWanted = () => true,
): Promise<SentOrder | undefined> {
  const road = getCheckoutRoad(cart.catalogId);
  const marks = findOrderTry<OrderMarks>(road, pickCart(cart));
  const sent = marks && (await findSentOrder(client, road, marks));
  if (!sent || !isWanted()) return undefined;
  if (!isAtGateway(sent)) return sent;
  await cancelOrder(client, sent);
  return undefined;
}

/** The same for other carts: whoever changed theirs after that, or left, would have two orders without knowing. */
export async function findEarlierOrders(
  client: Pick<BuyersClient, "status">,
  cart: CheckoutCart,
): Promise<SentOrder[]> {
  const road = getCheckoutRoad(cart.catalogId);
  const own = findOrderTry<OrderMarks>(road, pickCart(cart))?.idempotencyKey;
  const others = listOrderTries<OrderMarks>(road).filter(({ idempotencyKey }) => idempotencyKey !== own);
  const found = await Promise.all(others.map((marks) => findSentOrder(client, road, marks)));
  return found.filter((sent) => sent !== undefined).filter(({ answer }) => answer.transfer || answer.cashOnDelivery);
}

async function findSentOrder(
  client: Pick<BuyersClient, "status">,
  road: string,
  marks: OrderMarks,
): Promise<SentOrder | undefined> {
  const { trackingAccessToken: accessToken } = marks;
  if (!accessToken) return undefined;
  const answer = await askOfEarlierOrder(client.status<CheckoutStartResult>({ accessToken }));
  return answer ? { ...marks, answer, endTries: () => endOrderTries(road) } : undefined;
}

/** However the buyer pays it and gets it, it is the same order. */
export const pickCart = ({ catalogId, items, promotionCode, promotionCampaignId }: CheckoutCart) => ({
  catalogId,
  items,
  promotionCode,
  promotionCampaignId,
});

export const isAtGateway = ({ answer: { session, transfer, cashOnDelivery } }: SentOrder) =>
  !transfer && !cashOnDelivery && !isFinalSession(session);

export async function cancelOrder(
  client: Pick<BuyersClient, "cancel">,
  { answer, trackingAccessToken }: SentOrder,
): Promise<void> {
  const request: CheckoutCancelRequest = { sessionId: answer.session.id, accessToken: trackingAccessToken };
  await client.cancel(request).catch(() => {});
}
