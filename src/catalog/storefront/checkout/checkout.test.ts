import { beforeEach, expect, test, vi } from "vitest";
import type { CheckoutPaymentMethod, CheckoutStartRequest } from "./checkoutRecords";
import { type CheckoutPage, type CheckoutServices, createCheckout, listDeliveryModes } from "./checkoutState";
import { followTransfer, leaveGateway, returnToGateway } from "./paymentStatus";
import { startCatalogCheckout } from "./placeOrder";
import { chooseDeliveryMode, choosePaymentMethod, followPage, openCheckout, renewQuoteAfterPause } from "./quoteSteps";
import { listRecipientFields } from "./recipient";
import { buyer, describeMethod, describePage, describeQuote, lamp } from "./testing/checkoutStandIns";

// Only the loading of the list is replaced, by an empty one; the module's other exports stay real.
vi.mock("../../../shipping/places/municipalities", async (load) => ({
  ...(await load<object>()),
  loadDaneMunicipalities: async () => [],
}));

const NOW = Date.parse("2026-03-05T10:00:00Z");
/**
 * Counts from the faked clock at the time of the call, not from NOW. A price fetched after the
 * clock was moved is therefore valid for its full time again.
 */
const inMinutes = (minutes: number) => new Date(Date.now() + minutes * 60_000).toISOString();

const transfer = describeMethod({ provider: "transfer", bank: "Bancolombia" });
const gateway = describeMethod({ provider: "wompi" });
const collected = describeMethod({ provider: "cashondelivery" });

/**
 * Builds a refusal by the cloud, with its code under details. A lost connection looks different in
 * these tests: its code stands on the error itself, and nobody knows whether the order was
 * created.
 */
const refuse = (code: string, message = "") => Object.assign(new Error(message), { details: { code } });

/** Creates a cloud that sells one lamp. Tests can replace its answers. */
function openCloud() {
  // The usual answer to an order: it exists and waits for a transfer.
  const session = { id: "session-1", orderId: "order-1", status: "awaiting_transfer", total: 92_000 };
  const client = {
    shippingOptions: vi.fn(async ({ paymentMode }: { paymentMode?: string }) => {
      // Collection costs 15,000 instead of 12,000 and has its own quote id. The beginning of that
      // id matters, because the quote below reads it.
      const isCollected = paymentMode === "cash_on_delivery";
      const option = { id: "inter", carrierName: "Interrápida", estimatedPrice: isCollected ? 15_000 : 12_000 };
      const quoteId = isCollected ? "collected-1" : "prepaid-1";
      return { quoteId, expiresAt: inMinutes(60), options: [option], cashOnDelivery: isCollected };
    }),
    quote: vi.fn(async ({ delivery }: { delivery: { shippingQuoteId: string } }) => {
      // Payment at the door has its final price only if the quote was asked with the carrier's
      // price for collection. The first quote of a window that ships is made with "prepaid-1", so
      // there it isn't final yet.
      const isFinal = delivery.shippingQuoteId.startsWith("collected");
      const methods = [transfer, gateway, { ...collected, finalShippingQuote: isFinal }];
      return { quote: describeQuote(), methods };
    }),
    start: vi.fn(async (_: CheckoutStartRequest): Promise<object> => {
      return { session, transfer: { orderId: "order-1", total: 92_000 } };
    }),
    status: vi.fn(async ({ sessionId }: { sessionId?: string }): Promise<object> => {
      // A request without a session id, with the access token alone, finds no order here. A test
      // in which an order with a lost answer did reach the store must replace this answer.
      if (!sessionId) throw new Error("No encontramos este pago.");
      return { session: { ...session, status: "declined" } };
    }),
    cancel: vi.fn(async () => ({})),
  };
  const launch = vi.fn(async () => {});
  // Opens a window as the dialog does: it creates the checkout and starts its first step at once.
  // Tests that need a price wait for "ready" before they act. Opening again within a test stands
  // for a buyer who returns.
  const open = (changes: Partial<CheckoutPage> = {}) => {
    const page = describePage(changes);
    const checkout = createCheckout(page, { client, launch } as unknown as CheckoutServices);
    const close = openCheckout(checkout);
    const see = () => checkout.store.getState();
    const isAt = (status: string) => vi.waitFor(() => expect(see().status).toBe(status));
    const choose = (method: CheckoutPaymentMethod) => choosePaymentMethod(checkout, method);
    return { page, checkout, close, see, isAt, choose, confirm: () => startCatalogCheckout(checkout) };
  };
  // The keys in the order of sending. Equal keys mean that the same order was sent again,
  // different ones that another order was meant.
  const sentKeys = () => client.start.mock.calls.map(([{ idempotencyKey }]) => idempotencyKey);
  return { client, launch, open, sentKeys };
}

