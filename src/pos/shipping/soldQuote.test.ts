import { expect, test } from "vitest";
import { toFields } from "../../core/rules/cloudValues";
import type { CustomerRecord } from "../../customers/customerRecord";
import { getIncludedShippingGuideError } from "../../shipping/quotes/collectionSummary";
import { getDestination, readdressQuote } from "../../shipping/quotes/quotedDestination";
import { buildEnvios99QuoteForm } from "../../shipping/quotes/quoteForm";
import { buildPosOrderRecord } from "../commit/posOrderRecord";
import { createPosSaleStore } from "../sale/posSaleState";
import { readSaleInCommit } from "../sale/saleInCommit";
import { createTestShell } from "../testing/posShell";
import { sendQuoteToCustomer } from "./soldQuote";

const attempt = { clientMutationId: "v1", orderNumber: "QV-1", startedAt: "2026-03-05T15:00:00.000Z" };

test.each([
  { paymentMethod: "Efectivo", quotedFor: true, isCollected: false },
  { paymentMethod: "Contra entrega", quotedFor: false, isCollected: true },
  { paymentMethod: "Contra entrega", quotedFor: true, isCollected: true },
  { paymentMethod: "Transferencia", advance: 30_000, quotedFor: true, isCollected: true },
  { paymentMethod: "Transferencia", advance: 30_000, quotedFor: false, isCollected: false },
])("paid by $paymentMethod, $advance in advance, quoted for collection: $quotedFor", (given) => {
  const { paymentMethod, advance = 0, quotedFor, isCollected } = given;
  const sale = createPosSaleStore({
    cart: [{ id: "blender", name: "Licuadora", price: 95_000, cost: 0, quantity: 1 }],
    paymentMethod,
    hasShipping: true,
    shippingAmount: "9000",
    downPaymentOrderDraft: String(advance || ""),
    shippingQuoteSnapshot: { provider: "99envios", quoteId: "7", quoteRequest: { AplicaContrapago: quotedFor } },
  });
  const commit = readSaleInCommit(sale.getState(), createTestShell());
  const options = { id: "v1", status: "pending_shipping", paymentStatus: "", downPayment: advance };
  const order = buildPosOrderRecord(commit, attempt, options);
  expect(buildEnvios99QuoteForm({ ...order }, null).aplicaContrapago).toBe(isCollected);
});

test("shipping that has become free since it was quoted isn't collected, and its guide can be made", () => {
  const included = { shippingChargeMode: "included_in_cod", shippingChargeAmount: 20_000, declaredValue: 120_000 };
  const sale = createPosSaleStore({
    cart: [{ id: "blender", name: "Licuadora", price: 100_000, cost: 0, quantity: 1 }],
    paymentMethod: "Contra entrega",
    cartFreeShippingEnabled: true,
    discountPercent: 20,
    hasShipping: true,
    shippingAmount: "20000",
    shippingQuoteSnapshot: { ...included, quoteId: "7", quoteRequest: { ...included, valorDeclarado: 120_000 } },
  });
  const commit = readSaleInCommit(sale.getState(), createTestShell());
  const order = buildPosOrderRecord(commit, attempt, { id: "v1", status: "pending_shipping", paymentStatus: "" });
  const quote = toFields(order.shipping).quoteSnapshot;
  expect(order.total).toBe(100_000);
  expect(quote).toMatchObject({ declaredValue: 100_000, quoteRequest: { valorDeclarado: 100_000 } });
  expect(getIncludedShippingGuideError({}, quote, { ...order })).toBe("");
});

test.each([
  { customer: { city: "Pasto", address: "Calle 18 # 25-10" }, goesTo: ["Pasto", "Calle 18, apto 2"] },
  { customer: { city: "Pasto", address: "Carrera 9 # 3-1" }, goesTo: ["Pasto", ""] },
  { customer: { city: "Cali", address: "Calle 18 # 25-10" }, goesTo: [undefined, ""] },
  { customer: { address: "Calle 18 # 25-10" }, goesTo: [undefined, ""] },
])("what was quoted for Calle 18 in Pasto goes to $goesTo for $customer", ({ customer, goesTo }) => {
  const quote = {
    quoteRequest: { destino: { nombre: "Pasto" }, destinoAddress: "Calle 18, apto 2" },
    quotedDestination: getDestination({ city: "Pasto", address: "Calle 18 # 25-10" }),
  };
  const { destino, destinoAddress } = toFields(readdressQuote(quote, customer).quoteRequest);
  expect([toFields(destino).nombre, destinoAddress]).toEqual(goesTo);
});

test("what the page of orders quoted for a customer's new address stays while their sale is changed", () => {
  const [before, today] = [
    { id: "eva", name: "Eva", address: "Calle 5" },
    { id: "eva", name: "Eva", address: "Calle 5", city: "Pasto" },
  ];
  const quote = { quoteRequest: { destino: { nombre: "Pasto" } }, quotedDestination: getDestination(today) };
  const shell = createTestShell({ data: { activeCustomers: [today] } });
  const changeFor = (selectedCustomer: CustomerRecord) =>
    sendQuoteToCustomer(quote, { sale: createPosSaleStore({ selectedCustomer }).getState(), shell });
  expect(changeFor(before)).toBe(quote);
  expect(changeFor({ ...before, id: "luis" })).toMatchObject({ quoteRequest: { destino: null } });
});
