/*
 * Runs the cart's shipping quote from the open window to the finished sale, with real stores and
 * only the carriers' backend replaced. Most tests open a cart, ask for prices, change something,
 * and then compare the window's state, the sale's state and the declared values that were sent.
 * The stub's prices grow with the declared value when money is collected, so a wrong value shows
 * up as a wrong price. Quotes are also kept between windows, so storage is emptied after each
 * test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { shippingCenterClient } from "../../core/backend/backendClients";
import type { CustomerRecord } from "../../customers/customerRecord";
import type { CartLine } from "../../sales/records/cartLine";
import { GOODS_CHANGED } from "../../shipping/quotes/quotedGoods";
import type { Envios99QuoteRequest } from "../../shipping/quotes/quoteRequest";
import { findSaleProblem } from "../commit/saleChecks";
import { createPosSaleStore, type PosSaleState, type PosStores } from "../sale/posSaleState";
import { getPosTotals } from "../sale/posTotals";
import { readSaleInCommit } from "../sale/saleInCommit";
import { settleSale } from "../sale/saleRules";
import { createTestShell } from "../testing/posShell";
import { addQuotedShippingToCart } from "./addQuotedShippingToCart";
import { deductShippingFromCollection, includeShippingInCollection } from "./cartCollection";
import { quoteCartShipping, selectCartShippingQuote } from "./cartQuote";
import { beginCartQuote, closeCartQuote, forgetCartQuote } from "./cartQuoteWindow";
import { updateCartQuoteForm } from "./updateCartQuoteForm";

// Vitest hoists this above the imports, so the modules under test already get the stub when they
// load.
vi.mock("../../core/backend/backendClients", () => ({ shippingCenterClient: { quote: vi.fn() } }));
const quote = vi.mocked(shippingCenterClient.quote);

/** Each asks more for money that it collects. */
const carriers = [
  { carrierName: "TCC", start: 9_000 },
  { carrierName: "Envia", start: 7_000 },
  { carrierName: "Servientrega", start: 8_000 },
];

/**
 * An offer's id holds the declared value it was made for, such as TCC-95000, and the tests use
 * that id to choose it. For 95,000 TCC asks 9,000, or 9,000 + 2,850 = 11,850 if it collects the
 * money.
 */
function answerQuote({ quoteRequest }: { quoteRequest: Envios99QuoteRequest }, asked = carriers) {
  const share = quoteRequest.AplicaContrapago ? 0.03 : 0;
  const quotes = asked.map(({ carrierName, start }) => ({
    id: `${carrierName}-${quoteRequest.valorDeclarado}`,
    carrierName,
    serviceName: "Normal",
    estimatedPrice: start + Math.round(quoteRequest.valorDeclarado * share),
  }));
  return Promise.resolve({ realRequest: true, dryRun: false, quotes });
}

beforeEach(() => {
  // The reset also empties the recorded calls, so readAskedValues counts from the start in each
  // test, and it removes answers that an earlier test put in place.
  quote.mockReset().mockImplementation((request) => answerQuote(request as never) as never);
});
afterEach(() => {
  localStorage.clear();
  // Only one test fakes the clock, but restoring it here works even if that test fails halfway.
  vi.useRealTimers();
});

const blender: CartLine = { id: "blender", name: "Licuadora", price: 95_000, cost: 0, quantity: 1 };
const customer = { id: "marta", name: "Marta", email: "marta@correo.co", city: "Pasto", cityCode: "52001000" };

/**
 * Opens a quote window for one blender and a customer in Pasto. The changes are spread last, so a
 * test can replace the cart or the customer as well.
 */