// An order kept by one test would be found by the next, so the storage is emptied first. Only Date
// is faked, so timers and promises run on as usual. The returned function gives the real clock
// back after each test.
beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers({ now: NOW, toFake: ["Date"] });
  return () => vi.useRealTimers();
});

test("a transfer's data stay in sight while the page empties the cart", async () => {
  const { client, open } = openCloud();
  const onRememberOrder = vi.fn();
  // Empties the cart from within the callback, as a page does once the order exists. The callback
  // reads window only when the order is confirmed, by which time it has been assigned.
  const onOrderCreated = vi.fn(() => followPage(window.checkout, { ...window.page, items: [] }));
  const window = open({ onRememberOrder, onOrderCreated });
  await window.isAt("ready");
  await window.confirm();
  expect(window.see()).toMatchObject({ status: "transfer", transfer: { orderId: "order-1" } });
  expect(onOrderCreated).toHaveBeenCalledWith({
    sessionId: "session-1",
    orderId: "order-1",
    isSeen: true,
    isAtGateway: false,
  });
  const [[request]] = client.start.mock.calls as [[CheckoutStartRequest]];
  expect(request).toMatchObject({ methodId: "transfer", items: [{ productId: "lamp", quantity: 1 }] });
  // The token is made before the order is sent, as 64 hexadecimal digits, and the page gets the
  // same one to remember. With it the buyer can find the order later.
  expect(request.trackingAccessToken).toMatch(/^[0-9a-f]{64}$/);
  expect(onRememberOrder).toHaveBeenCalledWith({ sessionId: "session-1", accessToken: request.trackingAccessToken });
  // The emptied cart must not lead to a new quote, which would replace the transfer's data on the
  // screen.
  expect(client.quote).toHaveBeenCalledOnce();
});

test.each([
  ["awaiting_transfer", "transfer", ""],
  ["cancelled", "result", expect.stringContaining("no hagas la transferencia")],
  ["approved", "result", ""],
])("whoever comes back from their bank to an order that is %s sees the %s", async (status, view, error) => {
  const { client, open } = openCloud();
  const { checkout, isAt, confirm, see } = open();
  await isAt("ready");
  await confirm();
  // The first look at the order fails. That says nothing about the order, so the transfer's data
  // must stay; only the second look, which gets an answer, may change the view.
  client.status.mockRejectedValueOnce(new Error("No hay conexión."));
  await followTransfer(checkout);
  expect(see().status).toBe("transfer");
  client.status.mockResolvedValueOnce({ session: { id: "session-1", orderId: "order-1", status, total: 92_000 } });
  await followTransfer(checkout);
  expect(see()).toMatchObject({ status: view, error });
});

