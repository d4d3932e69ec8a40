/*
 * Sends orders by tapping a button that calls the hook, with the network and the opening of
 * windows replaced by mocks. What was sent is read from the body of the recorded request, and what
 * the buyer reads from the recorded notices. Within a test the sends depend on one another,
 * because a try that has not ended lends its names to the next one for the same cart.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { DeliveryQuoteSelection } from "../../../restaurant/delivery/deliveryQuote";
import { click, findButton, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { resolveCatalogModes } from "../../catalogModes";
import { toStorefrontCatalog } from "../../snapshot/storefrontCatalog";
import type { BuyerSnapshot } from "../checkout/checkoutRecords";
import { createProducts } from "../testing/products";
import { addToCart, readBuyerCart } from "./buyerCart";
import { priceCart } from "./cartPrice";
import { useWhatsAppOrder } from "./useWhatsAppOrder";

const show = prepareTestPage();
/**
 * Unless a test queues another answer, the store accepts the order and states no total, so the
 * message keeps the total of the cart.
 */
const answer = vi.fn(async (_address: string, _request: RequestInit) => Response.json({ result: { orderId: "o1" } }));
/**
 * The review of the cart answers false, so the hook itself has to tell the buyer about a failure.
 */
const [tell, clear, leaveOrder, reviewCart] = [vi.fn(), vi.fn(), vi.fn(), vi.fn(() => false)];
const openWindow = vi.fn();

const catalog = toStorefrontCatalog({ catalogId: "sol-ana_sol", store: { whatsapp: "3001234567" } as never });
const products = createProducts({ name: "Pan", price: 3_000, stock: 5 });
const selection = { variantId: "", addonIds: [] };
const delivery = {
  customerLocation: null,
  address: "Calle 9",
  addressReference: "",
  scheduledFor: "",
  ready: true,
  quote: { quoteId: "q1", coverageStatus: "covered", authoritative: true, deliveryFee: 5_000 },
} satisfies DeliveryQuoteSelection;

interface SentCart {
  quantity?: number;
  quoteId?: string;
}

function Order({ quantity = 1, quoteId = "q1" }: SentCart) {
  const [product] = products;
  const { wishes } = addToCart([], products, { product: product as NonNullable<typeof product>, selection, quantity });
  const { lines } = readBuyerCart(wishes, products);
  // The price comes from the fixed delivery, while the cart may carry another quote id. So a send
  // can differ in its quote alone, with the same address and fee.
  const order = useWhatsAppOrder({
    catalog,
    modes: resolveCatalogModes(catalog, false),
    tell,
    reviewCart,
    price: priceCart({ lines, campaigns: [], promotionCode: "", now: Date.now(), delivery }),
    cart: { lines, delivery: { ...delivery, quote: { ...delivery.quote, quoteId } }, clear } as never,
    steps: { leaveOrder } as never,
    navigation: {} as never,
  });
  return (
    <button type="button" onClick={() => order({ id: "ana" } as BuyerSnapshot)}>
      Pedir
    </button>
  );
}

async function sendOrder(cart: SentCart = {}) {
  // The number of earlier requests is the index of the one this tap sends: after two requests it
  // is at index 2. The old notices are cleared too, or the wait below would end before the hook
  // had finished.
  const sent = answer.mock.calls.length;
  tell.mockClear();
  show(<Order {...cart} />);
  click(findButton("Pedir"));
  await vi.waitFor(() => expect(tell).toHaveBeenCalled());
  const [, request] = answer.mock.calls[sent] ?? [];
  return JSON.parse(String(request?.body)).data;
}

// Clears the storage and the recorded calls, so that no test starts with an order or a notice of
// another.
beforeEach(() => {
  localStorage.clear();
  vi.clearAllMocks();
  vi.stubGlobal("fetch", answer);
  vi.stubGlobal("open", openWindow);
});

test("an order keeps its number until the buyer is in the chat; a browser that opens no window leaves a link there", async () => {
  vi.spyOn(console, "error").mockImplementationOnce(() => {});
  // The answer is lost after the order got its names. Such a failure doesn't end the try, so the
  // names stay.
  answer.mockRejectedValueOnce(new TypeError("Failed to fetch"));
  const lost = await sendOrder();
  expect(tell.mock.lastCall?.[0].msg).toMatch(/Revisa tu conexion/);
  openWindow.mockReturnValueOnce(null);
  // A new quote id doesn't make it another order, so the number, the key and even the first quote
  // id are sent again.
  const second = await sendOrder({ quoteId: "asked-again" });
  expect(second).toEqual(lost);
  expect(second.restaurantDeliveryQuoteId).toBe("q1");
  // One Pan costs 3000, and the items that are sent must not state that price.
  expect(JSON.stringify(second.items)).not.toContain("3000");
  expect((await sendOrder({ quantity: 2 })).idempotencyKey).not.toBe(lost.idempotencyKey);
  clear.mockClear();

  // The cart comes to 3000 + 5000 = 8000, but the store answers 9500. The message has to give the
  // store's total and say that it changed.
  answer.mockResolvedValueOnce(Response.json({ result: { orderId: "o1", order: { total: 9_500 } } }));
  openWindow.mockReturnValueOnce(null);
  const third = await sendOrder();
  const { msg, action } = tell.mock.lastCall?.[0] ?? {};
  expect(msg).toBe("El pedido fue creado, pero no pudimos abrir WhatsApp. Intenta nuevamente.");
  expect(clear).not.toHaveBeenCalled();
  // Any object counts as an opened window, so this second tap finishes the order and clears the
  // cart, which the blocked window had not done.
  openWindow.mockReturnValueOnce({});
  action.onClick();
  const chat = new URL(openWindow.mock.lastCall?.[0]);
  expect(chat.href).toMatch(/^https:\/\/wa\.me\/573001234567\?text=Pedido/);
  expect(chat.searchParams.get("text")).toMatch(/Total del pedido: \$\s9\.500 \(la tienda actualizó sus precios\)$/);
  expect(clear).toHaveBeenCalledOnce();
  // Once the chat was open the try ended, so the same cart now gets a new number.
  expect((await sendOrder()).orderNumber).not.toBe(third.orderNumber);
});

test("an order whose delivery has another price by now goes with that", async () => {
  vi.spyOn(console, "error").mockImplementationOnce(() => {});
  // This code means that the price of the delivery no longer holds. It ends the try, so the next
  // send draws new names and takes the quote q2, unlike after a lost answer.
  const refusal = { status: "FAILED_PRECONDITION", details: { code: "catalog_delivery_unavailable" } };
  answer.mockResolvedValueOnce(Response.json({ error: refusal }, { status: 400 }) as never);
  const refused = await sendOrder();
  const next = await sendOrder({ quoteId: "q2" });
  expect([refused, next].map(({ restaurantDeliveryQuoteId }) => restaurantDeliveryQuoteId)).toEqual(["q1", "q2"]);
});

test("a buyer reads why the store takes no more orders for now, and keeps the cart", async () => {
  vi.spyOn(console, "error").mockImplementationOnce(() => {});
  const message = "Desde tu conexión llegaron muchos pedidos en poco tiempo.";
  answer.mockResolvedValueOnce(
    Response.json({ error: { status: "RESOURCE_EXHAUSTED", message } }, { status: 429 }) as never,
  );
  await sendOrder();
  expect(tell.mock.lastCall?.[0]).toMatchObject({ msg: message });
  // A refused order returns before the step that clears the cart.
  expect(clear).not.toHaveBeenCalled();
});
