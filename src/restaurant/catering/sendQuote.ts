/*
 * Writes an event's quote as plain text and gets it to the customer. The ways out are tried in
 * order: a chat with the customer's number, then the device's own sharing, then the clipboard.
 * Each is reached only when the one before it didn't settle the matter. The amounts are those of
 * the event's priced lines and total; nothing is priced here.
 */
import { shareNativeContent } from "../../core/native/sharing";
import { formatDateAndTime } from "../../core/rules/dateTexts";
import { formatMoney } from "../../core/rules/money";
import { buildSafeWhatsAppUrl } from "../../core/rules/whatsApp";
import { writeClipboardText } from "../../ui/feedback/clipboard";
import type { ShowNotification } from "../../ui/feedback/notification";
import { openInNewWindow } from "../../ui/openInNewWindow";
import { CATERING_SERVICE_MODE_LABELS, type CateringEvent } from "./cateringEvent";

/** The text of a quote for the customer, without the kitchen's notes. */
export function writeCateringQuote(event: CateringEvent, restaurantName: string): string {
  const { eventName, customerName, serviceAt, serviceMode, guestCount, venue, lines, total } = event;
  // Parts without text drop out, so a quote without a customer has no empty "Para:" line. The
  // date, the guests and the total have words of their own and stay.
  return [
    ["Cotización", restaurantName].filter(Boolean).join(" - "),
    eventName,
    customerName && `Para: ${customerName}`,
    `Fecha: ${formatDateAndTime(serviceAt, "pendiente")}`,
    [CATERING_SERVICE_MODE_LABELS[serviceMode], venue].filter(Boolean).join(": "),
    `Personas: ${guestCount}`,
    ...lines.map(({ name, quantity, unitPrice }) => `${quantity} x ${name} - ${formatMoney(quantity * unitPrice)}`),
    `Total: ${formatMoney(total)}`,
  ]
    .filter(Boolean)
    .join("\n");
}

/** Into the customer's chat where their number is known, else wherever the person chooses. */
export async function sendCateringQuote(
  event: CateringEvent,
  { restaurantName, showNotification }: { restaurantName: string; showNotification: ShowNotification },
): Promise<void> {
  const text = writeCateringQuote(event, restaurantName);
  const chat = buildSafeWhatsAppUrl({ baseUrl: event.customerPhone, message: text, longestMessage: text.length });
  if (chat) return openInNewWindow(chat);
  try {
    const { shared, cancelled, timeout } = await shareNativeContent({ title: event.eventName, text });
    // Somebody who closed the sharing dialog has decided, so nothing is copied and no notice
    // appears.
    if (shared || cancelled || timeout) return;
    await writeClipboardText(text);
    showNotification("Cotización copiada para compartir.");
  } catch {
    // Reached when sharing or copying throws; the chat is opened before the `try`.
    showNotification("No se pudo compartir la cotización.", "error");
  }
}