function openCart(changes: Partial<PosSaleState> = {}) {
  const showNotification = vi.fn();
  const shippingOrigin = { address: "Calle 10 # 5-20", city: "Cali", code: "76001000" };
  const settings = { envios99Enabled: true, isEnvios99Connected: true, shippingOrigin };
  const sale = createPosSaleStore({ cart: [blender], selectedCustomer: customer, ...changes });
  const stores: PosStores = {
    sale,
    shell: createStore(() => createTestShell({ settings, actions: { showNotification } })),
  };
  const getQuote = () => {
    const { cartQuote } = sale.getState();
    if (!cartQuote) throw new Error("The window is closed");
    return cartQuote;
  };
  // Forgetting drops the window but keeps the stored work, so this shows what is restored.
  // closeCartQuote, by contrast, discards the stored work too.
  const reopen = () => {
    forgetCartQuote(stores);
    beginCartQuote(stores);
  };
  beginCartQuote(stores);
  return { sale, stores, showNotification, getQuote, reopen };
}

const readAskedValues = () =>
  quote.mock.calls.map(([call]) => (call as { quoteRequest: Envios99QuoteRequest }).quoteRequest.valorDeclarado);

test("the store's usual carrier comes first, and its offer goes into the cart; what was typed for shipping isn't declared", async () => {
  const sent = { id: "earlier", shipping: { envios99: { carrierName: "TCC" } } };
  const { sale, stores, getQuote, reopen } = openCart({ hasShipping: true, shippingAmount: "8000" });
  // A new device gets the store's orders while somebody fills in the form.
  stores.shell.setState(({ data }) => ({ data: { ...data, orders: [sent] } }));
  await quoteCartShipping(stores);
  // The 8,000 typed for shipping is left out: 95,000 is asked for, not 103,000.
  expect(readAskedValues()).toEqual([95_000]);
  expect(getQuote().result?.quotes).toMatchObject(
    ["TCC", "Envia", "Servientrega"].map((carrierName) => ({ carrierName })),
  );
  // TCC is preselected although Envia is cheaper, because the earlier order went with TCC. Nothing
  // is collected here, so the price is the bare 9,000.
  expect(getQuote().quoteSnapshot).toMatchObject({ carrierName: "TCC", estimatedPrice: 9_000 });

  selectCartShippingQuote(stores, "Envia-95000");
  await addQuotedShippingToCart(stores);
  const applied = { hasShipping: true, shippingAmount: "7000", paymentMethod: "Efectivo", dialog: null };
  expect(sale.getState()).toMatchObject({ ...applied, shippingQuoteSnapshot: { carrierName: "Envia" } });
  reopen();
  expect(getQuote().quoteSnapshot).toMatchObject({ carrierName: "Envia" });
  closeCartQuote(stores);
  reopen();
  expect(getQuote()).toMatchObject({ result: null, quoteSnapshot: null });
  // Closing the window discards its stored quote, but not the offer that the cart has already
  // taken.
  expect(sale.getState()).toMatchObject({ shippingQuoteSnapshot: { carrierName: "Envia" } });
});

test("goods that are sent for nothing are declared at what they cost, also once their discount pays for it", async () => {
  // Ten percent of 95,000 is 9,500, exactly the shipping amount, so the discount and the shipping
  // cancel out.
  const discounted = { hasShipping: true, shippingAmount: "9500", discountPercent: 10 };
  const { stores } = openCart({ cartFreeShippingEnabled: true, ...discounted });
  await quoteCartShipping(stores);
  expect(readAskedValues()).toEqual([95_000]);
});

