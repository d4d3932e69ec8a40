/*
 * Follows one order that is paid on delivery from its quote to its guide: whether the guide may be
 * requested, what the carrier is sent, what is saved in the order, and in which list the order
 * then stands. The cases share the customer, order, quote and form below and change copies of
 * them, so these must never be modified in place. Their amounts come back in the expected results:
 * 90,000 for the goods, 8,000 of shipping for the buyer and 10,000 for the carrier. Patches are
 * compared in part, since without a given time they carry the current one.
 */
import { expect, test } from "vitest";
import { describeGoods, GOODS_CHANGED } from "../quotes/quotedGoods";
import { buildEnvios99QuoteForm } from "../quotes/quoteForm";
import { getEnvios99GuideReadinessError } from "./guideChecks";
import { isAwaitingEnvios99Guide, listAwaitingEnvios99Guides, listPendingEnvios99GuidePrints } from "./guideLists";
import { applyEnvios99SnapshotToOrder, buildOrderShippingPatch } from "./orderShippingPatch";
import { buildEnvios99PreShipmentRequest, getRecipientEmail } from "./preShipmentRequest";
import { splitRecipientName } from "./recipient";

const warehouse = { address: "Calle 10 # 5-20", city: "Cali", department: "Valle", code: "76001000" };
const customer = {
  id: "ana",
  name: "Ana María Torres Gil",
  phone: "3001112233",
  document: "52123456",
  email: "ANA@Correo.co",
  address: "Carrera 7 # 12-4",
  city: "Pasto",
  department: "Nariño",
  cityCode: "52001000",
};
/**
 * The buyer pays 90,000 + 8,000 = 98,000. The carrier asks 10,000, so the store bears the other
 * 2,000.
 */
const order = {
  id: "order-1",
  storeId: "store",
  status: "pending_shipping",
  paymentMethod: "Contra entrega",
  customerName: customer.name,
  customerSnapshot: customer,
  items: [{ name: "Camisa", price: 90_000, quantity: 1 }],
  subtotal: 90_000,
  total: 98_000,
  shipping: { enabled: true, amount: 8_000, providerAmount: 10_000 },
};
/**
 * The declared value equals the order's total and the destination is the customer's city, so the
 * unchanged quote passes the readiness checks. It has no list of quoted goods.
 */
const quote = {
  provider: "99envios",
  quoteId: "q1",
  carrierName: "TCC",
  estimatedPrice: 10_000,
  shippingChargeAmount: 10_000,
  transportadora: { pais: "colombia", nombre: "tcc" },
  shippingChargeMode: "deduct_from_cod",
  quoteRequest: { AplicaContrapago: true, valorDeclarado: 98_000, destino: { codigo: "52001000" } },
};
/**
 * Built once from the unchanged order. Cases that change only the order still use this form, so a
 * problem they expect has to be found in the order itself.
 */
const form = buildEnvios99QuoteForm(order, warehouse);

// Four words split into two first names and two surnames, the email goes out in lower case, and an
// empty observation becomes "NA".
test("the carrier gets a recipient that it can reach, and collects what was agreed", () => {
  expect(getEnvios99GuideReadinessError(form, quote, order)).toBe("");
  expect(buildEnvios99PreShipmentRequest(order, form, quote, { observation: "" })).toMatchObject({
    AplicaContrapago: true,
    valorDeclarado: 98_000,
    diceContener: "Camisa",
    Observaciones: "NA",
    transportadora: { nombre: "tcc" },
    Destinatario: {
      nombre: "Ana María",
      primerApellido: "Torres",
      segundoApellido: "Gil",
      numeroDocumento: "52123456",
      telefono: "3001112233",
      direccion: "Carrera 7 # 12-4",
      idLocalidad: "52001000",
      correo: "ana@correo.co",
    },
  });
  // A text that is no email address still has to give one with an @.
  expect(getRecipientEmail({ email: "no tiene" })).toMatch(/@/);
  // With two words there is one surname, and the second is null instead of an empty text.
  expect(splitRecipientName("Ana Torres")).toEqual({ nombre: "Ana", primerApellido: "Torres", segundoApellido: null });
});

