import { withTimeout } from "../../../core/runtime/timeLimits";

interface NetworkInformation {
  saveData?: boolean;
  effectiveType?: string;
  rtt?: number;
  downlink?: number;
}

function isSlowNetworkConnection(
  connection = (globalThis.navigator as { connection?: NetworkInformation } | undefined)?.connection,
): boolean {
  if (!connection) return false;
  const { saveData, effectiveType = "", rtt = 0, downlink = 0 } = connection;
  const isThin = downlink > 0 && downlink <= 1.5;
  return Boolean(saveData) || ["slow-2g", "2g", "3g"].includes(effectiveType) || rtt >= 600 || isThin;
}

const SHIPPING_LIMIT_MS = 40_000;
const PICKUP_LIMIT_MS = 12_000;

/**
 * Returns 0, meaning no limit, for carriers on a slow line. They answer late, and a limit would make the buyer start
 * again and again.
 */
export function getShippingQuoteTimeLimit(connection?: NetworkInformation): number {
  return isSlowNetworkConnection(connection) ? 0 : SHIPPING_LIMIT_MS;
}

export const QUOTE_TIMEOUT = "catalog_shipping_quote_timeout";

/** Starts one time limit for all steps of a quote. Each step gets what the earlier ones have left. */
export function startQuoteDeadline(deliveryMode: "pickup" | "shipping") {
  const limitMs = deliveryMode === "shipping" ? getShippingQuoteTimeLimit() : PICKUP_LIMIT_MS;
  const end = Date.now() + limitMs;
  const tooLate = Object.assign(new Error(QUOTE_TIMEOUT), { details: { code: QUOTE_TIMEOUT } });
  return <Answer>(step: Promise<Answer>): Promise<Answer> =>
    limitMs > 0 ? withTimeout(step, Math.max(1, end - Date.now()), tooLate) : step;
}
