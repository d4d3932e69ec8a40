/*
 * Sells the same goods in three ways, from the cart of the point of sale, on an existing order and
 * in the catalog's checkout, and checks that the price at the door agrees. Each way has a helper
 * that goes through the whole sale with Envia as the carrier. The helpers return the same shape,
 * what the customer pays and the value declared to the carrier, or else a text that says why it
 * wasn't possible. The last test runs them one after the other on one shop and compares each with
 * its own expectation, since the limits differ.
 */
import { randomUUID } from "node:crypto";
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { quoteParcel } from "../../../../backend/shipping/played/quotes";
import { openBuyersShop } from "../../../../backend/testing/buyersShop";
import type { CheckoutQuoteAnswer, ShippingOptionsAnswer } from "../../../catalog/storefront/checkout/checkoutRecords";
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { openTestShop } from "../../../local-first/testing/openTestShop";
import { createPosSaleStore, type PosStores } from "../../../pos/sale/posSaleState";
import { getPosTotals } from "../../../pos/sale/posTotals";
import { createTestShell } from "../../../pos/testing/posShell";
import type { Envios99QuoteRequest } from "../../../shipping/quotes/quoteRequest";
import { openTestDesk } from "../testing/shippingDesk";

vi.mock("../../../shipping/quotes/askCarriers", () => ({
  // Cart and order get their offers from the same played carriers, computed from the request
  // alone; the store and the order play no part. Equal requests therefore give equal prices.
  askCarriers: async (_store: object, _order: object, request: Envios99QuoteRequest) => quoteParcel({ ...request }, []),
}));

const { backend, cloud, session } = await openTestShop();
/**
 * Both the order's modules and the cart's have an includeShippingInCollection, so each set is kept
 * under a name of its own.
 */
const order = { ...(await import("./orderQuote")), ...(await import("./shippingPanelState")) };
const cart = {
  ...(await import("../../../pos/shipping/addQuotedShippingToCart")),
  ...(await import("../../../pos/shipping/cartCollection")),
  ...(await import("../../../pos/shipping/cartQuote")),
  ...(await import("../../../pos/shipping/cartQuoteWindow")),
};

const shippingOrigin = { address: "Calle 45 # 13-20", city: "BOGOTA D.C.", code: "11001000" };
const customer = { id: "eva", name: "Eva Ruiz", address: "Calle 9 # 3-21", city: "CALI", cityCode: "76001000" };
const paymentMethod = "Contra entrega";

/**
 * The id is looked up after each quote because it isn't known beforehand. Without such an offer it
 * is "", which on an order means the offer chosen already.
 */
function findEnvia({ quotes = [] }: { quotes?: readonly unknown[] }): string {
  const offers = quotes as { id: string; carrierName: string }[];
  return offers.find(({ carrierName }) => carrierName === "Envia")?.id ?? "";
}

const readDeclaredValue = ({ shipping }: Fields) =>
  toFields(toFields(toFields(shipping).envios99).quoteRequest).valorDeclarado;

/** What the customer pays, and what the carrier is told to collect; or why it collects nothing. */
async function sellFromCart(price: number, quantity: number) {
  const line = { id: "lamp", name: "Lámpara", price, cost: 0, quantity };
  const sale = createPosSaleStore({ cart: [line], selectedCustomer: customer, paymentMethod });
  const settings = { envios99Enabled: true, isEnvios99Connected: true, shippingOrigin };
  const stores: PosStores = { sale, shell: createStore(() => createTestShell({ settings })) };
  // The order of the calls matters: the window is opened, the offers are fetched, one of them is
  // included, and only then is it put into the cart.
  cart.beginCartQuote(stores);
  await cart.quoteCartShipping(stores);
  const { result, errorMessage } = sale.getState().cartQuote ?? {};
  // A cart that is refused ends here, before anything is included, and the text takes the place of
  // the numbers.
  if (errorMessage) return errorMessage;
  await cart.includeShippingInCollection(stores, findEnvia(result ?? {}));
  await cart.addQuotedShippingToCart(stores);
  const { declaredValue } = sale.getState().shippingQuoteSnapshot as { declaredValue?: number };
  return [getPosTotals(sale.getState(), stores.shell.getState()).cartTotal, declaredValue];
}

async function addToOrder(price: number, quantity: number) {
  // The prices in the table differ, so each row has an order of its own in the shared cloud.
  const id = `order-${price}`;
  const total = price * quantity;
  const goods = { items: [{ name: "Lámpara", price, quantity }], subtotal: total, total };
  const sold = { storeId: "s1", status: "pending_shipping", paymentMethod, customerSnapshot: customer, ...goods };
  // The order has to be stored with the same total and shipping that the panel is opened with,
  // because saving compares the two.
  await cloud((store) => store.set("orders", id, { ...sold, shipping: { enabled: true, amount: 0 } }));
  const settings = { activeStoreId: "s1", shippingOwnerUid: session.ownerUid, shippingOrigin };
  const { desk } = openTestDesk({ settings });
  const readPanel = () => desk.state.getState().panel;
  order.openOrderShippingPanel(desk, { id, ...sold, shipping: { enabled: true, amount: 0 } });
  await order.quoteOrderShipping(desk);
  await order.includeShippingInCollection(desk, findEnvia(readPanel()?.result ?? {}));
  const errorMessage = readPanel()?.errorMessage;
  // Read after the shipping was included, so it covers a refusal at either step. Nothing is saved
  // then.
  if (errorMessage) return errorMessage;
  await order.saveOrderShippingQuote(desk);
  // Read from the cloud and not from the panel, so that the numbers are those that were really
  // kept.
  const saved = toFields(await cloud((store) => store.get("orders", id)));
  return [saved.total, readDeclaredValue(saved)];
}