test("with the shipping in the collection the goods are still paid in full", async () => {
  const { sale, stores, getQuote, showNotification } = openCart({ paymentMethod: "Contra entrega" });
  await quoteCartShipping(stores);
  await includeShippingInCollection(stores, "TCC-95000");
  const { quoteSnapshot } = getQuote();
  const { collectionValue, estimatedPrice } = quoteSnapshot as { collectionValue: number; estimatedPrice: number };
  // The stub has a price that agrees with itself: 107,216 declared costs 9,000 + 3,216 = 12,216,
  // and 95,000 + 12,216 is 107,216 again.
  expect(quoteSnapshot).toMatchObject({ carrierName: "TCC", shippingChargeMode: "included_in_cod" });
  // As the cart's total will be.
  expect(collectionValue).toBe(95_000 + estimatedPrice);
  // Its card is the one that is shown as chosen: a press on it changes nothing.
  selectCartShippingQuote(stores, "TCC-95000");
  // The id still carries the first declared value, so the card has to be matched to an offer that
  // was priced anew. toBe checks that the very same object stays.
  expect(getQuote().quoteSnapshot).toBe(quoteSnapshot);

  deductShippingFromCollection(stores);
  expect(getQuote()).toMatchObject({ quoteSnapshot: null, form: { valorDeclarado: "95000" } });
  expect(getQuote().result?.quotes).toHaveLength(3);

  // Now only Envia answers, while TCC is the one being included. The task has to end with an error
  // instead of quietly changing the carrier.
  quote.mockImplementation((request) => answerQuote(request as never, [{ carrierName: "Envia", start: 1 }]) as never);
  await includeShippingInCollection(stores, "TCC-95000");
  expect(showNotification).toHaveBeenLastCalledWith(getQuote().errorMessage, "error");
  expect(getQuote()).toMatchObject({ isBusy: false, errorMessage: expect.stringContaining("transportadora") });
  await addQuotedShippingToCart(stores);
  // The offer can't be added after that failure, so the cart stays without shipping.
  expect(sale.getState().hasShipping).toBe(false);
});

const box: CartLine = { id: "box", name: "Caja", price: 165_900, cost: 0, quantity: 1, madeToOrder: true };

test("an advance isn't collected at the door, but a lost parcel is worth it too", async () => {
  const { sale, stores, getQuote } = openCart({ cart: [box], downPaymentOrderDraft: "50.000" });
  await quoteCartShipping(stores);
  updateCartQuoteForm(stores, "aplicaContrapago", true);
  await quoteCartShipping(stores);
  // Without collection the parcel is declared at its full 165,900. With it, the advance of 50,000
  // is taken off, which leaves 115,900.
  expect(readAskedValues()).toEqual([165_900, 115_900]);
  await includeShippingInCollection(stores, "TCC-115900");
  const { collectionValue } = getQuote().quoteSnapshot ?? {};
  await addQuotedShippingToCart(stores);
  const { balanceAfterDownPayment, shippingTotal } = getPosTotals(sale.getState(), stores.shell.getState());
  expect(collectionValue).toBe(115_900 + shippingTotal);
  // What the carrier collects and what the till still expects come from separate calculations, and
  // they must agree to the peso.
  expect(collectionValue).toBe(balanceAfterDownPayment);

  beginCartQuote(stores);
  updateCartQuoteForm(stores, "aplicaContrapago", false);
  // Once nothing is collected, the advance no longer lowers the declared value.
  expect(getQuote().form.valorDeclarado).toBe("165900");
});

test.each([
  { advance: "120.000", refused: false },
  { advance: "150.000", refused: true },
])("what an advance of $advance leaves is too little to be collected: $refused", async ({ advance, refused }) => {
  // Of 165,900, the first advance leaves 45,900 and the second 15,900. With 20,000 for shipping
  // that makes 65,900 and 35,900, and only the latter is refused.
  const paid = { paymentMethod: "Contra entrega", downPaymentOrderDraft: advance };
  const { sale, stores, showNotification } = openCart({ cart: [box], ...paid });
  // This answer is the same for any declared value, so the advance alone decides the outcome.
  quote.mockResolvedValue({ quotes: [{ id: "1", carrierName: "TCC", estimatedPrice: 20_000 }] } as never);
  await quoteCartShipping(stores);
  await addQuotedShippingToCart(stores);
  expect(sale.getState().hasShipping).toBe(!refused);
  const total = getPosTotals(sale.getState(), stores.shell.getState()).cartTotal;
  expect(total).toBe(refused ? 165_900 : 185_900);
  const says = expect.stringContaining("Con su envío, este pedido tiene un valor inferior");
  if (refused) expect(showNotification).toHaveBeenLastCalledWith(says, "error");
});

