/*
 * Tests the way from an order or a cart to a carrier's quote: building the form, checking it,
 * making the request from it, and opening it again after the goods, the customer or the payment
 * have changed. The tests share one store origin, one customer, one order and one cart, and change
 * spread copies of them, so no test affects another. Most expectations compare only the fields
 * that matter to the case, because forms and requests hold many more.
 */
import { expect, test, vi } from "vitest";
import { resolveEnvios99Insurance } from "./cashOnDelivery";
import { getCodCollectionValue, getDeclaredValueInfo } from "./declaredValue";
import { getEnvios99DeliveryTypeApiId, getFormDeliveryType } from "./deliveryTypes";
import { applyCurrentCustomerToOrder } from "./orderCustomer";
import { getEnvios99ContentsError, getEnvios99OrderReadinessError, validateEnvios99QuoteForm } from "./quoteChecks";
import { describeGoods } from "./quotedGoods";
import { buildEnvios99QuoteForm, keepTypedDetails } from "./quoteForm";
import { buildEnvios99QuoteRequest, formatEnvios99Date } from "./quoteRequest";
import { getShippingManagementBlockReason } from "./shippingManagement";
import { buildCartPreviewOrder, type ShippingOrder } from "./shippingOrder";
import { getShippingOrigin } from "./shippingOrigin";

/**
 * The address is given twice on purpose. The first test expects "Calle 10 # 5-20", so the separate
 * field has to win over the nested "Otra".
 */
const storeOrigin = getShippingOrigin({
  shippingOriginAddress: "Calle 10 # 5-20",
  shippingOrigin: { city: "Cali", department: "Valle del Cauca", code: "76001000", address: "Otra" },
});
const customer = {
  id: "ana",
  name: "Ana Ruiz",
  phone: "3001112233",
  address: "Carrera 7 # 12-4",
  neighborhood: "Centro",
  city: "Pasto",
  department: "Nariño",
  cityCode: "52001000",
};
/**
 * Each value sets up a case: the total of 45000 lies below the minimum of 60000, the line without
 * a name has to be left out of the contents, and no line has measures, so the smallest package is
 * used.
 */
const order: ShippingOrder = {
  id: "order-1",
  storeId: "store",
  status: "pending_shipping",
  paymentMethod: "Contra entrega",
  customerSnapshot: customer,
  items: [{ name: "Camisa", quantity: 1 }, { name: "" }, { name: "Gorra" }],
  subtotal: 45_000,
  total: 45_000,
  shipping: {},
};
/**
 * The total is one peso below the minimum of 60000, the closest amount that is still refused when
 * the carrier has to collect it.
 */
const cart = {
  cart: [{ name: "Café", quantity: 2 }],
  selectedCustomer: customer,
  cartSubtotal: 59_999,
  discountPercent: 0,
  discountAmount: 0,
  hasShipping: false,
  shippingTotal: 0,
  cartTotal: 59_999,
  shippingOrigin: storeOrigin,
};

test("opens with what the store, the customer and the goods say, and asks the carriers for that", () => {
  const form = buildEnvios99QuoteForm(order, storeOrigin);
  expect(form).toMatchObject({
    origenAddress: "Calle 10 # 5-20",
    origenLabel: "Cali - Valle del Cauca",
    destinoCodigo: "52001000",
    destinoLabel: "Pasto - Nariño",
    destinoAddress: "Carrera 7 # 12-4, Centro",
    peso: "1",
    largo: "10",
    packageEstimate: null,
    valorDeclarado: "60000",
    diceContener: "Camisa, Gorra",
    aplicaContrapago: true,
  });
  expect(validateEnvios99QuoteForm(form, order)).toBe("");
  // The form's texts become numbers here. The price of the goods stays at 45000, and only the
  // declared value is raised to 60000.
  expect(buildEnvios99QuoteRequest(order, form)).toMatchObject({
    origen: { nombre: "Cali", codigo: "76001000", departamento: "Valle del Cauca" },
    destino: { nombre: "Pasto", codigo: "52001000", departamento: "Nariño" },
    baseDeclaredValue: 45_000,
    valorDeclarado: 60_000,
    peso: 1,
    AplicaContrapago: true,
    seguro99plus: true,
  });
  expect(getDeclaredValueInfo(order)).toEqual({ productValue: 45_000, declaredValue: 60_000, minimumApplied: true });
  // Months count from zero in Date, so 2 is March. The day comes first in the result.
  expect(formatEnvios99Date(new Date(2026, 2, 5))).toBe("05-03-2026");
});

