/*
 * Each action reads the sale and shell stores when it is called, so it works on the cart as it
 * stands then. Copying and printing both start from buildQuotationSections, which gives one
 * section, or two when there is also a price for paying in advance; the chat needs only the
 * customer. All of them report their outcome through showNotification.
 */
import { buildWhatsAppChatLink } from "../../core/rules/whatsApp";
import type { ImagePayload } from "../../ui/images/imagePayload";
import { openInNewWindow } from "../../ui/openInNewWindow";
import { buildCartPrintRequest } from "../receipt/cartReceipt";
import { printPosReceipt } from "../receipt/printPosReceipt";
import type { PosStores } from "../sale/posSaleState";
import { copyQuoteImage, getQuoteFileName } from "./image/copyQuoteImage";
import { buildQuotationSections } from "./quotationSections";
import { buildQuoteText } from "./quoteText";

export async function copyQuote({ sale, shell }: PosStores, image: Promise<ImagePayload>): Promise<void> {
  const { settings, actions } = shell.getState();
  const text = buildQuoteText(buildQuotationSections(sale.getState(), shell.getState()), settings.storeName);
  const filename = getQuoteFileName(settings.storeName);
  // The picture is passed on as a promise that isn't awaited here. Text and file name are built
  // before the first wait, so a cart that changes meanwhile doesn't alter them.
  const { message, type } = await copyQuoteImage({ image, text, filename });
  actions.showNotification(message, type);
}

/** Opens the customer's chat, to paste the copied quotation. */
export function openQuoteCustomerChat({ sale, shell }: PosStores): void {
  const { data, actions } = shell.getState();
  const { selectedCustomer } = sale.getState();
  try {
    const link = buildWhatsAppChatLink(
      { customerId: selectedCustomer?.id, customer: selectedCustomer },
      data.activeCustomers,
    );
    if (!link) {
      actions.showNotification("El cliente no tiene WhatsApp registrado.", "error");
      return;
    }
    openInNewWindow(link);
    actions.showNotification("Chat del cliente abierto");
  } catch {
    actions.showNotification("No se pudo abrir el chat del cliente", "error");
  }
}

export async function printCartQuote({ sale, shell }: PosStores): Promise<void> {
  const request = buildCartPrintRequest(buildQuotationSections(sale.getState(), shell.getState()), shell.getState());
  // These messages replace the default, which speaks of a saved order. A failed print ends in the
  // failed message, not in a rejection.
  await printPosReceipt(request, shell.getState().actions.showNotification, {
    opened: "Ventana de impresion abierta.",
    failed: "No se pudo abrir la impresion en este dispositivo.",
  });
}
