import { formatMoney } from "../../../../core/rules/money";
import { buildSafeWhatsAppUrl } from "../../../../core/rules/whatsApp";
import { accountTypes } from "../../../payments/transferMethods/transferMethod";
import type { TransferInstructions } from "../checkoutRecords";
import type { CheckoutPage } from "../checkoutState";
import { getCheckoutTexts } from "../checkoutTexts";

/** What the instructions need to know about the store, on any page that shows them. */
export type TransferPage = Pick<CheckoutPage, "restaurantMode" | "whatsappBase">;

/**
 * Describes a transfer: what the buyer needs in the bank's application, and what the store needs to find the payment.
 */
const transferKeyTypeLabels: Partial<Record<string, string>> = {
  document: "Documento",
  phone: "Celular",
  email: "Correo",
  alphanumeric: "Llave alfanumerica",
  merchant: "Codigo de comercio",
};

export const describeKeyType = ({ transferKeyType }: TransferInstructions) =>
  transferKeyTypeLabels[transferKeyType] ?? "Llave";

export const describeAccount = ({ accountType }: Pick<TransferInstructions, "accountType">) =>
  `Cuenta ${accountTypes.find(({ value }) => value === accountType)?.label ?? accountType}`.trim();

/**
 * Returns the instructions as they are after some time has passed. When the buyer's time is over, the account's numbers
 * are removed, so that nobody pays without asking. Some transfers have no deadline.
 */
export function letTimePass(transfer: TransferInstructions, passedMs: number): TransferInstructions {
  if (!(transfer.paymentWindowMinutes > 0)) return transfer;
  const paymentWindowMinutes = Math.ceil(transfer.paymentWindowMinutes - passedMs / 60_000);
  if (paymentWindowMinutes > 0) return { ...transfer, paymentWindowMinutes };
  return { ...transfer, paymentWindowMinutes: 0, isExpired: true, accountNumber: "", transferKey: "" };
}

/** Writes all the details as one text, for copying. */
export function describeTransfer(transfer: TransferInstructions, page: TransferPage): string {
  const { accountNumber, transferKey, holderDocument, instructions } = transfer;
  return [
    `${getCheckoutTexts(page).order}: ${transfer.orderId}`,
    `Total: ${formatMoney(transfer.total)}`,
    transfer.bank && `Banco: ${transfer.bank}`,
    accountNumber && `${describeAccount(transfer)}: ${accountNumber}`,
    transferKey && `Llave Bre-B (${describeKeyType(transfer)}): ${transferKey}`,
    transfer.holderName && `Titular: ${transfer.holderName}`,
    holderDocument && `${transfer.holderDocumentType}: ${holderDocument}`,
    instructions,
  ]
    .filter(Boolean)
    .join("\n");
}

/**
 * Returns the address of the chat in which a payment is confirmed. Empty if the store has given no number, because
 * nobody else can confirm it.
 */
export function buildTransferConfirmationUrl(transfer: TransferInstructions, page: TransferPage): string {
  const { ofThisOrder, store } = getCheckoutTexts(page);
  const means =
    transfer.transferMethod === "breb" ? "la llave Bre-B indicada" : `la cuenta de ${transfer.bank || store}`;
  const total = formatMoney(transfer.total);
  const message = `Hola, quiero confirmar el pago ${ofThisOrder} ${transfer.orderId} por ${total} mediante ${means}.`;
  return buildSafeWhatsAppUrl({ baseUrl: page.whatsappBase, message });
}
