import { priceCheckout } from "../catalogCheckout/checkoutPrices";
import { findSessionByToken, readSession } from "../catalogCheckout/checkoutSessions";
import { countingWrongCodes } from "../catalogCheckout/codeGuesses";
import { endOverduePayments } from "../catalogCheckout/gatewayPayments";
import { openShop } from "../catalogCheckout/openShop";
import { askForParcel, keepParcelQuote, prepareParcel } from "../catalogCheckout/parcelQuotes";
import {
  describeResult,
  describeSession,
  findOpenSession,
  findUnopenedPayment,
  giveUpPayment,
  keepCheckout,
  openCheckoutKey,
  placeCheckoutOrder,
} from "../catalogCheckout/placeCheckoutOrder";
import { priceCart } from "../catalogCheckout/priceCart";
import { refuseOrder } from "../catalogCheckout/refusals";
import { countQuestion } from "../catalogCheckout/sendingLimits";
import { withdrawOrder } from "../catalogCheckout/withdrawnOrders";
import { findGatewayPayment } from "../catalogPayments/gateways";
import { ServiceError } from "../errors";
import type { FunctionGroup } from "../functionCall";
import { readText } from "../plainData";

/**
 * Lets buyers pay in the catalog itself. They need no account: a page sends what they want and for whom, and each
 * answer is worked out from the store's current records.
 *
 * In tests, `catalogCheckoutShippingOptions` accepts the same outcome as `shippingQuote99Envios`: "without tcc envia".
 */
export const catalogCheckoutFunctions: FunctionGroup = {
  catalogCheckoutShippingOptions: countingWrongCodes({
    async inSteps(request, step) {
      const parcel = await step((call) => {
        const shop = openShop(call, request);
        const paymentMethod = request.paymentMode === "cash_on_delivery" ? "cashondelivery" : undefined;
        const asked = prepareParcel(shop, request, priceCart(shop, request, { channel: "delivery", paymentMethod }));
        countQuestion(call, shop.place, "parcel");
        return asked;
      });
      const offer = await askForParcel(parcel);
      return step((call) => ({ ...keepParcelQuote(call, offer) }));
    },
  }),

  catalogCheckoutQuote: countingWrongCodes((request, call) => {
    const { quote, choices } = priceCheckout(openShop(call, request), request);
    return { quote, methods: choices.map(({ method }) => method) };
  }),

  catalogCheckoutStart: countingWrongCodes(
    {
      async inSteps(request, step) {
        const { placed, unopened } = await step((call) => {
          const placed = placeCheckoutOrder(call, request);
          return { placed, unopened: findUnopenedPayment(call, placed) };
        });
        if (!unopened) return { ...placed };
        const { gateways, payment, account } = unopened;
        try {
          const checkout = await gateways.openPayment(payment, account);
          return await step((call) => ({ ...keepCheckout(call, payment.sessionId, checkout) }));
        } catch (error) {
          await step((call) => giveUpPayment(call, payment.sessionId));
          if (error instanceof ServiceError) throw error;
          console.error("A gateway didn't open a payment:", error);
          throw refuseOrder("payment", "La pasarela no respondió. Intenta de nuevo, o elige otro medio de pago.");
        }
      },
    },
    openCheckoutKey,
  ),

  /**
   * Tells how far a payment is. With the order's secret, the answer also contains everything that the buyer needs to
   * pay.
   */
  catalogCheckoutStatus(request, call) {
    const { root, sessionId } = { root: call.rootDocuments, sessionId: readText(request, "sessionId") };
    const accessToken = readText(request, "accessToken");
    const known = sessionId ? readSession(root, sessionId) : findOpenSession(call, accessToken);
    if (known) endOverduePayments(call.draft, known);
    const own = sessionId ? findSessionByToken(root, sessionId, accessToken) : findOpenSession(call, accessToken);
    if (own) return { ...describeResult(call, own) };
    const session = readSession(root, sessionId);
    if (!session) throw new ServiceError("NOT_FOUND", "No encontramos este pago.");
    return { session: describeSession(session) };
  },

  /**
   * Cancels an order that its buyer hasn't paid at the gateway yet. Only the store can cancel an order that is paid, or
   * that waits for the store.
   */
  catalogCheckoutCancel: {
    async inSteps(request, step) {
      const { session, left } = await step((call) => {
        const { root, sessionId } = { root: call.rootDocuments, sessionId: readText(request, "sessionId") };
        const session = findSessionByToken(root, sessionId, readText(request, "accessToken"));
        if (!session) throw new ServiceError("NOT_FOUND", "No encontramos este pago.");
        if (session.status !== "pending_gateway") return { session: describeSession(session) };
        withdrawOrder(call.draft, session, "Pedido cancelado por el comprador.");
        const cancelled = readSession(root, sessionId) ?? session;
        return { session: describeSession(cancelled), left: findGatewayPayment(call, sessionId) };
      });
      // The gateway's page may still be open. If it takes the money nevertheless, that is returned or buys the goods.
      await left?.gateways
        .closePayment(left.payment, left.account)
        .catch((error) => console.error("A gateway didn't close a payment:", error));
      return { session };
    },
  },
};