// Each row spoils one thing. The row with one name leaves the full name in the customer's
// snapshot, which shows that the order's own name comes first.
test.each([
  { what: "one name", change: { customerName: "Ana" }, problem: "nombre del cliente debe estar completo" },
  // Records hold "0" for customers who gave none.
  { what: "the phone 0", change: { customerSnapshot: { ...customer, phone: "0" } }, problem: "tener telefono" },
  { what: "more than was quoted", change: { items: [{ id: "shirt", quantity: 6 }] }, problem: GOODS_CHANGED },
  { what: "the document 0", change: { customerSnapshot: { ...customer, document: "0" } }, problem: "tener documento" },
])("no guide is asked for with $what", ({ change, problem }) => {
  // The goods are added to the quote here because the comparison needs them. The first test shows
  // that a quote without them isn't refused.
  const quoted = { ...quote, quotedGoods: describeGoods(order.items) };
  expect(getEnvios99GuideReadinessError(form, quoted, { ...order, ...change })).toContain(problem);
});

// These rows change the form only. The quote still holds the full code 52001000, but the short one
// in the form is what counts.
test.each([
  { what: "a village's short code", change: { destinoCodigo: "52001" }, problem: "DANE valida" },
  { what: "a pickup office", change: { deliveryType: "office" }, problem: "solo tiene confirmado" },
])("no guide is asked for with $what", ({ change, problem }) => {
  expect(getEnvios99GuideReadinessError({ ...form, ...change }, quote, order)).toContain(problem);
});

test("no guide collects less than carriers do, while one that collects nothing is still made", () => {
  // One peso decides: 98,000 - 38,001 leaves 59,999, which is too little, while the 38,000 paid
  // further down leaves 60,000, which is enough.
  const paidInPart = { ...order, madeToOrderDownPayment: { enabled: true, amount: 38_001 } };
  expect(getEnvios99GuideReadinessError(form, quote, paidInPart)).toContain("un valor inferior");
  // The quote's request still asks for collection, so this also shows that the form's choice
  // prevails.
  expect(getEnvios99GuideReadinessError({ ...form, aplicaContrapago: false }, quote, paidInPart)).toBe("");
  const enough = { ...order, madeToOrderDownPayment: { enabled: true, amount: 38_000 } };
  expect(getEnvios99GuideReadinessError(form, quote, enough)).toBe("");
});

// A dearer quote changes only the estimate: the agreed 8,000 and the store's 2,000 stay, since no
// real guide has charged the 12,000 yet.
test("what was agreed about the shipping stays until a guide really costs something else", () => {
  expect(
    buildOrderShippingPatch({ ...quote, estimatedPrice: 12_000, shippingChargeAmount: 12_000 }, order),
  ).toMatchObject({
    "shipping.amount": 8_000,
    "shipping.providerAmount": 10_000,
    "shipping.productDiscountAmount": 2_000,
    "shipping.estimatedPrice": 12_000,
    "shipping.serviceId": "",
    "shipping.schemaVersion": 2,
  });
  // Only the charge rises to 12,000 while the estimated price stays at 10,000, so the result shows
  // which of the two is used.
  const guide = {
    ...quote,
    shippingChargeAmount: 12_000,
    realGuideCreated: true,
    guideNumber: "77",
    updatedAt: "2026-05-04",
  };
  // The real guide brings the new price in: 12,000 - 8,000 leaves 4,000 for the store, all of it
  // on the only item.
  expect(applyEnvios99SnapshotToOrder(order, guide)).toMatchObject({
    updatedAt: "2026-05-04",
    items: [{ shippingProductDiscountAmount: 4_000 }],
    shipping: { providerAmount: 12_000, guideNumber: "77", quoteSnapshot: { guideNumber: "77" } },
  });
  // A test guide changes nothing in the order's quote.
  expect(applyEnvios99SnapshotToOrder(order, { ...guide, dryRun: true }).shipping).not.toHaveProperty("quoteSnapshot");
});

test("a new quote takes the place of the one that the order was sold with", () => {
  const sold = {
    ...order,
    shipping: { ...order.shipping, quoteSnapshot: { quoteId: "q0" }, envios99: { quoteId: "q0" } },
  };
  // The patch has flat keys with dots in them, so the expected key is a single name and not a
  // nested object.
  expect(buildOrderShippingPatch(quote, sold)).toMatchObject({ "shipping.quoteSnapshot": { quoteId: "q1" } });
  // An order without such a snapshot doesn't get one. The array makes the dotted text one key
  // instead of a path.
  expect(buildOrderShippingPatch(quote, order)).not.toHaveProperty(["shipping.quoteSnapshot"]);
});

