import type { BuyersClient } from "../../../core/backend/buyersClient";
import type { CheckoutCancelRequest, CheckoutCart, CheckoutStartRequest, CheckoutStartResult } from "./checkoutRecords";
import { askOfEarlierOrder, endOrderTries, findOrderTry, getCheckoutRoad, listOrderTries } from "./orderTries";
import { isFinalSession } from "./paymentStatus";

/** The key by which the cloud recognizes an order, and the secret that allows following it. */
export type OrderMarks = Pick<CheckoutStartRequest, "idempotencyKey" | "trackingAccessToken">;

/** An order that the cloud has recorded. */
export interface SentOrder extends OrderMarks {
  answer: CheckoutStartResult;
  /** Forgets the order's tries. The next order is a new one, even with the same cart. */
  endTries: () => void;
}

/**
 * Finds an order for this cart that was placed although its answer was lost. If it is waiting for a gateway, it is
 * cancelled here, because the gateway never opened for the buyer, who now chooses again how to order.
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

/**
 * Finds such orders for other carts. A buyer who changed the cart after a lost answer, or left, could otherwise place
 * two orders without knowing.
 */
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

/**
 * Returns the content of the order. The payment and the delivery aren't part of it, because changing them doesn't make
 * another order.
 */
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
