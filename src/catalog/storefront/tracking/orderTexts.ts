import { createDateStyle } from "../../../core/rules/dateTexts";
import { toTimestampMs } from "../../../core/rules/timestamps";
import { buildSafeWhatsAppUrl } from "../../../core/rules/whatsApp";
import { parseAddress } from "../../../core/settings/storeAddresses";
import type { TrackedOrder } from "./trackedOrder";

const momentStyle = createDateStyle({ dateStyle: "medium", timeStyle: "short", timeZone: "America/Bogota" });

/** Formats a time in the store's time zone, wherever the buyer is. Empty for invalid dates. */
export function formatTrackingDate(moment: string): string {
  const time = toTimestampMs(moment);
  return time === undefined ? "" : momentStyle.format(time);
}

type NamedOrder = Pick<TrackedOrder, "id" | "orderNumber" | "statusId" | "paidAmount">;

export const getOrderName = ({ id, orderNumber }: Pick<NamedOrder, "id" | "orderNumber">) => orderNumber || id;

const REFUND_REASONS = new Map([
  ["stock_unavailable", "Pedido no aceptado por falta de stock."],
  ["repeated", "Pediste lo mismo de otra forma, y este pedido no se prepara."],
]);

/** Returns why the buyer gets their money back. Empty if they don't. */
export const findRefundReason = ({ statusId }: Pick<NamedOrder, "statusId">): string =>
  REFUND_REASONS.get(statusId) ?? "";

/** Writes the question that the buyer sends to the store. */
export function buildOrderStatusWhatsAppMessage(order: NamedOrder): string {
  const question =
    findRefundReason(order) || order.paidAmount
      ? "quiero confirmar la devolucion del pedido"
      : "quiero consultar el estado del pedido";
  return `Hola, ${question} ${getOrderName(order)}.`;
}

const CHAT_HOSTS = ["wa.me", "api.whatsapp.com"];

/**
 * Returns the address of the chat with the store. Empty if the store's link is no valid chat address, so that nobody
 * else learns about the order.
 */
export function buildOrderStatusWhatsAppUrl(storeUrl: string, order: NamedOrder): string {
  const link = parseAddress(storeUrl);
  if (link?.protocol !== "https:" || !CHAT_HOSTS.includes(link.hostname)) return "";
  return buildSafeWhatsAppUrl({ baseUrl: storeUrl, message: buildOrderStatusWhatsAppMessage(order) });
}