test("an order that was saved without a price for its shipping costs more where the carrier collects it too", () => {
  const included = { ...quote, shippingChargeMode: "included_in_cod" };
  const unpriced = { ...order, total: 90_000, shipping: {} };
  // No shipping amount was saved, so the whole charge is added: 90,000 + 10,000 = 100,000.
  expect(buildOrderShippingPatch(included, unpriced)).toMatchObject({ total: 100_000, "shipping.amount": 10_000 });
  // The 8,000 saved in this order counts as agreed, so its total isn't written again.
  expect(buildOrderShippingPatch(included, order)).not.toHaveProperty("total");
  // The carrier deducts its price from the money for the goods, so the buyer pays the agreed total.
  const deducted = buildOrderShippingPatch(quote, unpriced);
  expect(deducted).toMatchObject({ "shipping.amount": 0, "shipping.productDiscountAmount": 10_000 });
  expect(deducted).not.toHaveProperty("total");
});

test("the rest of an order that was paid in part changes with its total", () => {
  const advance = { enabled: true, amount: 20_000, remainingAmount: 78_000, pendingAccountingAmount: 78_000 };
  const partly = { ...order, pendingAccountingAmount: 78_000, madeToOrderDownPayment: advance };
  const included = { ...quote, shippingChargeMode: "included_in_cod" };
  // The quote has to be made for what will be left to collect: 90,000 + 10,000 - 20,000 = 80,000.
  const quoteRequest = { ...quote.quoteRequest, valorDeclarado: 80_000 };
  const changed = buildOrderShippingPatch({ ...included, quoteRequest }, partly, { includeShippingCharge: true });
  expect(changed).toMatchObject({
    total: 100_000,
    pendingAccountingAmount: 80_000,
    madeToOrderDownPayment: { amount: 20_000, remainingAmount: 80_000, pendingAccountingAmount: 80_000 },
  });
  // Without the option the total stays as agreed, so the patch leaves the advance and its rest
  // alone.
  expect(buildOrderShippingPatch(quote, partly)).not.toHaveProperty("madeToOrderDownPayment");
});

const quoted = { ...order, orderNumber: "QV-1", shipping: { envios99: quote } };
/**
 * Both orders have the status "pending" and differ only in the work's own status, which decides
 * whether the parcel may leave.
 */
const work = { ...quoted, status: "pending", paymentStatus: "partial", customOrder: { enabled: true } };
const finished = { ...work, customOrder: { enabled: true, statusId: "payment_pending" } };

test.each([
  { what: "with a quote", order: quoted, isAwaiting: true },
  { what: "without one", order, isAwaiting: false },
  { what: "for finished work, whose rest is paid at the door", order: finished, isAwaiting: true },
  { what: "for work that was paid in part", order: work, isAwaiting: false },
  { what: "that was sent", order: { ...quoted, shippedAt: "2026-05-04" }, isAwaiting: false },
  {
    what: "whose request nobody confirmed",
    order: { ...quoted, shipping: { envios99: { ...quote, requiresProviderCheck: true } } },
    isAwaiting: false,
  },
])("an order $what awaits its guide: $isAwaiting", ({ order: tested, isAwaiting }) => {
  // No printed keys are passed, so the order's own fields alone decide.
  expect(isAwaitingEnvios99Guide(tested)).toBe(isAwaiting);
});

test("a guide is printed once", () => {
  const guided = { ...quoted, id: "order-2", shipping: { envios99: { ...quote, guideNumber: "77" } } };
  // The order without a guide number is left out, as there is nothing to print for it.
  expect(listPendingEnvios99GuidePrints([quoted, guided], [])).toEqual([guided]);
  // The guide's number among the printed keys is enough to take the order off the list, though the
  // order itself is unchanged.
  expect(listPendingEnvios99GuidePrints([guided], ["77"])).toEqual([]);
  // An order with a number no longer awaits a guide even before it is printed, so it can't be
  // requested twice.
  expect(listAwaitingEnvios99Guides([quoted, guided], [])).toEqual([quoted]);
});
