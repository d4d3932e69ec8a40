import { createDateStyle } from "../../../core/rules/dateTexts";
import { toTimestampMs } from "../../../core/rules/timestamps";
import { buildSafeWhatsAppUrl } from "../../../core/rules/whatsApp";
import { parseAddress } from "../../../core/settings/storeAddresses";
import type { TrackedOrder } from "./trackedOrder";

const momentStyle = createDateStyle({ dateStyle: "medium", timeStyle: "short", timeZone: "America/Bogota" });

/** By the store's clock, wherever the buyer is. Empty for what isn't a date. */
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

/** Why the buyer gets their money back; empty where they don't. */
export const findRefundReason = ({ statusId }: Pick<NamedOrder, "statusId">): string =>
  REFUND_REASONS.get(statusId) ?? "";

/** What a buyer asks the store about it. */
export function buildOrderStatusWhatsAppMessage(order: NamedOrder): string {
  const question =
    findRefundReason(order) || order.paidAmount
      ? "quiero confirmar la devolucion del pedido"
      : "quiero consultar el estado del pedido";
  return `Hola, ${question} ${getOrderName(order)}.`;
}

const CHAT_HOSTS = ["wa.me", "api.whatsapp.com"];

/** Empty in a store that can't be written to: a buyer's order is nobody else's business. */
export function buildOrderStatusWhatsAppUrl(storeUrl: string, order: NamedOrder): string {
  const link = parseAddress(storeUrl);
  if (link?.protocol !== "https:" || !CHAT_HOSTS.includes(link.hostname)) return "";
  return buildSafeWhatsAppUrl({ baseUrl: storeUrl, message: buildOrderStatusWhatsAppMessage(order) });
}
