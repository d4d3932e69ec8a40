/*
 * Tests the quoting side of an order's shipping panel, from opening it to saving a quote, against
 * a cloud and a desk made for tests. The carriers' answers come from a mock whose prices depend on
 * the declared value, so that asking again with the shipping included gives another price. A test
 * opens a panel with openPanel, drives it through the functions of orderQuote and
 * shippingPanelState, and then looks at the panel, at the stored order, or at what was announced
 * and written. The tests share one order id, which beforeEach stores afresh.
 */
import type { StoreRow } from "../../../core/rules/storeRow";
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import type { Fields } from "../../../core/rules/cloudValues";
import type { CustomerRecord } from "../../../customers/customerRecord";
import { openTestShop } from "../../../local-first/testing/openTestShop";
import type { Envios99QuoteRequest } from "../../../shipping/quotes/quoteRequest";
import type { ConfirmRequest } from "../../../ui/feedback/GlobalConfirmDialog";
import { openTestDesk } from "../testing/shippingDesk";

/**
 * vi.mock is lifted above the imports, but its factory reads this constant when the mocked module
 * is first loaded. The modules under test are therefore imported dynamically further down, once
 * the constant has its value.
 */
const askCarriers = vi.fn<(store: object, order: object, request: Envios99QuoteRequest) => Promise<Fields>>();
vi.mock("../../../shipping/quotes/askCarriers", () => ({ askCarriers }));

const { cloud, session } = await openTestShop();
const quotes = await import("./orderQuote");
const panels = await import("./shippingPanelState");
const { markPanelGuideExternal } = await import("../guides/markGuideExternal");

const lamp = { id: "lamp", name: "Lámpara", price: 90_000, quantity: 1 };
/**
 * Cash on delivery for 90,000, with a shipping price of 0 already on it. Because that price
 * exists, saving a quote leaves the total at 90,000 unless somebody includes the shipping.
 */
const parcel = {
  id: "o1",
  storeId: "s1",
  status: "pending_shipping",
  paymentMethod: "Contra entrega",
  orderNumber: "QV-7",
  items: [lamp],
  subtotal: 90_000,
  total: 90_000,
  shipping: { enabled: true, amount: 0 },
  customerSnapshot: { id: "eva", name: "Eva Ruiz", cityCode: "76001000", city: "CALI", address: "Calle 5 # 1-2" },
};
const shippingOrigin = { address: "Calle 45 # 13-20", city: "BOGOTA", code: "11001000", department: "BOGOTA" };

/** Each carrier takes a hundredth of what it collects. */
const offer = (carrierName: string, freight: number, { valorDeclarado }: Envios99QuoteRequest) => ({
  id: `${carrierName}-${valorDeclarado}`,
  carrierName,
  serviceName: "Normal",
  estimatedPrice: freight + valorDeclarado / 100,
});
/**
 * Replaces the answer for the calls that follow. Offers are worked out per request: with 90,000
 * declared, Envía asks 7,000 + 900 = 7,900 and TCC 9,000 + 900 = 9,900. The id ends in the
 * declared value as well, so the same carrier has another id after a quote for another value.
 */
const answerWith = (...carriers: [name: string, freight: number][]) =>
  askCarriers.mockImplementation(async (_store, _order, request) => ({
    mode: "real-backend",
    realRequest: true,
    dryRun: false,
    request,
    quotes: carriers.map(([name, freight]) => offer(name, freight, request)),
  }));

beforeEach(async () => {
  // The reset drops the counted calls and the implementation too, so the usual two carriers have
  // to be set again after it.
  askCarriers.mockReset();
  answerWith(["TCC", 9_000], ["Envía", 7_000]);
  const { id, ...stored } = parcel;
  await cloud((store) => store.set("orders", id, stored));
});

/** A desk on which somebody wants to send the parcel. */
function openPanel(order: StoreRow = parcel, settings = {}, customers: readonly CustomerRecord[] = []) {
  // The settings of a test are spread last, so that they win over the usual ones.
  const opened = openTestDesk({
    data: { orders: [order], customers },
    settings: { activeStoreId: "s1", shippingOwnerUid: session.ownerUid, shippingOrigin, ...settings },
  });
  panels.openOrderShippingPanel(opened.desk, order);
  // A function and not a value, because the tests need the panel as it is after each step.
  const read = () => opened.desk.state.getState().panel;
  return { ...opened, read };
}
const readOrder = () => cloud((store) => store.get("orders", parcel.id));

test.each([
  { given: "no network", settings: { isOnline: false }, opens: { isOfflineNoticeOpen: true } },
  { given: "no account", settings: { isEnvios99Connected: false }, opens: { isConnectAccountOpen: true } },
  { given: "an order that is over", order: { status: "delivered" }, says: /^Solo se preparan envios/ },
])("with $given the panel stays closed, and somebody is told", ({ settings, order, opens = {}, says }) => {
  // For the first two cases a window opens in place of a notice, so the notices stay empty; for
  // the third, opens is {} and matches whatever the state is.
  const { desk, read, notices } = openPanel({ ...parcel, ...order }, settings);
  expect(read()).toBeNull();
  expect(desk.state.getState()).toMatchObject(opens);
  expect(notices).toEqual(says ? [expect.stringMatching(says)] : []);
});