async function buyFromCatalog(price: number, quantity: number) {
  const products = { lamp: { name: "Lámpara", price, stock: quantity } };
  const shop = await openBuyersShop(backend, { email: `door-${price}@quorvi.test`, products });
  // The checkout offers options rather than carriers to pick from. With Envia as the first
  // priority, the first option is taken as the one to compare.
  await shop.saveSettings({ carrierPriorities: ["Envia", "", ""] });
  const buyer = {
    ...customer,
    department: "VALLE DEL CAUCA",
    localityCode: "76001000",
    phone: "3001234567",
    document: "52418830",
  };
  const request = { items: [{ productId: "lamp", quantity, catalogMode: "retail" }], customer: buyer };
  const askCarriers = (more = {}) =>
    shop.ask<ShippingOptionsAnswer>("catalogCheckoutShippingOptions", { ...request, ...more });
  // Asks what the checkout costs with the first option. The method for paying at the door is
  // missing where the goods are worth too little, and the minimum then tells why.
  const askPrice = async ({ quoteId, options }: ShippingOptionsAnswer) => {
    const delivery = { mode: "shipping", shippingQuoteId: quoteId, shippingOptionId: options[0]?.id };
    const answer = await shop.ask<CheckoutQuoteAnswer>("catalogCheckoutQuote", { ...request, delivery });
    const atDoor = answer.methods.find(({ provider }) => provider === "cashondelivery");
    return { delivery, atDoor, minimum: answer.quote.cashOnDeliveryPolicy?.minimumSubtotal };
  };
  const standard = await askCarriers();
  const { atDoor, minimum } = await askPrice(standard);
  // The first round is at the standard price and serves to find out whether paying at the door is
  // possible at all.
  if (!atDoor) return `no less than ${minimum}`;
  const base = { baseShippingQuoteId: standard.quoteId, baseShippingOptionId: standard.options[0]?.id };
  // The second round refers to the first one's quote and option and asks for the price with cash
  // on delivery, which is the one the buyer confirms.
  const final = await askPrice(await askCarriers({ ...base, paymentMode: "cash_on_delivery" }));
  const confirmed = { methodId: atDoor.id, delivery: final.delivery, trackingAccessToken: "5e".repeat(32) };
  await shop.ask("catalogCheckoutStart", { ...request, ...confirmed, idempotencyKey: randomUUID() });
  const { sent } = await shop.listOrders();
  // The declared values of the orders sent are spread into the list, so the expected pair also
  // shows that exactly one order came of it.
  return [final.atDoor?.total, ...sent.map(readDeclaredValue)];
}

const TOO_LITTLE = expect.stringMatching(/^El valor mínimo para pedidos contra entrega actualmente es de \$ 60.000\./);

/**
 * Envia asks 13,870 from Bogotá to Cali and 900 for itself; for collecting 3.4 %, but no less than 3,900; and 1.9 % for the
 * value. For 60,000 it is asked about 81,987: 13,870 + 900 + 3,900 + 820 + 738 = 20,228.
 */
test.each([
  { price: 20_000, inCart: TOO_LITTLE, onOrder: TOO_LITTLE, inCatalog: "no less than 60000" },
  { price: 59_000, inCart: TOO_LITTLE, onOrder: [79_206, 79_206], inCatalog: "no less than 60000" },
  { price: 60_000, inCart: [80_228, 80_228], onOrder: [80_228, 80_228], inCatalog: [80_228, 80_228] },
  { price: 200_000, inCart: [226_796, 226_796], onOrder: [226_796, 226_796], inCatalog: [226_796, 226_796] },
  // Screws at 37 cents.
  { price: 0.37, quantity: 200_000, inCart: [94_492, 94_492], onOrder: [94_492, 94_492], inCatalog: [94_492, 94_492] },
])("goods for $price cost the same at the door wherever they are sold, and that is collected", async (sold) => {
  // Goods for 59,000 pass on an order, for 59,000 + 20,206 = 79,206, while cart and catalog refuse
  // them. At 200,000 the shipping is 26,796: 3.4 % of the goods alone is 6,800, so the minimum of
  // 3,900 no longer counts. The screws make 0.37 × 200,000 = 74,000 and cost 20,492 to send, with
  // that minimum still in force; they show that prices below one peso don't upset the rounding.
  const { price, quantity = 1, inCart, onOrder, inCatalog } = sold;
  expect(await sellFromCart(price, quantity)).toEqual(inCart);
  expect(await addToOrder(price, quantity)).toEqual(onOrder);
  expect(await buyFromCatalog(price, quantity)).toEqual(inCatalog);
});
