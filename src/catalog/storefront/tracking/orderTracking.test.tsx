/*
 * Checks the windows that show buyers their orders, from the notice for those who come back to the
 * details of one order. The windows run their own code down to the network: fetch is replaced, and
 * a mock named cloud decides what the backend answers. Before a test, three order references are
 * put in the device's storage, and what the windows then remember, forget or send is read from the
 * storage, the page's text and the mock's calls. Tests with faked timers put the real ones back at
 * their end.
 */
import { act } from "react";
import { renderToString } from "react-dom/server";
import { beforeEach, expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { toStorefrontCatalog } from "../../snapshot/storefrontCatalog";
import { getStoreCatalogContacts } from "../../storeContacts";
import { getCheckoutRoad, openOrderTry } from "../checkout/orderTries";
import { CatalogOrderStatusView } from "./OrderStatusView";
import OrderTrackingWindows from "./OrderTrackingWindows";
import { readCatalogOrderTrackingRefs, rememberCatalogOrderTrackingRef } from "./orderReferences";
import { buildOrderStatusWhatsAppUrl } from "./orderTexts";
import type { TrackedOrder } from "./trackedOrder";

/**
 * Renders into the test page. A further call replaces what was shown, and null takes the windows
 * away, which lets a test imitate a buyer who leaves and comes back.
 */
const show = prepareTestPage();

/**
 * An order under way that was already paid or needs no payment: paymentState is empty, and there
 * is no transfer and no paidAmount. Tests spread it and change just the fields they are about.
 */
const order: TrackedOrder = {
  id: "o1",
  sessionId: "s1",
  orderNumber: "CAT-1",
  createdAt: "2026-03-05T15:00:00.000Z",
  statusId: "confirmed",
  statusLabel: "En preparación",
  statusColor: "#1d4ed8",
  terminal: false,
  paymentState: "",
  canRefreshPaymentStatus: false,
  timeline: [],
  deliveryMode: "shipping",
  address: "Calle 9 # 3-21, Cali",
  addressProtected: false,
  guideNumber: "",
  carrierName: "",
  total: 14_000,
  items: [{ productId: "p1", name: "Jabón", variantName: "", addonNames: [], quantity: 2 }],
};
/**
 * Terminal and without a paidAmount, so it is neither an order under way nor a cancellation that
 * the buyer must hear of.
 */
const delivered = { ...order, id: "o2", sessionId: "s2", orderNumber: "CAT-2", terminal: true };
const catalog = toStorefrontCatalog({ catalogId: "sol-ana_sol", store: { name: "Sol" } as never });

/**
 * Gets the name of the called function and the data sent to it. What it returns is what the client
 * receives, and an error thrown here rejects the request like a lost connection.
 */
const cloud = vi.fn<(name: string, data: { query?: string; references?: { sessionId: string }[] }) => object>();

beforeEach(() => {
  localStorage.clear();
  // The reference remembered last is listed first, so this order of ids makes s1 the newest and s3
  // the oldest.
  for (const sessionId of ["s3", "s2", "s1"]) {
    rememberCatalogOrderTrackingRef(catalog.id, { sessionId, accessToken: "a".repeat(64) });
  }
  // The test DOM has no matchMedia of its own, so code that asks for it would throw.
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  // Follows the form of a callable function: its name is the last part of the address, the
  // arguments are under "data", and the answer is under "result".
  vi.stubGlobal("fetch", async (address: string, { body }: RequestInit) =>
    Response.json({ result: cloud(address.split("/").at(-1) ?? "", JSON.parse(String(body)).data) }),
  );
});

const windows = {
  catalog,
  isReturning: true,
  restaurantMode: false,
  themeStyle: {},
  contacts: [],
  onClose: vi.fn(),
};

/**
 * With isPageOpen false this shows what a returning buyer gets unasked, with true the page of
 * orders. The returned mock tells whether the buyer went from the first to the second.
 */
async function open(isPageOpen: boolean, isOrdering = false) {
  const onOpenPage = vi.fn();
  show(<OrderTrackingWindows {...windows} onOpenPage={onOpenPage} isPageOpen={isPageOpen} isOrdering={isOrdering} />);
  // Lets the request made on mounting be answered, and the state that follows be rendered, before
  // a test reads the page.
  await act(async () => {});
  return onOpenPage;
}

const readText = () => document.body.textContent ?? "";

test("who comes back hears of orders under way, and opens one; what the cloud doesn't know is forgotten", async () => {
  cloud.mockImplementation((_, { references = [] }) => {
    // The buyer places another order meanwhile.
    rememberCatalogOrderTrackingRef(catalog.id, { sessionId: "s4", accessToken: "a".repeat(64) });
    // The answer leaves out s3, which was asked about, and s4, which wasn't. The first must be
    // forgotten, and the second must stay although the answer doesn't confirm it.
    const validSessionIds = references.map(({ sessionId }) => sessionId).filter((id) => id !== "s3");
    return { orders: [order, delivered], validSessionIds };
  });
  const onOpenPage = await open(false);
  expect(readText()).toContain("Tienes estas ordenes en curso");
  // CAT-2 is in the answer too, but it is terminal, so the notice passes over it.
  expect(readText()).not.toContain("CAT-2");
  expect(readCatalogOrderTrackingRefs(catalog.id).map(({ sessionId }) => sessionId)).toEqual(["s4", "s1", "s2"]);
  expect(find("li button").textContent).toMatch(/^Orden#CAT-1.*En preparación/);
  click(find("li button"));
  expect(onOpenPage).toHaveBeenCalledOnce();
  // The same windows with the page open: one order under way is enough for its address and goods
  // to be readable without a further click.
  await open(true);
  expect(readText()).toMatch(/Calle 9 # 3-21, Cali.*JabónPresentacion base2 x/);
});

// Rendering to a string runs no effects, so this is the state before a request exists. It would
// say that there are no orders if the hook didn't start with isLoading true.
test("nobody reads that there are no orders before the cloud was asked", () => {
  const firstPicture = renderToString(
    <OrderTrackingWindows {...windows} onOpenPage={vi.fn()} isPageOpen isOrdering={false} />,
  );
  expect(firstPicture).toContain("Consultando el estado actual");
  expect(firstPicture).not.toContain("No hay pedidos para mostrar.");
});

test("an order whose answer was lost is among the buyer's others", async () => {
  const trackingAccessToken = "b".repeat(64);
  // Leaves a try with an access token but no answer, as if the connection broke after the order
  // was sent.
  openOrderTry(getCheckoutRoad(catalog.id), { items: [] }, () => ({ trackingAccessToken }));
  const session = { id: "lost", status: "awaiting_transfer" };
  // The session isn't "pending_gateway", so its reference is kept. The answer with the orders has
  // no validSessionIds, so no reference is dropped.
  cloud.mockImplementation((name) => (name === "catalogCheckoutStatus" ? { session } : { orders: [order] }));
  await open(false);
  expect(cloud).toHaveBeenCalledWith("catalogCheckoutStatus", { accessToken: trackingAccessToken });
  // Lost orders are looked up before the orders are loaded, so the last call is the one that
  // carries the references, and the recovered order leads them.
  const [newest] = cloud.mock.lastCall?.[1].references ?? [];
  expect(newest).toMatchObject({ sessionId: "lost", accessToken: trackingAccessToken });
});

test("without a line a buyer reads what was known last, and the bank's numbers only as long as their time runs", async () => {
  // Promises and setTimeout keep working for real, so awaiting act still lets the requests finish.
  vi.useFakeTimers({ toFake: ["Date", "setInterval"], now: new Date("2026-03-05T15:10:00.000Z") });
  const transfer = {
    orderId: "CAT-1",
    total: 14_000,
    bank: "Banco Andino",
    accountNumber: "91234",
    paymentWindowMinutes: 30,
  };
  cloud.mockReturnValue({ orders: [{ ...order, transfer }], validSessionIds: ["s1"] });
  // This visit succeeds, which puts a copy on the device with 15:10 UTC as its time of reading.
  await open(false);
  cloud.mockImplementation(() => {
    throw new TypeError("Failed to fetch");
  });
  // Twenty of the 30 minutes have passed since the copy was made, so 10 must be left.
  vi.setSystemTime("2026-03-05T15:30:00.000Z");
  await open(true);
  click(find("li button"));
  // The time is that of the copy, not of the failed request: 15:10 UTC is 10:10 in Bogota.
  expect(readText()).toMatch(
    /Ves lo último que supimos, del 5\/03\/2026, 10:10.*: puede haber cambiado\..*CAT-1En preparación/,
  );
  expect(readText()).toMatch(/en 10 min.*91234/);
  // The page stayed open while the buyer used their bank's application.
  await act(async () => void vi.advanceTimersByTime(11 * 60_000));
  expect(readText()).toContain("El plazo para pagar este pedido terminó.");
  expect(readText()).not.toContain("91234");
  vi.useRealTimers();
});

test("who leaves the page open reads within a minute that their order was cancelled", async () => {
  vi.useFakeTimers({ toFake: ["setInterval"] });
  cloud.mockReturnValue({ orders: [order], validSessionIds: ["s1"] });
  await open(true);
  click(find("li button"));
  cloud.mockReturnValue({ orders: [{ ...order, statusLabel: "Cancelado", terminal: true }], validSessionIds: ["s1"] });
  // One tick of the page's interval asks again, and the async act waits for the answer to be
  // shown.
  await act(async () => vi.advanceTimersByTime(60_000));
  expect(readText()).toContain("Cancelado");
  // No order is open any more, so the page stops asking.
  cloud.mockClear();
  // The mock would still answer, so a request in this minute would be counted.
  await act(async () => vi.advanceTimersByTime(60_000));
  expect(cloud).not.toHaveBeenCalled();
  vi.useRealTimers();
});

test.each([
  ["about orders that are over", [delivered], false],
  ["while they pay another", [order], true],
])("nobody is disturbed %s", async (_, orders, isOrdering) => {
  cloud.mockReturnValue({ orders, validSessionIds: ["s1", "s2"] });
  await open(false, isOrdering);
  expect(readText()).toBe("");
});

test("who paid for what the store has cancelled since hears of it when they come back, once", async () => {
  // An amount above zero is what makes an order that is over count as a cancellation to tell.
  const cancelled = { ...delivered, statusLabel: "Cancelado", paidAmount: 14_000 };
  cloud.mockReturnValue({ orders: [cancelled], validSessionIds: ["s2"] });
  // The notice doesn't appear while the buyer is paying for another order.
  await open(false, true);
  expect(readText()).toBe("");
  // Unmounts the windows, so that the next call is a new visit. The hidden notice must not have
  // been noted as read, or the next visit would stay silent.
  show(null);
  const onOpenPage = await open(false);
  expect(readText()).toMatch(/La tienda canceló lo que ya habías pagado\..*CAT-2.*Cancelado/);
  click(find("li button"));
  expect(onOpenPage).toHaveBeenCalledOnce();
  show(null);
  await open(false);
  expect(readText()).toBe("");
});

test("refreshing asks again for what was searched last", async () => {
  cloud.mockReturnValue({ orders: [], validSessionIds: [] });
  await open(true);
  const field = find<HTMLInputElement>("input");
  insert(field, " 300");
  // Without its space the text has three characters, fewer than the five of SHORTEST_ORDER_QUERY.
  expect(findButton("Buscar").disabled).toBe(true);
  // The insertions add up to " 3001234 ", which is sent without the outer spaces.
  insert(field, "1234 ");
  click(findButton("Buscar"));
  await act(async () => {});
  expect(readText()).toContain("No se encontraron compras online con la referencia de busqueda.");
  click(findButton("Actualizar"));
  await act(async () => {});
  // Opening the page also loads the remembered orders, so the calls are filtered by name.
  const searches = cloud.mock.calls.filter(([name]) => name === "catalogOrderTrackingSearch");
  expect(searches.map(([, { query }]) => query)).toEqual(["3001234", "3001234"]);
});

test("an order that the store couldn't fill speaks of the money, and all its people get the same question", async () => {
  // There is no paidAmount here: the state alone makes the question one about the money.
  const refused = { ...order, statusId: "stock_unavailable" };
  const contacts = getStoreCatalogContacts({
    contacts: [
      { name: "Ana", phone: "3001234567", message: "Hola, Ana" },
      { name: "Luis", phone: "3109876543" },
    ],
  });
  const view = { order: refused, contactPhones: contacts, onRefresh: vi.fn(), refreshing: false };
  show(<CatalogOrderStatusView {...view} whatsappBase="https://wa.me/573001234567" />);
  expect(readText()).toContain("Pedido no aceptado por falta de stock.");
  click(find("a"));
  // The picker's module is loaded on demand. Waiting for the same import makes sure that it is
  // rendered before its links are read.
  await act(async () => void (await import("../ContactPicker")));
  const chats = [...find("[data-public-catalog-contact-picker]").querySelectorAll("a")].map(({ href }) => href);
  const question = encodeURIComponent("Hola, quiero confirmar la devolucion del pedido CAT-1.");
  // Ana's own greeting gives way to the question about the order, and both numbers get the country
  // code 57.
  expect(chats).toEqual([`https://wa.me/573001234567?text=${question}`, `https://wa.me/573109876543?text=${question}`]);
});

test("who left the gateway goes back to it from the order, unless the payment has arrived meanwhile", async () => {
  const unpaid = { ...order, paymentState: "pending_gateway" as const, canRefreshPaymentStatus: true };
  // The mock reads this object at the time of a call, so changing it later changes the next
  // answers.
  const answers = { session: { status: "pending_gateway" }, orders: [unpaid] };
  cloud.mockImplementation((name) => (name === "catalogCheckoutStatus" ? { session: answers.session } : answers));
  await open(true);
  click(find("li button"));
  const goBack = async () => {
    click(findButton("Volver a la pasarela"));
    await act(async () => {});
  };
  // The cloud's answer doesn't say how to open the gateway.
  await goBack();
  expect(readText()).toContain("No se pudo abrir la pasarela.");
  // The session is now decided, so the hook loads the orders again instead of opening the gateway.
  Object.assign(answers, { session: { status: "approved" }, orders: [order] });
  await goBack();
  expect(readText()).not.toContain("pasarela");
  expect(cloud).toHaveBeenCalledWith("catalogCheckoutStatus", { sessionId: "s1", accessToken: "a".repeat(64) });
});

test("who paid for an order that the store cancelled reads how much, beside the chat", () => {
  // The state "canceled" has no refund reason of its own, so the question about the money rests on
  // paidAmount.
  const cancelled = { ...order, statusId: "canceled", statusLabel: "Cancelado", terminal: true, paidAmount: 104_310 };
  const view = { order: cancelled, contactPhones: [], onRefresh: vi.fn(), refreshing: false };
  show(<CatalogOrderStatusView {...view} whatsappBase="https://wa.me/573001234567" />);
  // The \s also accepts the no-break space that currency formatting puts after the sign.
  expect(readText()).toMatch(/Pagaste \$\s104\.310\. Escríbele a la tienda por tu dinero\.Contactar a la tienda/);
  const chats = [...document.querySelectorAll("a")].map(({ href }) => decodeURIComponent(href));
  expect(chats).toEqual([expect.stringContaining("quiero confirmar la devolucion del pedido CAT-1.")]);

  // Without a number, buyers are referred to the store's social networks, or to the store itself.
  const socialLinks = [{ network: "Instagram", url: "https://example.com/sol" }];
  show(<CatalogOrderStatusView {...view} whatsappBase="" socialLinks={socialLinks} />);
  expect(readText()).toContain("Escríbele a la tienda por tu dinero.");
  expect(find<HTMLAnchorElement>("a[title=Instagram]").href).toBe("https://example.com/sol");
  // With no chat and no social network left, the text must not ask the buyer to write.
  show(<CatalogOrderStatusView {...view} whatsappBase="" />);
  expect(readText()).toMatch(/104\.310\. Ve a la tienda por tu dinero, o espera su llamada\./);
});

// The first address fails for its protocol and the second for its host. The last two are no web
// addresses at all.
test.each(["http://wa.me/573001234567", "https://elsewhere.test/573001234567", "3001234567", ""])(
  "nobody is asked about an order at %j",
  (address) => expect(buildOrderStatusWhatsAppUrl(address, order)).toBe(""),
);
