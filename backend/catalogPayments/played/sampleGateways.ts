import { createHmac, randomUUID, timingSafeEqual } from "node:crypto";
import { roundTo } from "../../../src/core/rules/rounding";
import type { RunChange } from "../../draft";
import { refuse, ServiceError } from "../../errors";
import { parseJsonRecord } from "../../exchange";
import { readNumber, readText } from "../../plainData";
import type { GatewayOutcome, Gateways, ReceivedNotice } from "../../services/gateways";
import { getGatewayDecimals, PESOS } from "../gatewayMoney";
import { findOpenedPayment, getGatewayLabel, keepOpenedPayment, type OpenedPayment } from "../gateways";

/** The path below which each payment has a page, in place of the gateways' own pages (`gatewayPages.ts`). */
export const GATEWAY_PATH = "/sample-gateways";
export const SIGNATURE_HEADER = "X-Event-Signature";

/** The part of the price that a gateway keeps, as Colombian ones do. The fixed part is in pesos. */
const FEE_RATE = 0.0265;
const FIXED_FEE = 700;

interface Surroundings {
  change: RunChange;
  backendUrl?: string;
  wantedOutcome?: string;
}

/**
 * Plays all gateways in the local backend. They know every key and take every payment, unless a test wants a key to be
 * "refused", or the gateway to be "silent".
 */
export const createSampleGateways = ({ change, backendUrl = "", wantedOutcome = "" }: Surroundings): Gateways => ({
  async checkKeys(account) {
    if (wantedOutcome === "refused") throw refuse(`${getGatewayLabel(account)} no reconoce estas credenciales.`);
  },
  async openPayment({ sessionId }) {
    if (wantedOutcome === "silent") throw new Error("A test wanted the gateway not to answer.");
    return { type: "redirect", redirectUrl: `${backendUrl}${GATEWAY_PATH}/${encodeURIComponent(sessionId)}` };
  },
  closePayment: ({ sessionId }) =>
    change((draft) => {
      const payment = findOpenedPayment(draft, sessionId);
      if (payment?.state === "open") keepOpenedPayment(draft, { ...payment, state: "cancelled" });
    }),
  async refund() {},
  readNotice({ body, readHeader }, findSecret) {
    const notice = parseJsonRecord(body);
    const sessionId = readText(notice, "reference");
    const secret = findSecret(sessionId);
    if (!secret || !isSame(readHeader(SIGNATURE_HEADER) ?? "", sign(body, secret))) {
      throw new ServiceError("PERMISSION_DENIED", "The notice isn't signed by this payment's gateway.");
    }
    return {
      id: readText(notice, "id"),
      sessionId,
      outcome: notice.outcome as GatewayOutcome,
      amount: readNumber(notice, "amount"),
      currency: readText(notice, "currency"),
      feeAmount: readNumber(notice, "fee"),
    };
  },
});

/** Writes a notice like a gateway does, signed with the secret that it shares with the store. */
export function signNotice(payment: OpenedPayment, outcome: GatewayOutcome, eventSecret: string): ReceivedNotice {
  const { provider, sessionId, amount, currency } = payment;
  const wholeFee = amount * FEE_RATE + (currency === PESOS ? FIXED_FEE : 0);
  const fee = outcome === "approved" ? roundTo(wholeFee, getGatewayDecimals(currency)) : 0;
  const body = JSON.stringify({ id: randomUUID(), reference: sessionId, outcome, amount, currency, fee });
  const signature = sign(body, eventSecret);
  return { provider, body, readHeader: (name) => (name === SIGNATURE_HEADER ? signature : undefined) };
}

const sign = (body: string, secret: string) => createHmac("sha256", secret).update(body).digest("hex");

function isSame(given: string, expected: string): boolean {
  const [one, other] = [Buffer.from(given), Buffer.from(expected)];
  return one.length === other.length && timingSafeEqual(one, other);
}
