import { createHmac, randomUUID, timingSafeEqual } from "node:crypto";
import { roundTo } from "../../src/core/rules/rounding";
import { type GatewayOutcome, settlePayment } from "../catalogCheckout/gatewayPayments";
import type { Database } from "../database";
import { ServiceError } from "../errors";
import { parseJsonRecord, type Service } from "../exchange";
import { readNumber, readText } from "../plainData";
import { getGatewayDecimals, PESOS } from "./gatewayMoney";
import { findOpenedPayment, keepOpenedPayment, type OpenedPayment } from "./gateways";

export const NOTICES_PATH = "/gateway-notices";
export const SIGNATURE_HEADER = "X-Event-Signature";

/** What a gateway tells of a payment, signed with the secret that it shares with the store. */
export interface SignedNotice {
  body: string;
  signature: string;
}

const OUTCOMES: readonly GatewayOutcome[] = [
  ...(["approved", "declined", "failed", "cancelled", "expired", "refunded", "chargeback"] as const),
];

/** The gateway's share in the price, as the local ones have it. The fixed part is in pesos. */
const FEE_RATE = 0.0265;
const FIXED_FEE = 700;

/** As the gateway writes it. */
export function signNotice(payment: OpenedPayment, outcome: GatewayOutcome, eventSecret: string): SignedNotice {
  const { sessionId, amount, currency } = payment;
  const wholeFee = amount * FEE_RATE + (currency === PESOS ? FIXED_FEE : 0);
  const fee = outcome === "approved" ? roundTo(wholeFee, getGatewayDecimals(currency)) : 0;
  const body = JSON.stringify({ id: randomUUID(), reference: sessionId, outcome, amount, currency, fee });
  return { body, signature: sign(body, eventSecret) };
}

/**
 * Anybody can send something to this address, so nothing counts without the signature. A notice that comes again, as they do
 * when an answer is lost, changes nothing.
 */
export function receiveNotice(database: Database, provider: string, { body, signature }: SignedNotice): Promise<void> {
  return database.change((draft) => {
    const notice = parseJsonRecord(body);
    const payment = findOpenedPayment(draft, readText(notice, "reference"));
    const secret = payment?.provider === provider && database.secrets.open(payment.sealedEventSecret);
    if (!payment || !secret || !isSame(signature, sign(body, secret))) {
      throw new ServiceError("PERMISSION_DENIED", "The notice isn't signed by this payment's gateway.");
    }
    const id = readText(notice, "id");
    if (payment.notices.includes(id)) return;
    const outcome = OUTCOMES.find((known) => known === notice.outcome);
    if (!id || !outcome || notice.currency !== payment.currency) {
      throw new ServiceError("INVALID_ARGUMENT", "The notice doesn't say what became of this payment.");
    }
    const [amount, feeAmount] = [readNumber(notice, "amount"), readNumber(notice, "fee")];
    settlePayment(draft, { sessionId: payment.sessionId, outcome, amount, feeAmount });
    keepOpenedPayment(draft, { ...payment, state: outcome, notices: [...payment.notices, id] });
  });
}

const sign = (body: string, secret: string) => createHmac("sha256", secret).update(body).digest("hex");

function isSame(given: string, expected: string): boolean {
  const [one, other] = [Buffer.from(given), Buffer.from(expected)];
  return one.length === other.length && timingSafeEqual(one, other);
}

/** Where the gateways send their notices: `/gateway-notices/<gateway>`. */
export function createNoticeReceiver(database: Database): Service {
  return {
    async handle(exchange) {
      if (exchange.method !== "POST") throw new ServiceError("NOT_FOUND", "Gateways send their notices here.");
      const body = (await exchange.readBody()).toString("utf8");
      const provider = exchange.path.slice(NOTICES_PATH.length + 1);
      await receiveNotice(database, provider, { body, signature: exchange.header(SIGNATURE_HEADER) ?? "" });
      exchange.answerJson({ received: true });
    },
  };
}