test("what was done for a cart is there again while the cart is the same, and its prices for a day", async () => {
  // Only Date is faked. Real timers and promises keep running, so the awaited quotes still finish.
  vi.useFakeTimers({ toFake: ["Date"] });
  const { sale, stores, getQuote, reopen, showNotification } = openCart();
  updateCartQuoteForm(stores, "destinoAddress", "Calle 18 # 25-10");
  await quoteCartShipping(stores);
  selectCartShippingQuote(stores, "TCC-95000");
  reopen();
  expect(getQuote()).toMatchObject({
    quoteSnapshot: { carrierName: "TCC" },
    form: { destinoAddress: "Calle 18 # 25-10" },
  });

  // After 25 hours the prices are gone, but the typed address is restored, because the form
  // doesn't expire with them.
  vi.setSystemTime(Date.now() + 25 * 3_600_000);
  reopen();
  expect(getQuote()).toMatchObject({ result: null, quoteSnapshot: null, form: { destinoAddress: "Calle 18 # 25-10" } });
  expect(showNotification).toHaveBeenLastCalledWith(
    expect.stringContaining("La cotización guardada venció"),
    "warning",
  );

  // Another customer makes it another cart: the city comes from the new customer, and the address
  // typed for Marta mustn't follow.
  sale.setState({ selectedCustomer: { ...customer, id: "jairo", city: "Cali" } });
  reopen();
  expect(getQuote().form).toMatchObject({ destinoNombre: "Cali", destinoAddress: "" });

  sale.setState({ cart: [{ ...blender, quantity: 2 }] });
  reopen();
  // Two blenders at 95,000 are declared at 190,000, so a stored form for one of them isn't reused.
  expect(getQuote().form).toMatchObject({ destinoAddress: "", valorDeclarado: "190000" });
});

test("a parcel that was quoted for one customer doesn't go to where another one lives", async () => {
  const { sale, stores } = openCart();
  await quoteCartShipping(stores);
  await addQuotedShippingToCart(stores);
  const { hasShipping, shippingAmount, shippingQuoteSnapshot } = sale.getState();
  // settleSale gets the sale as it would become and the sale as it was, and can tell from the two
  // whether the destination moved.
  const choose = (selectedCustomer: CustomerRecord) =>
    settleSale({ ...sale.getState(), selectedCustomer }, sale.getState(), stores.shell.getState());
  // A changed email doesn't affect where the parcel goes, so the quote survives.
  expect(choose({ ...customer, email: "" })).toMatchObject({ hasShipping, shippingAmount, shippingQuoteSnapshot });
  const corrected = choose({ ...customer, city: "Cali" });
  // The sale can't be charged before somebody names a price.
  expect(corrected).toMatchObject({ hasShipping: true, shippingAmount: "", shippingQuoteSnapshot: null });
});

test("collecting the money decides how the cart is paid, and which insurance it has", () => {
  const { sale, stores, getQuote, reopen } = openCart({ paymentMethod: "Tarjeta" });
  const collect = (isCollected: boolean) => updateCartQuoteForm(stores, "aplicaContrapago", isCollected);
  collect(true);
  expect(sale.getState().paymentMethod).toBe("Contra entrega");
  // The order inside the quote has to follow the sale's payment method, or the next quote would be
  // asked for under the old one.
  expect(getQuote()).toMatchObject({ form: { seguro99plus: true }, order: { paymentMethod: "Contra entrega" } });
  updateCartQuoteForm(stores, "seguro99", true);
  // The two insurances exclude each other: choosing one switches the other off.
  expect(getQuote().form).toMatchObject({ seguro99: true, seguro99plus: false });
  reopen();
  expect(getQuote().form).toMatchObject({ aplicaContrapago: true, seguro99: true });
  collect(false);
  // The method from before the collection comes back, even though the window was reopened in
  // between.
  expect(sale.getState().paymentMethod).toBe("Tarjeta");
  expect(getQuote().form).toMatchObject({ seguro99: false, seguro99plus: false });
  collect(true);
  // The insurance chosen earlier is remembered while collection is off, instead of the default
  // returning.
  expect(getQuote().form).toMatchObject({ seguro99: true, seguro99plus: false });
  // An advance came by transfer meanwhile, and too little is left for the carrier to collect.
  sale.setState({ downPaymentOrderDraft: "80.000", downPaymentMethod: "Transferencia" });
  collect(false);
  // Now the advance's method wins over the remembered card. 95,000 less 80,000 leaves 15,000.
  expect(sale.getState().paymentMethod).toBe("Transferencia");
});