test("a buyer whose window is open reads the account that the store has corrected", async () => {
  const { client, open } = openCloud();
  const { checkout, isAt, confirm, see } = open();
  await isAt("ready");
  await confirm();
  // The order and its status are the same as before, and only the account differs. The new data
  // must still replace those on the screen, or the buyer would pay into the wrong account.
  const corrected = { orderId: "order-1", total: 92_000, accountNumber: "912-345678-02" };
  const session = { id: "session-1", orderId: "order-1", status: "awaiting_transfer", total: 92_000 };
  client.status.mockResolvedValueOnce({ session, transfer: corrected });
  await followTransfer(checkout);
  expect(see()).toMatchObject({ status: "transfer", transfer: corrected });
});

test("an order whose answer got lost is sent again with its key, also after the window was closed", async () => {
  const { client, open, sentKeys } = openCloud();
  const noAnswer = Object.assign(new Error("Sin conexión."), { code: "functions/unavailable" });
  // Two answers get lost, one for the first press and one for the second. From the third sending
  // on, the usual answer applies.
  client.start.mockRejectedValueOnce(noAnswer).mockRejectedValueOnce(noAnswer);
  const first = open();
  await first.isAt("ready");
  await first.confirm();
  const error = expect.stringMatching(/no se creará dos veces/);
  expect(first.see()).toMatchObject({ status: "error", error, failedStep: "answer" });
  await first.confirm();
  first.close();
  const second = open();
  await second.isAt("ready");
  // The second window becomes ready without asking the carriers again, so it uses the price that
  // the first one got.
  expect(client.shippingOptions).toHaveBeenCalledOnce();
  await second.confirm();
  const third = open();
  await third.isAt("ready");
  await third.confirm();
  const [key, ...others] = sentKeys();
  // Four orders were sent. The first three share a key: the original, the retry in the same window
  // and the one from the second window, which gets an answer. After that answer the order is
  // finished, so the third window needs a key of its own.
  expect(others).toEqual([key, key, expect.not.stringMatching(key ?? "")]);
});

test("a buyer finds the order whose answer got lost, and isn't told that their own has sold out the goods", async () => {
  const { client, open } = openCloud();
  const onOrderCreated = vi.fn();
  client.start.mockRejectedValue(Object.assign(new Error("Sin conexión."), { code: "functions/unavailable" }));
  const first = open();
  await first.isAt("ready");
  await first.confirm();
  first.close();
  // From here on the goods count as sold out, because the buyer's own order holds them. Each
  // window below must look for that order before it believes the refusal.
  client.quote.mockRejectedValue(refuse("catalog_stock_unavailable", "Lámpara está agotado."));

  const session = { id: "session-1", orderId: "order-1", status: "pending_gateway", total: 92_000 };
  // The order that is found waits for a gateway that was never opened. It is cancelled to release
  // the goods, and since the quote is still refused, this window ends in an error.
  client.status.mockResolvedValueOnce({ session });
  const unpaid = open();
  await unpaid.isAt("error");
  expect(client.cancel).toHaveBeenCalledWith(expect.objectContaining({ sessionId: "session-1" }));
  unpaid.close();

  const transfer = { orderId: "CAT-1", total: 92_000 };
  // This time the order waits for a transfer, so it is shown as the buyer's own instead of the
  // refusal.
  client.status.mockResolvedValueOnce({ session: { ...session, status: "awaiting_transfer" }, transfer });
  const second = open({ onOrderCreated });
  await second.isAt("transfer");
  expect(second.see()).toMatchObject({ transfer, notice: expect.stringMatching(/^La tienda ya tenía este pedido/) });
  expect(onOrderCreated).toHaveBeenCalledOnce();
  const [[request]] = client.start.mock.calls as [[CheckoutStartRequest]];
  // The session id was in the answer that got lost. The token was made on the buyer's side and
  // kept, so it is the only way to ask.
  expect(client.status).toHaveBeenLastCalledWith({ accessToken: request.trackingAccessToken });
});

