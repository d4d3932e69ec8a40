import { drawRandomCharacters, drawSecret } from "../../../core/rules/codes";
import { withTimeout } from "../../../core/runtime/timeLimits";
import type { CheckoutCancelRequest, CheckoutCart, CheckoutStartRequest, CheckoutStartResult } from "./checkoutRecords";
import type { Checkout } from "./checkoutState";
import { endOrderTries, findOrderTry, getCheckoutRoad, openOrderTry } from "./orderTries";
import { subscribeToOrder } from "./outcomes/orderNotices";
import { describeOutcome, isFinalSession } from "./paymentStatus";

/** What makes an order one and the same, and who may follow it. */
type OrderMarks = Pick<CheckoutStartRequest, "idempotencyKey" | "trackingAccessToken">;

/** An order that the cloud has. */
interface SentOrder extends OrderMarks {
  answer: CheckoutStartResult;
  /** The next order is another one, whatever is in its cart. */
  endTries: () => void;
}

const getRoad = ({ catalogId }: CheckoutCart) => getCheckoutRoad(catalogId);

export async function sendOrder(
  { client }: Checkout,
  order: Omit<CheckoutStartRequest, keyof OrderMarks>,
): Promise<SentOrder> {
  const marks = openOrderTry(getRoad(order), pickCart(order), createOrderMarks);
  const answer = await client.start<CheckoutStartResult>({ ...order, ...marks });
  return { ...marks, answer, endTries: () => endOrderTries(getRoad(order)) };
}

const QUESTION_LIMIT_MS = 12_000;

/**
 * An order whose answer was lost may stand, and hold the last of what is in the cart: its buyer is shown it before anybody
 * tells them that this is sold out. True when it is on the screen.
 */
export async function showOrderWithoutAnswer(
  checkout: Checkout,
  cart: CheckoutCart,
  isWanted: () => boolean,
): Promise<boolean> {
  const { client, store } = checkout;
  const marks = findOrderTry<OrderMarks>(getRoad(cart), pickCart(cart));
  if (!marks?.trackingAccessToken) return false;
  const question = client.status<CheckoutStartResult>({ accessToken: marks.trackingAccessToken });
  const answer = await withTimeout(question, QUESTION_LIMIT_MS).catch(() => null);
  if (!answer || !isWanted()) return false;
  const sent = { ...marks, answer, endTries: () => endOrderTries(getRoad(cart)) };
  if (isAtGateway(sent)) {
    // It never opened for the buyer, who now chooses anew how to pay.
    await cancelOrder(checkout, sent);
    return false;
  }
  await showSentOrder(checkout, sent, isWanted);
  store.setState({ notice: "La tienda ya tenía este pedido, aunque su respuesta no te llegó. No lo envíes de nuevo." });
  return true;
}

/** However the buyer pays it and gets it, it is the same order. */
const pickCart = ({ catalogId, items, promotionCode, promotionCampaignId }: CheckoutCart) => ({
  catalogId,
  items,
  promotionCode,
  promotionCampaignId,
});

function createOrderMarks(): OrderMarks {
  return { idempotencyKey: createCheckoutIdempotencyKey(), trackingAccessToken: createTrackingAccessToken() };
}

/** Pages opened over plain HTTP in the local network have no UUIDs. */
const createCheckoutIdempotencyKey = () =>
  globalThis.crypto?.randomUUID?.() ?? [Date.now(), drawRandomCharacters(10), drawRandomCharacters(10)].join("-");

/** Empty on a device that has no secrets to give: nobody can follow the order by it then. */
const createTrackingAccessToken = () => (typeof globalThis.crypto?.getRandomValues === "function" ? drawSecret() : "");

/**
 * What is shown depends on the answer, and not on what the buyer chose: a key that was sent before brings back the order
 * that was made then.
 */
export async function showSentOrder(checkout: Checkout, sent: SentOrder, isWanted: () => boolean): Promise<void> {
  const { store, getPage } = checkout;
  const { session } = sent.answer;
  const { onRememberOrder, onOrderCreated } = getPage();
  const access = { sessionId: session.id, accessToken: sent.trackingAccessToken };
  if (access.accessToken) {
    onRememberOrder(access);
    void subscribeToOrder(checkout, access);
  }
  const isUnpaid = isAtGateway(sent);
  if (isUnpaid) {
    // Whoever has closed the window meanwhile chooses anew how to pay when they open it again.
    if (!isWanted()) return;
    await openGateway(checkout, sent);
  }
  const isSeen = isWanted();
  if (isSeen) store.setState({ ...describeOutcome(sent.answer), accessToken: access.accessToken });
  sent.endTries();
  void onOrderCreated({ sessionId: session.id, orderId: session.orderId, isSeen, isAtGateway: isUnpaid });
}

const isAtGateway = ({ answer: { session, transfer, cashOnDelivery } }: SentOrder) =>
  !transfer && !cashOnDelivery && !isFinalSession(session);

/** A buyer who can't pay there keeps the cart and chooses another way: the goods that were held go back at once. */
async function openGateway(checkout: Checkout, sent: SentOrder): Promise<void> {
  const { session } = sent.answer;
  try {
    if (!session.checkout) throw new Error("La pasarela no devolvio una sesion valida.");
    await checkout.launch(session.checkout);
  } catch (error) {
    await cancelOrder(checkout, sent);
    throw error;
  }
}

async function cancelOrder({ client }: Checkout, { answer, trackingAccessToken }: SentOrder): Promise<void> {
  const request: CheckoutCancelRequest = { sessionId: answer.session.id, accessToken: trackingAccessToken };
  await client.cancel(request).catch(() => {});
}
