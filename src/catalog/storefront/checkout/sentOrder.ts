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
 * An order whose answer was lost may hold the last of what is in the cart: its buyer is shown it before anybody tells them that
 * this is sold out. True when it is on the screen.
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

/** Another cart may be another order, or the same one changed: only the buyer knows. */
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

/** A buyer who can't pay there keeps the cart and chooses another way: the goods that were held go back at once. */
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