test("who changes the cart after an answer got lost reads that the first order stands, and finds it", async () => {
  const { client, open } = openCloud();
  client.start.mockRejectedValue(Object.assign(new Error("Sin conexión."), { code: "functions/unavailable" }));
  const first = open();
  await first.isAt("ready");
  await first.confirm();
  first.close();
  const session = { id: "session-1", orderId: "order-1", status: "awaiting_transfer", total: 92_000 };
  client.status.mockResolvedValue({ session, transfer: { orderId: "CAT-1", total: 92_000 } });
  const onRememberOrder = vi.fn();
  // Two lamps instead of one make it another cart. The order that was found doesn't belong to it,
  // so the window goes on to a new price and mentions the earlier order in a notice.
  const second = open({ items: [{ ...lamp, quantity: 2 }], onRememberOrder });
  await second.isAt("ready");
  expect(second.see().notice).toMatch(/^Tu pedido anterior, por .*92\.000, sí quedó creado/);
  // The notice passes, so the page must also remember the earlier order for the buyer to reach it
  // later.
  expect(onRememberOrder).toHaveBeenCalledWith(expect.objectContaining({ sessionId: "session-1" }));
});

test("an order that arrives after the window was closed is the buyer's all the same", async () => {
  const { client, open } = openCloud();
  const onOrderCreated = vi.fn();
  const window = open({ onOrderCreated });
  await window.isAt("ready");
  const order = await client.start({} as CheckoutStartRequest);
  let answer = (_: object) => {};
  // Keeps the order without an answer until answer is called, so the window can be closed in
  // between.
  client.start.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  const confirming = window.confirm();
  await window.isAt("starting");
  window.close();
  answer(order);
  await confirming;
  // The page learns of the order even though its window is gone. isSeen is false, because the
  // buyer never saw the result.
  expect(onOrderCreated).toHaveBeenCalledWith({
    sessionId: "session-1",
    orderId: "order-1",
    isSeen: false,
    isAtGateway: false,
  });
});

test.each([
  ["a gateway", gateway, {}],
  ["a restaurant's courier", { ...collected, finalShippingQuote: true }, { quoteId: "delivery-1" }],
])("what costs more by now is paid to %s only once the buyer has read it", async (_, method, delivery) => {
  const { client, open, sentKeys } = openCloud();
  // Replaces all later quotes, so a new total holds for each price asked from then on.
  const offer = (total: number) =>
    client.quote.mockResolvedValue({ quote: describeQuote(), methods: [transfer, { ...method, total }] as never });
  offer(92_000);
  const window = open({ restaurantDeliveryQuote: "quoteId" in delivery ? delivery : null });
  await window.isAt("ready");
  await window.choose(method);
  // The cloud refuses once, because its total no longer matches the one shown. The new price is
  // set before confirming, since the checkout asks for it while it handles the refusal.
  client.start.mockRejectedValueOnce(refuse("catalog_price_changed", "El precio cambió."));
  offer(97_000);
  await window.confirm();
  const notice = expect.stringMatching(/^El precio de tu pedido cambió/);
  expect(window.see()).toMatchObject({ status: "ready", methodId: method.id, error: "", notice });
  await window.confirm();
  // The first press sends 92,000 and is refused. The checkout then shows 97,000 and waits, and
  // only the second press sends that amount. Sending the new total by itself would charge a price
  // nobody had read.
  expect(client.start.mock.calls.map(([{ shownTotal }]) => shownTotal)).toEqual([92_000, 97_000]);
  // The refused attempt created no order, so the second one may use the same key.
  expect(new Set(sentKeys()).size).toBe(1);
});

