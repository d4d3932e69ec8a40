/*
 * Checks the two texts built from a transfer: the details for copying, and the link that confirms
 * the payment in a chat. Both tests start from one fixture, and the second overrides its method in
 * a copy.
 */
import { expect, test } from "vitest";
import type { TransferInstructions } from "../checkoutRecords";
import { describePage } from "../testing/checkoutStandIns";
import { buildTransferConfirmationUrl, describeTransfer } from "./openTransfer";

/**
 * The first test relies on accountNumber and holderDocument being empty, as it expects no lines
 * for them.
 */
const transfer: TransferInstructions = {
  orderId: "CAT-1",
  total: 92_000,
  transferMethod: "breb",
  bank: "Nequi",
  accountType: "savings",
  accountNumber: "",
  transferKey: "3001112233",
  transferKeyType: "phone",
  holderName: "Luz Arango",
  holderDocumentType: "CC",
  holderDocument: "",
  instructions: "Envía el comprobante.",
  paymentWindowMinutes: 60,
};

test("a buyer copies what the bank asks for, and no empty lines", () => {
  expect(describeTransfer(transfer, describePage()).split("\n")).toEqual([
    ...["Orden: CAT-1", "Total: $\u00a092.000", "Banco: Nequi", "Llave Bre-B (Celular): 3001112233"],
    ...["Titular: Luz Arango", "Envía el comprobante."],
  ]);
});

test("the payment is confirmed in the store's chat, and in nobody else's", () => {
  const whatsappBase = "https://wa.me/573001112233?text=Hola%20tienda";
  // With a method other than breb, the message names the account at the bank instead of the key.
  const account = { ...transfer, transferMethod: "account" };
  const address = new URL(buildTransferConfirmationUrl(account, describePage({ whatsappBase, restaurantMode: true })));
  expect(address.origin + address.pathname).toBe("https://wa.me/573001112233");
  expect(buildTransferConfirmationUrl(account, describePage({ whatsappBase: "" }))).toBe("");
  // getAll would also return the greeting that the base address already carries, so this proves
  // that the message replaces it.
  expect(address.searchParams.getAll("text")).toEqual([
    "Hola, quiero confirmar el pago del pedido CAT-1 por $ 92.000 mediante la cuenta de Nequi.",
  ]);
});
