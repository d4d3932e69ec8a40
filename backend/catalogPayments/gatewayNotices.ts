/*
 * Turns a gateway's notice into a settled payment. The POST handler takes the gateway's name from
 * the path and passes it to `receiveNotice` with the body and headers. There, one change of the
 * draft looks up the payment's secret, reads the notice with it, settles the payment and keeps the
 * notice's id.
 */
import { settlePayment } from "../catalogCheckout/gatewayPayments";
import type { RunChange } from "../draft";
import { ServiceError } from "../errors";
import type { Service } from "../exchange";
import type { SecretBox } from "../secretBox";
import type { GatewayOutcome, Gateways, ReceivedNotice } from "../services/gateways";
import { findOpenedPayment, keepOpenedPayment } from "./gateways";

export const NOTICES_PATH = "/gateway-notices";

const OUTCOMES: readonly GatewayOutcome[] = [
  ...(["approved", "declined", "failed", "cancelled", "expired", "refunded", "chargeback"] as const),
];

export interface NoticeReader {
  change: RunChange;
  secrets: SecretBox;
  /** Missing when no gateway is connected. */
  gateways?: Gateways;
}

/**
 * Handles a notice about a payment. Anybody can send something to this address, so nothing counts without the gateway's
 * signature. Gateways repeat a notice when its answer was lost: then it changes nothing.
 */
export function receiveNotice({ change, secrets, gateways }: NoticeReader, received: ReceivedNotice): Promise<void> {
  if (!gateways) throw new ServiceError("NOT_FOUND", "No gateway is connected here.");
  return change((draft) => {
    // The secret belongs to the opened payment, not to the store's connection, so a notice still
    // counts after the store has disconnected the gateway. It is opened only if the payment was
    // begun at the gateway that the path names.
    const notice = gateways.readNotice(received, (sessionId) => {
      const asked = findOpenedPayment(draft, sessionId);
      return asked?.provider === received.provider ? secrets.open(asked.sealedEventSecret) : "";
    });
    const { id, sessionId, outcome, amount, currency, feeAmount } = notice;
    const payment = findOpenedPayment(draft, sessionId);
    // A repeated id ends here without an error, so the gateway hears that its notice was received.
    if (!payment || payment.notices.includes(id)) return;
    if (!id || !OUTCOMES.includes(outcome) || currency !== payment.currency) {
      throw new ServiceError("INVALID_ARGUMENT", "The notice doesn't say what became of this payment.");
    }
    settlePayment(draft, { sessionId, outcome, amount, feeAmount });
    // Keeping the id in the same change as the settlement means that neither is stored without the
    // other.
    keepOpenedPayment(draft, { ...payment, state: outcome, notices: [...payment.notices, id] });
  });
}

/** Receives the gateways' notices at `/gateway-notices/<gateway>`. */
export const createNoticeReceiver = (reader: NoticeReader): Service => ({
  async handle(exchange) {
    if (exchange.method !== "POST") throw new ServiceError("NOT_FOUND", "Gateways send their notices here.");
    const body = (await exchange.readBody()).toString("utf8");
    // The added 1 skips the slash: "/gateway-notices/wompi" gives "wompi".
    const provider = exchange.path.slice(NOTICES_PATH.length + 1);
    await receiveNotice(reader, { provider, body, readHeader: (name) => exchange.header(name) });
    exchange.answerJson({ received: true });
  },
});
