import { drawRandomCharacters, drawSecret } from "../../../core/rules/codes";
import { formatMoney } from "../../../core/rules/money";
import type { CheckoutCart, CheckoutStartRequest, CheckoutStartResult } from "./checkoutRecords";
import type { Checkout } from "./checkoutState";
import { endOrderTries, getCheckoutRoad, openOrderTry } from "./orderTries";
import { subscribeToOrder } from "./outcomes/orderNotices";
import { describeOutcome } from "./paymentStatus";
import {
  cancelOrder,
  findEarlierOrders,
  findOrderWithoutAnswer,
  isAtGateway,
  type OrderMarks,
  pickCart,
  type SentOrder,
} from "./unansweredOrder";

export async function sendOrder(
  { client }: Checkout,
  order: Omit<CheckoutStartRequest, keyof OrderMarks>,
): Promise<SentOrder> {
  const road = getCheckoutRoad(order.catalogId);
  const marks = openOrderTry(road, pickCart(order), createOrderMarks);
  const answer = await client.start<CheckoutStartResult>({ ...order, ...marks });
  return { ...marks, answer, endTries: () => endOrderTries(road) };
}

/**
 * Looks for an order of this cart whose answer was lost, and shows it. It may hold the last of the goods, so this comes
 * before the buyer reads that they are sold out. Returns true if it is shown.
 */
export async function showOrderWithoutAnswer(
  checkout: Checkout,
  cart: CheckoutCart,
  isWanted: () => boolean,
): Promise<boolean> {
  const sent = await findOrderWithoutAnswer(checkout.client, cart, isWanted);
  if (!sent && isWanted()) await tellOfEarlierOrders(checkout, cart, isWanted);
  if (!sent || !isWanted()) return false;
  await showSentOrder(checkout, sent, isWanted);
  checkout.store.setState({
    notice: "La tienda ya tenía este pedido, aunque su respuesta no te llegó. No lo envíes de nuevo.",
  });
  return true;
}

/**
 * Tells the buyer about earlier orders with another cart. Only they know whether this one is meant in addition, or as a
 * change.
 */
async function tellOfEarlierOrders(checkout: Checkout, cart: CheckoutCart, isWanted: () => boolean): Promise<void> {
  const earlier = await findEarlierOrders(checkout.client, cart);
  for (const { answer, trackingAccessToken } of earlier) {
    checkout.getPage().onRememberOrder({ sessionId: answer.session.id, accessToken: trackingAccessToken });
  }
  const [newest] = earlier;
  if (!newest || !isWanted()) return;
  const total = formatMoney(newest.answer.session.total);
  const notice = `Tu pedido anterior, por ${total}, sí quedó creado, aunque su respuesta no te llegó. Si confirmas este, tendrás dos.`;
  checkout.store.setState({ notice });
}

function createOrderMarks(): OrderMarks {
  return { idempotencyKey: createCheckoutIdempotencyKey(), trackingAccessToken: createTrackingAccessToken() };
}

/** Pages that were opened over plain HTTP in the local network can't create UUIDs. */
const createCheckoutIdempotencyKey = () =>
  globalThis.crypto?.randomUUID?.() ?? [Date.now(), drawRandomCharacters(10), drawRandomCharacters(10)].join("-");

/** Returns an empty token on a device that can't create secrets. Nobody can follow the order by it then. */
const createTrackingAccessToken = () => (typeof globalThis.crypto?.getRandomValues === "function" ? drawSecret() : "");

/**
 * Shows the order according to the answer, and not to what the buyer has chosen: for a key that was sent before, the
 * cloud returns the order that was placed then.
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
    // A buyer who has closed the window meanwhile chooses a method again when they reopen it.
    if (!isWanted()) return;
    await openGateway(checkout, sent);
  }
  const isSeen = isWanted();
  if (isSeen) store.setState({ ...describeOutcome(sent.answer), accessToken: access.accessToken });
  sent.endTries();
  void onOrderCreated({ sessionId: session.id, orderId: session.orderId, isSeen, isAtGateway: isUnpaid });
}

/**
 * Opens the gateway's page. If that fails, the order is cancelled and its goods are released at once, while the buyer
 * keeps the cart and chooses another method.
 */
async function openGateway(checkout: Checkout, sent: SentOrder): Promise<void> {
  const { session } = sent.answer;
  try {
    if (!session.checkout) throw new Error("La pasarela no devolvio una sesion valida.");
    await checkout.launch(session.checkout);
  } catch (error) {
    await cancelOrder(checkout.client, sent);
    throw error;
  }
}