test("a gateway that doesn't open gives the goods back, and the buyer keeps the cart", async () => {
  const { client, launch, open } = openCloud();
  const session = { id: "session-2", orderId: "order-2", status: "pending_gateway", total: 92_000, checkout: {} };
  client.start.mockResolvedValue({ session });
  // Only the first attempt to open the gateway fails. By then the order exists, so it has to be
  // cancelled for the goods to become free.
  launch.mockRejectedValueOnce(new Error("Bold no pudo abrir su boton de pago."));
  const onOrderCreated = vi.fn();
  const window = open({ onOrderCreated });
  await window.isAt("ready");
  await window.choose(gateway);
  await window.confirm();
  expect(window.see()).toMatchObject({ status: "error", error: "Bold no pudo abrir su boton de pago." });
  expect(client.cancel).toHaveBeenCalledWith(expect.objectContaining({ sessionId: "session-2" }));
  // The page empties the cart when it hears of an order. It hears nothing of this one, so the
  // buyer can try again with the same cart.
  expect(onOrderCreated).not.toHaveBeenCalled();
  await window.confirm();
  expect(window.see().status).toBe("pending");
  expect(onOrderCreated).toHaveBeenCalledOnce();
});

test("the price with collection is confirmed once, and leaves the other methods as they were", async () => {
  const { client, open } = openCloud();
  const window = open();
  await window.isAt("ready");
  await window.choose(collected);
  // Choosing collection replaces the delivery's price with the one that includes it.
  expect(window.see()).toMatchObject({ methodId: "cashondelivery", shipping: { quoteId: "collected-1" } });
  await window.choose(gateway);
  // Going back to the gateway must bring back the price without collection, or the buyer would pay
  // 15,000 instead of 12,000 for the delivery.
  expect(window.see()).toMatchObject({ methodId: "wompi", shipping: { quoteId: "prepaid-1" } });
  expect(client.shippingOptions).toHaveBeenCalledTimes(2);
  await window.choose(collected);
  expect(window.see()).toMatchObject({ status: "ready", shipping: { quoteId: "collected-1" } });
  // Still two requests, one for each kind of price: the confirmed price with collection is used
  // again.
  expect(client.shippingOptions).toHaveBeenCalledTimes(2);
});

test.each([
  { what: "a price that rose meanwhile is told", originalSubtotal: 85_000, told: /^El precio de tu pedido cambió/ },
  { what: "a discount that falls away isn't a new price", originalSubtotal: 80_000, told: /^$/ },
])("who chooses to pay at the door: $what", async ({ originalSubtotal, told }) => {
  const { client, open } = openCloud();
  // Payment at the door gets no discount, so its subtotal equals the price of the goods before the
  // discount.
  const methods = [transfer, { ...collected, finalShippingQuote: true, subtotal: originalSubtotal }];
  client.quote.mockResolvedValueOnce({ quote: describeQuote({ subtotal: 72_000 }), methods } as never);
  // In both rows the buyer pays more than 72,000 at the door. At 80,000 only the discount is gone,
  // which the totals explain already; at 85,000 the goods themselves cost more, and that needs a
  // notice.
  client.quote.mockResolvedValueOnce({ quote: describeQuote({ originalSubtotal }), methods } as never);
  const window = open();
  await window.isAt("ready");
  await window.choose(collected);
  expect(window.see()).toMatchObject({ status: "ready", notice: expect.stringMatching(told) });
});

test("a price with collection that comes after the window was closed changes nothing", async () => {
  const { client, open } = openCloud();
  const window = open();
  await window.isAt("ready");
  let answer = (_: object) => {};
  client.shippingOptions.mockReturnValueOnce(new Promise<never>((resolve) => (answer = resolve as typeof answer)));
  const choosing = window.choose(collected);
  window.close();
  // Taken after closing and before the late price arrives, so any later change would show.
  const before = window.see();
  answer({
    quoteId: "late",
    expiresAt: inMinutes(60),
    options: [{ id: "x", estimatedPrice: 1 }],
    cashOnDelivery: true,
  });
  await choosing;
  // toBe compares the object itself, so even writing equal values to the store would fail the
  // test.
  expect(window.see()).toBe(before);
});