test("an order that is changed stays paid at the door", () => {
  const editingLayaway = { id: "order-1", transactionKind: "order" } as const;
  const { sale, stores, getQuote } = openCart({ paymentMethod: "Contra entrega", editingLayaway });
  // The switch has no effect while an existing order is edited: both the sale and the form keep
  // collection on.
  updateCartQuoteForm(stores, "aplicaContrapago", false);
  expect(sale.getState().paymentMethod).toBe("Contra entrega");
  expect(getQuote().form.aplicaContrapago).toBe(true);
});

const CHANGED = "Los datos cambiaron. Vuelve a cotizar para actualizar precios.";
// Fields that affect the price drop the offers and ask for a new quote. The charge mode keeps the
// offers but clears the choice, and the last field changes neither. The const assertion keeps the
// field names as literals, which updateCartQuoteForm needs for its types.
test.each([
  { field: "destinoNombre", value: "CALI", hasResult: false, hasChoice: false, says: CHANGED },
  { field: "peso", value: "3", hasResult: false, hasChoice: false, says: CHANGED },
  { field: "aplicaContrapago", value: false, hasResult: false, hasChoice: false, says: CHANGED },
  { field: "shippingChargeMode", value: "included_in_cod", hasResult: true, hasChoice: false, says: "" },
  { field: "transportadoraPais", value: "peru", hasResult: true, hasChoice: true, says: "" },
] as const)(
  "after $field became $value, prices stay: $hasResult",
  async ({ field, value, hasResult, hasChoice, says }) => {
    const { stores, getQuote } = openCart({ paymentMethod: "Contra entrega" });
    await quoteCartShipping(stores);
    updateCartQuoteForm(stores, field, value);
    const { result, quoteSnapshot, errorMessage } = getQuote();
    expect([result !== null, quoteSnapshot !== null, errorMessage]).toEqual([hasResult, hasChoice, says]);
  },
);

test("an answer for a window that was closed, or that failed, leaves the cart alone", async () => {
  const { sale, stores, getQuote } = openCart();
  // Only the first request fails. Its message reaches the window, which is idle again and can be
  // used for another try.
  quote.mockRejectedValueOnce(new Error("No pudimos conectar"));
  await quoteCartShipping(stores);
  expect(getQuote()).toMatchObject({ errorMessage: "No pudimos conectar", isBusy: false, result: null });

  const answered = quoteCartShipping(stores);
  closeCartQuote(stores);
  // While an answer is awaited, closing does nothing and the window stays busy. Only forgetting
  // removes it.
  expect(getQuote().isBusy).toBe(true);
  forgetCartQuote(stores);
  await answered;
  // The late answer finds no window and must not bring one back.
  expect(sale.getState()).toMatchObject({ cartQuote: null, hasShipping: false });
});

test("goods that came after the quote are sold without another price only where no carrier gives one", async () => {
  const { sale, stores } = openCart();
  // Reads the sale just as it would be charged and checks for this one problem, so other problems
  // don't count as a refusal.
  const isRefused = () =>
    findSaleProblem(readSaleInCommit(sale.getState(), stores.shell.getState()))?.message === GOODS_CHANGED;
  await quoteCartShipping(stores);
  await addQuotedShippingToCart(stores);
  sale.setState({ cart: [{ ...blender, quantity: 90 }] });
  // The taken offer was made for one blender, and ninety are in the cart now.
  expect(isRefused()).toBe(true);

  beginCartQuote(stores);
  quote.mockRejectedValueOnce(new Error("Ninguna transportadora lo lleva"));
  await quoteCartShipping(stores);
  // A failed request for the new goods lifts the refusal, since otherwise the sale could never be
  // finished.
  expect(isRefused()).toBe(false);
  await quoteCartShipping(stores);
  // As soon as carriers answer again there is a price to take, so the old offer is refused once
  // more.
  expect(isRefused()).toBe(true);
});