test("the carriers read their own day, also from a server in another time zone", () => {
  // At 02:30 UTC on the 28th it is still 21:30 on the 27th in Colombia, five hours behind. With
  // the server's zone set to UTC, code that reads the local day would give the 28th and fail.
  vi.stubEnv("TZ", "UTC");
  vi.useFakeTimers({ now: new Date("2026-12-28T02:30:00Z") });
  const order: ShippingOrder = { customerSnapshot: customer };
  const form = buildEnvios99QuoteForm(order, storeOrigin);
  expect(buildEnvios99QuoteRequest(order, form).fecha).toBe("27-12-2026");
  // The tests after this one need the real clock and time zone again.
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

// The quote has no note of its goods, and still its value of 90000 is kept over the order's 45000.
// So a quote without that note counts as fitting the order.
test("keeps what was quoted before", () => {
  const quoteRequest = {
    destino: { nombre: "Ipiales" },
    peso: 3,
    largo: 20,
    ancho: 15,
    alto: 12,
    valorDeclarado: 90_000,
  };
  const shipping = { envios99: { quoteId: "7", quoteRequest, diceContener: "Ropa" } };
  expect(buildEnvios99QuoteForm({ ...order, shipping }, storeOrigin)).toMatchObject({
    destinoNombre: "Ipiales",
    peso: "3",
    alto: "12",
    valorDeclarado: "90000",
    diceContener: "Ropa",
  });
});

/**
 * A box weighs 3 kg here, but the quote below says 2 kg. The weight in the form therefore tells
 * whether the old parcel was kept or a new one was estimated.
 */
const box = { id: "box", price: 70_000, shippingPackageEnabled: true, shippingWeightKg: 3 };
const measured = { ...box, shippingLengthCm: 20, shippingWidthCm: 20, shippingHeightCm: 20 };
// Six boxes weigh 6 × 3 = 18 kg and cost 6 × 70000 = 420000. A cup has no measures: beside six
// boxes the estimate still counts, because 18 is more than the quoted 2, but alone it gives no
// estimate, so the quoted parcel stays.
test.each([
  { what: "as many", items: [{ ...measured, quantity: 1 }], asked: { peso: "2", valorDeclarado: "70000" } },
  { what: "more of them", items: [{ ...measured, quantity: 6 }], asked: { peso: "18", valorDeclarado: "420000" } },
  {
    what: "a cup too",
    items: [
      { ...measured, quantity: 6 },
      { id: "cup", quantity: 1 },
    ],
    asked: { peso: "18" },
  },
  { what: "only a cup", items: [{ id: "cup", quantity: 1 }], asked: { peso: "2" } },
])("a paid parcel that had one box of 2 kg, and has $what by now, is quoted anew as $asked", ({ items, asked }) => {
  const quoteRequest = { peso: 2, largo: 20, ancho: 15, alto: 12, valorDeclarado: 70_000 };
  // The quote notes the goods that it was made for, one box. Comparing this note with the order's
  // lines is what reveals a change.
  const envios99 = { quoteId: "7", quoteRequest, quotedGoods: describeGoods([{ ...measured, quantity: 1 }]) };
  // The cup has no price, so it adds nothing to the total.
  const total = items.reduce((sum, line) => sum + ("price" in line ? line.price * line.quantity : 0), 0);
  const changed = { ...order, paymentMethod: "Transferencia", items, subtotal: total, total, shipping: { envios99 } };
  expect(buildEnvios99QuoteForm(changed, storeOrigin)).toMatchObject(asked);
});

test("a guide that is made later goes where somebody said, or else to the customer as they are then", () => {
  const typed = { destinoAddress: "Calle 5 # 1-2", diceContener: "Ropa" };
  // Goes through a whole cycle: a form is filled in, its typed details are kept with the quote,
  // the customer's address changes, and the form is built again from the saved order.
  const reopen = (change: object) => {
    const form = { ...buildEnvios99QuoteForm(order, storeOrigin), ...change };
    const envios99 = keepTypedDetails({ quoteId: "7" }, form, order);
    const moved = { ...order, customerSnapshot: { ...customer, address: "Carrera 9 # 3-1" }, shipping: { envios99 } };
    return buildEnvios99QuoteForm(moved, storeOrigin);
  };
  expect(reopen(typed)).toMatchObject(typed);
  // Nothing was typed, so the address and contents were saved as empty texts. The new form then
  // reads them from the order, and gets the customer's new address.
  expect(reopen({})).toMatchObject({ destinoAddress: "Carrera 9 # 3-1, Centro", diceContener: "Camisa, Gorra" });
});

// The note joins address, city and department in lower case, without the neighborhood. It is empty
// as soon as the parcel goes elsewhere. In the last row the address is still the customer's own,
// so the detached flag alone has to empty it.
test.each([
  { typed: "nothing", change: {}, quotedFor: "carrera 7 # 12-4|pasto|nariño" },
  { typed: "another address", change: { destinoAddress: "Calle 5 # 1-2" }, quotedFor: "" },
  { typed: "another city", change: { destinoNombre: "Cali", destinationDetachedFromCustomer: true }, quotedFor: "" },
])("a quote for which somebody typed $typed notes whose place that was: $quotedFor", ({ change, quotedFor }) => {
  const form = { ...buildEnvios99QuoteForm(order, storeOrigin), ...change };
  expect(keepTypedDetails({ quoteId: "7" }, form, order).quotedDestination).toBe(quotedFor);
});

test("collects the agreed total of a saved order, whatever the form holds", () => {
  const agreed = { ...order, total: 130_000, shipping: { amount: 12_000 } };
  const form = { ...buildEnvios99QuoteForm(agreed, storeOrigin), valorDeclarado: "75000" };
  // The form says 75000, but the buyer has agreed to pay 130000, and that is what the carrier has
  // to collect.
  expect(buildEnvios99QuoteRequest(agreed, form).valorDeclarado).toBe(130_000);
  expect(getCodCollectionValue(agreed, 150_000, 20_000)).toBe(130_000);
  // This order has no shipping amount yet. The result follows the figures passed in, and not the
  // order's total of 45000.
  expect(getCodCollectionValue(order, 60_000, 10_000, 70_000)).toBe(70_000);
});

// Of 130000, an advance of 50000 leaves 80000 to collect. An advance of the full 130000 leaves
// nothing, so cash on delivery is turned off. That row names no declared value, so none is
// compared.
test.each([
  { advance: 50_000, valorDeclarado: 80_000, AplicaContrapago: true },
  { advance: 130_000, AplicaContrapago: false },
])("what was paid in advance isn't collected again: $advance", ({ advance, ...asked }) => {
  const madeToOrderDownPayment = { enabled: true, amount: advance };
  const agreed = { ...order, total: 130_000, shipping: { amount: 12_000 }, madeToOrderDownPayment };
  expect(buildEnvios99QuoteRequest(agreed, buildEnvios99QuoteForm(agreed, storeOrigin))).toMatchObject(asked);
});

test("declares no less than a cart that grew under its form", () => {
  const preview = buildCartPreviewOrder({ ...cart, cartTotal: 200_000 });
  // The form was filled in when the cart was cheaper. Both of its values are below the cart's
  // 200000, and the request has to raise both.
  const form = { ...buildEnvios99QuoteForm(preview, storeOrigin), baseDeclaredValue: "80000", valorDeclarado: "90000" };
  expect(buildEnvios99QuoteRequest(preview, form)).toMatchObject({
    baseDeclaredValue: 200_000,
    valorDeclarado: 200_000,
  });
});

// Plus is the default for collected parcels, and wins when both kinds are chosen. An empty
// aplicaContrapago is no decision, so the payment method decides: a card means no insurance, while
// an empty method counts as cash on delivery. A clear false wins over a chosen insurance.
test.each([
  { choice: {}, insurance: "plus" },
  { choice: { seguro99: true }, insurance: "basic" },
  { choice: { seguro99: true, seguro99plus: true }, insurance: "plus" },
  { choice: { aplicaContrapago: false, seguro99plus: true }, insurance: "none" },
  { choice: { aplicaContrapago: "" }, paymentMethod: "Tarjeta", insurance: "none" },
  { choice: { aplicaContrapago: "" }, paymentMethod: "", insurance: "plus" },
  { choice: {}, paymentMethod: "cash_on_delivery", insurance: "plus" },
])("insures what is collected: $choice, $paymentMethod", ({ choice, paymentMethod = "Contra entrega", insurance }) => {
  // Comparing both flags exactly proves that the two kinds are never on together in these cases.
  expect(resolveEnvios99Insurance({ paymentMethod }, choice)).toEqual({
    seguro99: insurance === "basic",
    seguro99plus: insurance === "plus",
  });
});

// Each row spoils one field of a form that is otherwise valid, so the message can only come from
// that field. A weight of "1,5" counts as missing, because a decimal comma isn't read as a number.
test.each([
  { change: { origenAddress: " " }, error: "Completa la direccion de bodega" },
  { change: { origenCodigo: "" }, error: "Completa la ciudad de origen" },
  { change: { destinoCodigo: "" }, error: "Selecciona la ciudad destino" },
  { change: { valorDeclarado: "0" }, error: "Ingresa un valor declarado" },
  { change: { peso: "1,5" }, error: "Ingresa el peso" },
  { change: { ancho: "" }, error: "Ingresa largo, ancho y alto" },
  { change: { alto: "9" }, error: "Las medidas deben ser minimo" },
  { change: { diceContener: "Arma de juguete" }, error: 'La descripcion "Arma de juguete"' },
])("asks for what is missing: $error", ({ change, error }) => {
  expect(validateEnvios99QuoteForm({ ...buildEnvios99QuoteForm(order, storeOrigin), ...change }, order)).toContain(
    error,
  );
});

test("collects nothing for a cart below the carriers' minimum", () => {
  const collected = buildCartPreviewOrder({ ...cart, paymentMethod: "Contra entrega" });
  const paid = buildCartPreviewOrder(cart);
  // The form is built from the same preview that it is checked against, so both agree on whether
  // the carrier collects.
  const check = (preview: ShippingOrder) =>
    validateEnvios99QuoteForm(buildEnvios99QuoteForm(preview, storeOrigin), preview);
  expect(check(collected)).toContain("es de $ 60.000. Tu carrito");
  expect(check(paid)).toBe("");
});

// The accent in "pólvora" is removed before the search, so it matches "polvora". In "armas y
// alarma" the word "arma" is only a part of longer words, so it passes.
test.each([
  { contents: "pólvora", isRefused: true },
  { contents: "armas y alarma", isRefused: false },
  { contents: "", isRefused: true },
])("contents: $contents", ({ contents, isRefused }) => {
  expect(getEnvios99ContentsError(contents) !== "").toBe(isRefused);
});

test.each([
  { quote: {}, buyer: customer, error: "Cotiza y selecciona" },
  { buyer: { id: "general", name: "General" }, error: "cliente real" },
  // Records hold "0" for customers who gave none.
  { buyer: { ...customer, phone: "0" }, error: "debe tener telefono" },
  { buyer: { id: "ana", phone: "300" }, error: "debe tener direccion" },
  { buyer: customer, error: "" },
])("is ready to be sent, or not: $error", ({ quote = { quoteId: "7" }, buyer, error }) => {
  // With the form's address emptied, only the buyer can supply one. City and code stay filled in,
  // so that the buyer who has just an id and a phone gets as far as the address check.
  const form = { ...buildEnvios99QuoteForm(order, storeOrigin), destinoAddress: "" };
  const problem = getEnvios99OrderReadinessError(form, quote, order, buyer);
  // Every text includes the empty text, so a row that expects no error has to compare for
  // equality. Otherwise it would pass with any message.
  expect(error ? problem.includes(error) : problem === "").toBe(true);
});

/**
 * A made-to-order product that is paid and completed. The last two rows show that it can be
 * managed while its shipping is enabled, but no longer once it has been sent.
 */
const finished = { status: "pending", paymentStatus: "paid", customOrder: { enabled: true, isCompleted: true } };
// The shared order is waiting for shipping, so the first row passes unchanged. A delivered order
// is refused, unless it already has a guide number.
test.each([
  { change: {}, reason: "" },
  { change: { id: "" }, reason: "Selecciona un pedido valido" },
  { change: { source: "MercadoLibre" }, reason: "Mercado Libre" },
  { change: { status: "delivered" }, reason: "Solo se preparan" },
  { change: { status: "delivered", shipping: { envios99: { guideNumber: "99" } } }, reason: "" },
  { change: { status: "pending", customOrder: { enabled: true } }, reason: "" },
  { change: { ...finished, shipping: { enabled: true } }, reason: "" },
  { change: { ...finished, shipping: { enabled: true, sentAt: "2026-03-05" } }, reason: "Solo se preparan" },
])("can be managed, or not: $change", ({ change, reason }) => {
  const given = getShippingManagementBlockReason({ ...order, ...change });
  expect(reason ? given.includes(reason) : given === "").toBe(true);
});

test("sends to where the customer lives now", () => {
  const moved = { ...customer, address: "Calle 99", neighborhood: "" };
  expect(applyCurrentCustomerToOrder(order, [{ id: "luz" }, moved])).toMatchObject({
    customerId: "ana",
    customerAddress: "Calle 99",
    customerSnapshot: { city: "Pasto", address: "Calle 99" },
  });
  // Without a matching customer the very same object comes back, not a copy, which toBe checks.
  expect(applyCurrentCustomerToOrder(order, [])).toBe(order);
  // A buyer in the catalog can have the parcel sent to another address.
  const bought = applyCurrentCustomerToOrder({ ...order, source: "catalog_payment" }, [{ ...moved, document: "5241" }]);
  // The document is taken from the current customer, but the address stays the one in the order's
  // snapshot, including the neighborhood that the current customer no longer has.
  expect(bought).toMatchObject({ customerDocument: "5241", customerAddress: "Carrera 7 # 12-4, Centro" });
});

// The customer now lives in Cali, without a city code. A quote for the old city has to give way,
// and the code stays empty rather than keeping that of Pasto, so the city must be selected again.
// A quote for the new city is kept whatever its capitals, and so is one with a typed address.
test.each<{ quoted: string; request?: object; opens: [city: string, code: string] }>([
  {
    quoted: "where the customer lived",
    request: { destino: { nombre: "Pasto", codigo: "52001000" } },
    opens: ["Cali", ""],
  },
  {
    quoted: "where they live now",
    request: { destino: { nombre: "CALI", codigo: "76001000" } },
    opens: ["CALI", "76001000"],
  },
  {
    quoted: "a place that was typed",
    request: { destino: { nombre: "Tunja", codigo: "15001000" }, destinoAddress: "Calle 5" },
    opens: ["Tunja", "15001000"],
  },
  { quoted: "nothing", opens: ["Cali", ""] },
])("after a move to another city, a parcel quoted for $quoted", ({ request, opens }) => {
  const envios99 = request && { quoteId: "7", quoteRequest: request };
  // The order's own shipping city is still the old one. It mustn't win over the customer's new
  // city either, as the row without a quote shows.
  const quoted = { ...order, shipping: { city: "Pasto", envios99 } };
  const moved = applyCurrentCustomerToOrder(quoted, [{ id: "ana", city: "Cali", address: "Calle 9" }]);
  const { destinoNombre, destinoCodigo } = buildEnvios99QuoteForm(moved, storeOrigin);
  expect([destinoNombre, destinoCodigo]).toEqual(opens);
});

test("reads the delivery type in every writing", () => {
  expect(getEnvios99DeliveryTypeApiId({ quoteRequest: { IdTipoEntrega: "2" } })).toBe(2);
  expect(getEnvios99DeliveryTypeApiId({ tipoEntrega: "Rural" })).toBe(3);
  expect(getEnvios99DeliveryTypeApiId({ deliveryType: "pickup" })).toBe(0);
  // The form doesn't keep "pickup", which has the id 0 above, but falls back to delivery at an
  // address.
  expect(getFormDeliveryType({ deliveryType: "pickup" }).value).toBe("address");
  // The form's fields are empty here, so the type comes from the saved request.
  expect(getFormDeliveryType({}, { IdTipoEntrega: 2 }).value).toBe("office");
});

// "Medelli" is a name that is only partly typed. Keeping the former code would make the carriers
// collect in Cali, so the code is emptied and the label is built from the new names.
test("a warehouse's city that isn't on the carriers' list yet takes no other city's code", () => {
  const former = { city: "Cali", department: "Valle del Cauca", code: "76001000", label: "CALI - VALLE DEL CAUCA" };
  const place = { shippingOriginCity: "Medelli", shippingOriginDepartment: "ANTIOQUIA", shippingOrigin: former };
  expect(getShippingOrigin(place)).toMatchObject({ city: "Medelli", code: "", label: "Medelli - ANTIOQUIA" });
  // The same city in capitals still counts as the same, so its code is kept.
  expect(getShippingOrigin({ ...place, shippingOriginCity: "CALI" }).code).toBe("76001000");
});