test("a cart that changed is priced anew before the carrier is asked to collect; one that can't is not asked twice", async () => {
  const { client, open } = openCloud();
  const window = open();
  await window.isAt("ready");
  client.shippingOptions.mockRejectedValueOnce(refuse("catalog_shipping_cart_changed"));
  await window.choose(collected);
  // The four requests are the price on opening, the refused one with collection, a new standard
  // price for the changed cart, and the one with collection again.
  expect(client.shippingOptions).toHaveBeenCalledTimes(4);
  expect(window.see()).toMatchObject({ status: "ready", methodId: "cashondelivery" });

  // Another quantity makes another cart, so this part doesn't lean on the prices of the first
  // window.
  const other = open({ items: [{ ...lamp, quantity: 2 }] });
  await other.isAt("ready");
  // mockClear forgets the earlier calls but keeps the usual answer, so the count starts at zero
  // and a second request would succeed. The test thus notices if this refusal is repeated.
  client.shippingOptions.mockClear().mockRejectedValueOnce(refuse("catalog_shipping_cod_carrier_unavailable"));
  await other.choose(collected);
  expect(client.shippingOptions).toHaveBeenCalledOnce();
  expect(other.see()).toMatchObject({ status: "error", offersWhatsApp: true });
});

test.each([
  [true, /^No se pudo calcular el envio en este momento. Intenta hacer el pedido directamente con la tienda.$/],
  [false, /^No hay un envío disponible para este pedido. Escribe a la tienda/],
])(
  "where no carrier comes and the store takes orders by WhatsApp (%s), nobody is told to try again",
  async (...row) => {
    const [whatsappOrderEnabled, told] = row;
    const { client, open } = openCloud();
    client.shippingOptions.mockRejectedValueOnce(refuse("catalog_shipping_options_empty"));
    const window = open({ whatsappOrderEnabled });
    await window.isAt("error");
    // offersWhatsApp is true in both rows, even if the store takes no orders that way. The text
    // makes the difference here, and the view checks the page's setting before it shows a button.
    expect(window.see()).toMatchObject({ offersWhatsApp: true, error: expect.stringMatching(told) });
  },
);

test.each<{ changes: Partial<CheckoutPage> }>([
  { changes: {} },
  // The city is unknown, but the buyer needn't correct it for a store that delivers nowhere.
  { changes: { customer: { ...buyer, city: "", department: "", localityCode: "" } } },
])("who wrote an address where nobody sends anything can fetch it, and is told so: %j", async ({ changes }) => {
  const { client, open } = openCloud();
  // The carriers refuse every request, not just the first, so choosing the delivery again can't
  // succeed by chance.
  client.shippingOptions.mockRejectedValue(refuse("catalog_shipping_options_empty"));
  const { isAt, see, checkout } = open({ modeWithoutCarriers: "pickup", ...changes });
  await isAt("ready");
  expect(see()).toMatchObject({ deliveryMode: "pickup", notice: expect.stringMatching(/Puedes recoger/) });
  // The move to pickup happens by itself only once. If the buyer then insists on delivery, they
  // get the error and keep their choice; otherwise the button would seem to do nothing.
  await chooseDeliveryMode(checkout, "shipping");
  expect(see()).toMatchObject({ status: "error", deliveryMode: "shipping" });
});

test.each([
  [75_000, /^El precio de tu pedido cambió/],
  [80_000, /^$/],
])("goods that cost %d in the cart and 80.000 now: %s", async (cartSubtotal, notice) => {
  // The cart's subtotal is what the buyer saw before the checkout opened. 75,000 against 80,000
  // now calls for a notice, and equal amounts stay silent.
  const { isAt, see } = openCloud().open({ cartSubtotal });
  await isAt("ready");
  expect(see().notice).toMatch(notice);
});

