// @vitest-environment jsdom
import { expect, test } from "vitest";
import type { ReceiptItem, ReceiptSection } from "../receipt";
import { buildReceiptDocument, getReceiptRollHeightMm } from "./receiptDocument";

/** What stands on the paper, a line for each row. */
function readLines(request: Parameters<typeof buildReceiptDocument>[0]): string[] {
  const { body } = new DOMParser().parseFromString(buildReceiptDocument(request), "text/html");
  const rows = [...body.querySelectorAll("h1, h2, address, .row, p, footer")];
  return rows.map((row) => (row.textContent ?? "").replace(/\s+/g, " ").trim());
}

const printItem = (item: ReceiptItem) =>
  readLines({
    sections: [{ items: [item], hideTotals: true }],
    settings: { showCustomer: false, showPaymentMethod: false },
  }).slice(2);

test("a sale prints from its title to the footer", () => {
  const sale: ReceiptSection = {
    title: "Pedido #12",
    customerName: "Ana <Gómez>",
    dateText: "14/03/2026",
    paymentMethod: "Mixto",
    paymentBreakdown: [{ method: "Nequi", amount: 30_000 }, { amount: 26_000 }],
    items: [{ name: "Café", quantity: 2, price: 25_000 }],
    subtotal: 50_000,
    discountAmount: 5_000,
    discountPercent: 10,
    extraProfitAmount: 2_000,
    shippingTotal: 8_000,
    shippingCarrierName: " Coordinadora ",
    cardSurchargeAmount: 1_000,
    cardSurchargePercent: 2.5,
    total: 56_000,
  };
  const request = { storeName: "Pan & Café", storeAddress: "Calle 1 #2-3", settings: { footerText: "Gracias" } };
  expect(readLines({ ...request, sections: [sale] })).toEqual([
    "Pedido #12",
    "Pan & Café",
    "Calle 1 #2-3",
    "ClienteAna <Gómez>",
    "Fecha14/03/2026",
    "PagoMixto",
    "2 x Café $ 50.000",
    "Subtotal$ 50.000",
    "Nequi$ 30.000",
    "Pago$ 26.000",
    "Descuento 10%$ -5.000",
    "Extra$ 2.000",
    "Envio (Coordinadora)$ 8.000",
    "Recargo tarjeta 2,5%$ 1.000",
    "Total$ 56.000",
    "Gracias",
  ]);
});

test("what a section lacks prints its default, and what the store hides isn't there", () => {
  expect(readLines({ sections: [{ dateText: "hoy" }] })).toEqual([
    "Quorvi",
    "ClienteGeneral",
    "Fechahoy",
    "PagoEfectivo",
    "Subtotal$ 0",
    "Total$ 0",
  ]);
  const settings = { showAddress: false, showCustomer: false, showPaymentMethod: false };
  const ticket = { dateText: "hoy", hideTotals: true };
  expect(readLines({ sections: [ticket], settings, storeAddress: "Calle 1" })).toEqual(["Quorvi", "Fechahoy"]);
  const noted = { ...ticket, notes: ["Sin <nuez>"], items: [{ name: "Sopa", quantityLabel: "2 ×", hideAmount: true }] };
  expect(readLines({ sections: [noted], settings })).toEqual(["Quorvi", "Fechahoy", "Sin <nuez>", "2 × Sopa"]);
});

test.each<{ item: ReceiptItem; lines: string[] }>([
  { item: {}, lines: ["0 x Producto $ 0"] },
  { item: { name: "Pan", quantity: 3, price: 500, lineTotal: 0 }, lines: ["3 x Pan $ 0"] },
  {
    item: { name: "Sopa", quantityLabel: "2 ×", hideAmount: true, details: [" Sin sal ", ""] },
    lines: ["2 × Sopa", "Sin sal"],
  },
  {
    item: { name: "Té", quantity: 1, price: 900, unitDiscountAmount: 100, details: ["Frío"] },
    lines: ["1 x Té $ 900", "Frío / Descuento del producto: -$ 100 por unidad"],
  },
  {
    item: {
      quantity: 1,
      price: 900,
      unitDiscountAmount: 100,
      details: ["Descuento del producto: -$\u00a0100 por unidad"],
    },
    lines: ["1 x Producto $ 900", "Descuento del producto: -$ 100 por unidad"],
  },
])("$item prints as $lines", ({ item, lines }) => {
  expect(printItem(item)).toEqual(lines);
});

test.each([
  { logo: " https://files.example/logo.png?alt=media ", printed: true },
  { logo: "data:image/png;base64,iVBO\nRw0K==", printed: true },
  { logo: "data:image/gif;base64,R0lG", printed: false },
  { logo: "http://files.example/logo.png", printed: false },
  { logo: '/logo.png" onerror="alert(1)', printed: false },
])("the logo $logo is printed: $printed", ({ logo, printed }) => {
  const withLogo = { sections: [{}], storeLogo: logo };
  expect(buildReceiptDocument(withLogo).includes("<img")).toBe(printed);
  expect(buildReceiptDocument({ ...withLogo, settings: { receiptShowLogo: false } })).not.toContain("<img");
});

const sale = { items: [{}, {}, {}], paymentBreakdown: [{}] };

test.each([
  { sections: [], settings: {}, height: 80, page: "80mm 80mm" },
  { sections: [sale], settings: { footerText: "x".repeat(45) }, height: 139, page: "80mm 139mm" },
  { sections: [sale], settings: { footerText: "x".repeat(300), paperSize: "58mm" }, height: 169, page: "58mm 169mm" },
  { sections: [{ items: Array(200).fill({}) }], settings: {}, height: 1200, page: "80mm 1200mm" },
  { sections: [sale], settings: { paperSize: "a4" }, height: 129, page: "210mm 297mm" },
  { sections: [sale], settings: { paperSize: "letter" }, height: 129, page: "216mm 279mm" },
])("a page of $page", ({ sections, settings, height, page }) => {
  expect(getReceiptRollHeightMm(sections, settings)).toBe(height);
  expect(buildReceiptDocument({ sections, settings })).toContain(`size: ${page}; margin: 3mm`);
});