// Both the delivered status and the disconnected account keep the panel closed in the test above.
// A guide number on the order lifts both, but the panel is then locked.
test("a guide can be looked at whatever became of its order, and of the store's account", () => {
  const shipping = { envios99: { guideNumber: "777", quoteId: "q" } };
  const { read } = openPanel({ ...parcel, status: "delivered", shipping }, { isEnvios99Connected: false });
  expect(read()).toMatchObject({ isGuideLocked: true, quoteSnapshot: { guideNumber: "777" } });
});

test("a parcel goes to the customer as the store knows them now, or where somebody says", async () => {
  // The order's own snapshot still says "Calle 5 # 1-2"; the customer's record is newer and wins
  // when the panel opens. What is typed afterwards wins over both, and it reaches the stored
  // request.
  const { desk, read } = openPanel(parcel, {}, [{ id: "eva", name: "Eva Ruiz", address: "Calle 9 # 3-1" }]);
  expect(read()?.form.destinoAddress).toBe("Calle 9 # 3-1");
  panels.clearOrderShippingQuote(desk);
  panels.changeOrderShippingField(desk, "destinoAddress", "Portería del colegio");
  await quotes.quoteOrderShipping(desk);
  await quotes.saveOrderShippingQuote(desk);
  expect(await readOrder()).toMatchObject({
    shipping: { envios99: { quoteRequest: { destinoAddress: "Portería del colegio" } } },
  });
});

test("the cheapest offer is chosen first, another one can be, and what is saved is on the order and in the log", async () => {
  const { desk, read, notices, written } = openPanel();
  await quotes.quoteOrderShipping(desk);
  expect(read()).toMatchObject({ quoteSnapshot: { carrierName: "Envía", estimatedPrice: 7_900 }, errorMessage: "" });
  // The id is built by offer: the carrier's name and the 90,000 that were declared.
  await quotes.selectOrderShippingQuote(desk, "TCC-90000");
  await quotes.saveOrderShippingQuote(desk);
  expect(notices).toEqual(["Cotizacion 99Envios guardada en el pedido."]);
  // The destination is kept with the quote in lower case, its parts divided by bars; the last part
  // is empty here.
  const envios99 = { quotedDestination: "calle 5 # 1-2|cali|" };
  const shipping = { carrierName: "TCC", estimatedPrice: 9_900, envios99 };
  expect(await readOrder()).toMatchObject({ total: 90_000, shipping });
  const log = { type: "shipping_quote_99envios", orderId: "o1", carrierName: "TCC", estimatedPrice: 9_900 };
  // The log entry is the last thing written, after the order.
  expect(written.at(-1)).toMatchObject(["authorization_logs", log]);
});

test("a guide that was made elsewhere is noted with the carrier that was just chosen, who is owed the shipping", async () => {
  const { desk, read, notices } = openPanel();
  const questions: ConfirmRequest[] = [];
  const setConfirmDialog = (question: ConfirmRequest) => void questions.push(question);
  // setState merges the top level only, so the other actions have to be copied or they would be
  // gone. The dialog isn't shown: its question is kept, and the test answers it by calling its
  // action.
  desk.shell.setState(({ actions }) => ({ actions: { ...actions, setConfirmDialog } }));
  await quotes.quoteOrderShipping(desk);
  markPanelGuideExternal(desk, read()?.order ?? parcel);
  // Asking alone changes nothing; the order is written when the question is confirmed.
  expect(await readOrder()).toMatchObject({ shipping: { enabled: true, amount: 0 } });
  await questions[0]?.action?.();
  const envios99 = { carrierName: "Envía", manualExternalGuide: true };
  expect(await readOrder()).toMatchObject({ shipping: { carrierName: "Envía", estimatedPrice: 7_900, envios99 } });
  expect(notices.at(-1)).toBe("Pedido marcado como guia gestionada fuera de Quorvi.");
  expect(read()).toBeNull();
});