test("a carrier's price that ran out while nobody looked is renewed, and so is one at the last moment", async () => {
  const { client, open } = openCloud();
  const window = open();
  await window.isAt("ready");
  await window.choose(gateway);
  // The price is still valid, so coming back to the page asks nothing. The browser reports a
  // return often, for instance on each focus.
  await renewQuoteAfterPause(window.checkout);
  expect(client.shippingOptions).toHaveBeenCalledOnce();
  // The carrier's price was valid for 60 minutes, so after an hour the same call renews it and
  // keeps the chosen method.
  vi.setSystemTime(NOW + 60 * 60_000);
  await renewQuoteAfterPause(window.checkout);
  expect(client.shippingOptions).toHaveBeenCalledTimes(2);
  expect(window.see()).toMatchObject({ status: "ready", methodId: "wompi", notice: expect.stringMatching(/pausa/) });
  // The renewed price has run out as well, and this time the buyer presses the button without a
  // renewal before it. The press fetches a new price and sends no order; the buyer has to confirm
  // again.
  vi.setSystemTime(NOW + 120 * 60_000);
  await window.confirm();
  expect(client.start).not.toHaveBeenCalled();
  expect(window.see()).toMatchObject({ status: "ready", notice: expect.stringMatching(/inactividad/) });
});

test.each([
  ["a carrier doesn't collect", false, /valor mínimo.*60\.000/],
  ["a restaurant's own courier collects", true, /^$/],
])("%s a small amount", async (_, isRestaurant, error) => {
  const { client, open } = openCloud();
  client.quote.mockResolvedValue({
    quote: describeQuote({ subtotal: 59_999 }),
    methods: [transfer, collected] as never,
  });
  const window = open({ restaurantDeliveryQuote: isRestaurant ? { quoteId: "delivery-1" } : null });
  await window.isAt("ready");
  // Below the minimum, payment at the door isn't offered for a carrier. A restaurant's own courier
  // has no such limit, so both methods remain.
  expect(window.see().methods).toHaveLength(isRestaurant ? 2 : 1);
  await window.choose(collected);
  expect(window.see()).toMatchObject({ status: "ready", error: expect.stringMatching(error) });
  // The refused choice leaves the transfer chosen, so the buyer still has a way to pay.
  expect(window.see().methodId).toBe(isRestaurant ? "cashondelivery" : "transfer");
});

test("a buyer who comes back from the gateway sees what became of the payment, and no new order", async () => {
  const { client, open } = openCloud();
  // The id of a payment begun earlier makes the window ask for its status instead of a price. The
  // usual answer to that is "declined".
  const window = open({ returnedSessionId: "session-1" });
  await window.isAt("result");
  expect(window.see().session?.status).toBe("declined");
  expect(client.quote).not.toHaveBeenCalled();
});

test.each([
  ["pending_gateway", "cancelled", [["session-1", false]], 1],
  // The money has arrived in the meantime, so the buyer must not pay a second time.
  ["pending_gateway", "approved", [["session-1", true]], 0],
])("whoever hasn't paid (%s) chooses another way once the order at the gateway has ended: %s", async (...row) => {
  // The third value lists the expected calls of onPaymentOver, with the session and whether it was
  // paid. The fourth counts how often the buyer is sent to choose again.
  const [status, ended, over, choices] = row;
  const { client, open } = openCloud();
  client.status.mockResolvedValue({ session: { id: "session-1", status, total: 92_000 } });
  // The answer to the cancellation decides, not the status read before it. If it says "approved",
  // the payment came first, and the buyer sees no other ways to pay.
  client.cancel.mockResolvedValue({ session: { id: "session-1", status: ended, total: 92_000 } });
  const [onPaymentOver, onChooseAgain] = [vi.fn(), vi.fn()];
  const { checkout, isAt } = open({ returnedSessionId: "session-1", onPaymentOver, onChooseAgain });
  await isAt("pending");
  // A payment that is still pending isn't over, so opening the window alone must not report it.
  expect(onPaymentOver).not.toHaveBeenCalled();
  await leaveGateway(checkout);
  expect(onPaymentOver.mock.calls).toEqual(over);
  expect(onChooseAgain).toHaveBeenCalledTimes(choices);
});

test("who left the gateway without paying goes back to it, unless the payment has arrived meanwhile", async () => {
  const { client, launch, open } = openCloud();
  const session = { id: "session-2", orderId: "order-2", status: "pending_gateway", total: 92_000, checkout: {} };
  // Two answers are needed: one when the window opens and one when the buyer wants to go back,
  // because the status is checked again before the gateway opens.
  client.status.mockResolvedValueOnce({ session }).mockResolvedValueOnce({ session });
  const window = open({ returnedSessionId: "session-2" });
  await window.isAt("pending");
  await returnToGateway(window.checkout);
  expect(launch).toHaveBeenCalledExactlyOnceWith(session.checkout);
  // Now the payment has arrived, so the same button leads to the result. The gateway isn't opened
  // a second time, which keeps the buyer from paying twice.
  client.status.mockResolvedValueOnce({ session: { ...session, status: "approved" } });
  await returnToGateway(window.checkout);
  expect(window.see().status).toBe("result");
  expect(launch).toHaveBeenCalledOnce();
});

test.each([
  ["a confirmed price", { restaurantDeliveryQuote: { quoteId: "delivery-1" } }, "shipping", ["pickup", "shipping"]],
  ["no price", {}, "pickup", ["pickup"]],
])("a restaurant with %s for the delivery", async (_, changes, first, offered) => {
  const window = openCloud().open({ restaurantMode: true, ...changes });
  await window.isAt("ready");
  // Delivery is offered, and chosen first, only if the restaurant has a confirmed price for it.
  // Otherwise pickup is all that remains.
  expect([window.see().deliveryMode, listDeliveryModes(window.page)]).toEqual([first, offered]);
});

test.each<{ way: string; changes: Partial<CheckoutPage>; asked: string[] }>([
  { way: "by a carrier", changes: {}, asked: ["surname", "document"] },
  { way: "that they fetch", changes: { initialDeliveryMode: "pickup" }, asked: [] },
  { way: "by a restaurant", changes: { restaurantDeliveryQuote: { quoteId: "delivery-1" } }, asked: [] },
])("a buyer who told one name and no document is asked for an order $way: $asked", async ({ changes, asked }) => {
  const { client, open } = openCloud();
  // A single word gives no surname and the document is empty, so a carrier lacks both. Pickup and
  // a restaurant's courier need neither.
  const customer = { ...buyer, name: "Marta", document: "" };
  const { isAt, see, page, confirm, checkout } = open({ customer, ...changes });
  await isAt("ready");
  expect(listRecipientFields(see(), page)).toEqual(asked);
  await confirm();
  // While data are still asked for, confirming sends nothing, even if it is called without the
  // button that would hold it back.
  expect(client.start).toHaveBeenCalledTimes(asked.length ? 0 : 1);
  if (!asked.length) return;
  // Writes to the store what the fields would write.
  checkout.store.setState({ recipient: { surname: "Ríos", document: "52.418.830" } });
  await confirm();
  // The surname is added to the name already told, since the order has one field for both. The
  // document goes out as the buyer typed it, with its dots.
  const told = { name: "Marta Ríos", document: "52.418.830" };
  expect(client.start).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ customer: { ...customer, ...told } }));
});

test("without a buyer nothing is asked; with one it is, and again for another cart", async () => {
  const { client, open } = openCloud();
  const window = open({ customer: null });
  expect(window.see().status).toBe("idle");
  expect(client.quote).not.toHaveBeenCalled();
  followPage(window.checkout, describePage());
  await window.isAt("ready");
  // A page with the same contents must not ask again. The dialog calls followPage after each of
  // its renders, so without a comparison every render would fetch a price.
  followPage(window.checkout, describePage());
  expect(client.quote).toHaveBeenCalledOnce();
  followPage(window.checkout, describePage({ items: [{ ...lamp, quantity: 2 }] }));
  await window.isAt("ready");
  expect(client.quote).toHaveBeenCalledTimes(2);
});