test("the shipping that the buyer pays too shows before it is saved, and covers what the carrier takes", async () => {
  const { desk, read } = openPanel();
  await quotes.quoteOrderShipping(desk);
  // Envía's price rises with what it collects: for 97,900 declared it asks 7,000 + 979 = 7,979, no
  // longer 7,900. One more request is therefore not enough to know the total, and the test derives
  // it from the charge that was settled on.
  await quotes.includeShippingInCollection(desk);
  const preview = read();
  const total = Number(preview?.order.total);
  const charge = Number(preview?.quoteSnapshot?.shippingChargeAmount);
  expect(total).toBe(Math.round(90_000 + charge));
  expect(preview).toMatchObject({ includeShippingCharge: true, originalOrder: { total: 90_000 } });
  // Until it is saved, the higher total exists in the panel alone.
  expect(await readOrder()).toMatchObject({ total: 90_000 });

  // Chosen once more, it doesn't come on top.
  await quotes.selectOrderShippingQuote(desk, String(preview?.quoteSnapshot?.quoteId));
  // The second choice starts from originalOrder at 90,000 again, not from the total shown.
  expect(read()?.order.total).toBe(total);

  await quotes.saveOrderShippingQuote(desk);
  expect(await readOrder()).toMatchObject({ total, shipping: { amount: total - 90_000, carrierName: "Envía" } });
  // The saved order has become the panel's order. With originalOrder and the flag cleared, a later
  // save has no shipping left to add.
  expect(read()).toMatchObject({ order: { total }, originalOrder: null, includeShippingCharge: false });
});

test("a carrier that doesn't answer again leaves the order as it is", async () => {
  const { desk, read } = openPanel();
  await quotes.quoteOrderShipping(desk);
  // Envía was chosen as the cheapest, and now TCC alone answers. Its price must not slip in under
  // Envía's name, and the panel has to be usable again afterwards.
  answerWith(["TCC", 9_000]);
  await quotes.includeShippingInCollection(desk);
  expect(read()).toMatchObject({ order: { total: 90_000 }, includeShippingCharge: false });
  expect(read()?.errorMessage).toMatch(/^99Envios no devolvio una tarifa para la transportadora seleccionada/);
  expect(desk.state.getState().isPanelBusy).toBe(false);
});

test("another weight needs another quote, another document doesn't", async () => {
  const { desk, read } = openPanel();
  await quotes.quoteOrderShipping(desk);
  await quotes.includeShippingInCollection(desk);
  panels.changeOrderShippingField(desk, "tipoDocumento", "NIT");
  expect(read()?.quoteSnapshot).not.toBeNull();
  // The weight drops the quote and takes the included shipping off the order again. The change of
  // city after it finds no quote any more, and the message still has to stand.
  panels.changeOrderShippingField(desk, "peso", "4");
  panels.changeOrderShippingField(desk, "destinoNombre", "Cali");
  const errorMessage = "Los datos cambiaron. Vuelve a cotizar para actualizar precios.";
  const untouched = { order: { total: 90_000 }, originalOrder: null, includeShippingCharge: false };
  expect(read()).toMatchObject({ ...untouched, result: null, quoteSnapshot: null, errorMessage });
});

test("what fails is said in the panel, and those hear of it who look after parcels", async () => {
  const events = vi.fn();
  const { desk, read, notices } = openPanel();
  const { actions } = desk.shell.getState();
  desk.shell.setState({ actions: { ...actions, onShippingNotification: events } });
  // The error's own text is shown, not the general one that quoteOrderShipping has ready.
  askCarriers.mockRejectedValue(new Error("99Envios no pudo cotizar en este momento."));
  await quotes.quoteOrderShipping(desk);
  const failure = "99Envios no pudo cotizar en este momento.";
  expect(read()?.errorMessage).toBe(failure);
  const eventType = "shipping_quote_failed";
  expect(events).toHaveBeenCalledWith(expect.objectContaining({ eventType, orderId: "o1", status: "quote_failed" }));

  panels.changeOrderShippingField(desk, "peso", "");
  await quotes.quoteOrderShipping(desk);
  // Still one call, the failed one: the form without a weight is refused before a carrier is
  // asked.
  expect(askCarriers).toHaveBeenCalledTimes(1);
  expect(notices).toEqual([failure, "Ingresa el peso del paquete antes de cotizar."]);
});

test("another change of an order whose guide failed leaves alone what is chosen for the next", async () => {
  // A job that failed leaves its shipment on the order. When the list brings that order again with
  // only a note changed, the old TCC shipment must not replace the Envía offer that was just
  // chosen.
  const envios99 = { provider: "99envios", quoteId: "q", carrierName: "TCC", guideJobId: "job", status: "failed" };
  const failed = { ...parcel, shipping: { ...parcel.shipping, envios99 } };
  const { desk, read } = openPanel(failed);
  await quotes.quoteOrderShipping(desk);
  panels.followListedOrder(desk, { ...failed, note: "Llamar antes", updatedAt: "2026-03-06T10:00:00.000Z" });
  expect(read()?.quoteSnapshot).toMatchObject({ carrierName: "Envía" });
});

test("a guide that arrives meanwhile closes the quote", async () => {
  const { desk, read } = openPanel();
  await quotes.quoteOrderShipping(desk);
  const envios99 = { provider: "99envios", quoteId: "q", guideNumber: "777" };
  // Here the listed order does carry something newer than the panel: a guide number. It replaces
  // the chosen offer and locks the panel.
  panels.followListedOrder(desk, { ...parcel, updatedAt: "2026-03-06T10:00:00.000Z", shipping: { envios99 } });
  expect(read()).toMatchObject({ isGuideLocked: true, quoteSnapshot: { guideNumber: "777" } });
});
