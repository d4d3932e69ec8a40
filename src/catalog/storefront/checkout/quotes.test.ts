/*
 * Runs the helpers behind a checkout quote one at a time, with no cloud client and no checkout
 * state: the cart lines and storage key built from a cart, the life of a kept price, the time
 * limit for carriers, the reading of failures and the first choice of payment method. Time and
 * localStorage are the state that the tests share, so both are reset before each one. Sample
 * values that several checks use, such as the carriers' answer and the payment methods, stand just
 * above the tests that need them.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { CatalogCartLine } from "../cart/catalogCartLine";
import { buildCheckoutLines } from "./checkoutLines";
import { chooseCheckoutPaymentMethod } from "./paymentMethods";
import { buildCatalogShippingQuoteKey, cacheCatalogShippingQuote, readCachedCatalogShippingQuote } from "./quoteCache";
import { getShippingQuoteTimeLimit } from "./quoteDeadline";
import { describeCatalogShippingError, isShippingQuoteExpiredError } from "./quoteFailures";
import { isQuoteExpiring } from "./shippingQuote";
import { buyer, describeMethod, describePage, lamp } from "./testing/checkoutStandIns";

const NOW = Date.parse("2026-03-05T10:00:00Z");
const HOUR = 3_600_000;
const at = (time: number) => new Date(time).toISOString();

beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers({ now: NOW });
  // Vitest runs a function returned from beforeEach as cleanup after the test, which brings the
  // real clock back.
  return () => vi.useRealTimers();
});

test("the cloud hears of whole units of known products, and of no price", () => {
  const items = [
    { ...lamp, quantity: 2.7 },
    { ...lamp, id: " " },
  ] as CatalogCartLine[];
  // The quantity 2.7 is cut to 2 and the line with a blank id is dropped. toEqual would fail on an
  // extra field with a value, so a price that slipped in would show here.
  expect(buildCheckoutLines(items, "retail")).toEqual([
    { productId: "lamp", variantId: "", addonIds: [], quantity: 2, catalogMode: "retail" },
  ]);
});

test("carriers' prices are kept for a cart, whatever the order of what is in it", () => {
  const bulb = { ...lamp, id: "bulb", addonIds: ["box", "card"] };
  const getKey = (items: CatalogCartLine[], customer = buyer, changes = {}) =>
    buildCatalogShippingQuoteKey(describePage({ items, ...changes }), customer);
  const key = getKey([lamp, bulb]);
  expect(key).toMatch(/^quorvi:catalog-shipping-quote:v1:luz-del-sur:/);
  expect(getKey([{ ...bulb, addonIds: ["card", "box"] }, lamp])).toBe(key);
  const others = [
    getKey([lamp, { ...bulb, quantity: 2 }]),
    getKey([lamp, bulb], { ...buyer, city: "Bello" }),
    getKey([lamp, bulb], buyer, { promotionCode: "luz" }),
    getKey([lamp, bulb], buyer, { catalogMode: "wholesale" }),
  ];
  // A Set drops duplicates, so a size of 5 proves that the first key and the four variants all
  // differ from each other.
  expect(new Set([key, ...others]).size).toBe(5);
  expect(getKey([lamp], buyer, { catalogId: " " })).toBe("");
});

/**
 * The offer runs for 48 hours, so the kept copy must end by its own shorter limit. The option
 * priced 0 comes first, yet "inter" is the one expected to be selected.
 */
const answer = {
  quoteId: "q",
  expiresAt: at(NOW + 48 * HOUR),
  options: [{ id: "free", carrierName: "Gratis", estimatedPrice: 0, estimatedDelivery: "" }].concat({
    id: "inter",
    carrierName: "Interrápida",
    estimatedPrice: 12_000,
    estimatedDelivery: "2 días",
  }),
};

test("a kept price ends after twelve hours, and one without its carrier at once", () => {
  expect(cacheCatalogShippingQuote("key", answer, "05001000")).toBe(true);
  vi.setSystemTime(NOW + 11 * HOUR);
  expect(readCachedCatalogShippingQuote("key")).toMatchObject({ quoteId: "q", optionId: "inter" });
  // The limit itself already counts as over: 11 hours still reads, exactly 12 doesn't, and reading
  // then also removes the entry.
  vi.setSystemTime(NOW + 12 * HOUR);
  expect(readCachedCatalogShippingQuote("key")).toBeNull();
  expect(localStorage.getItem("key")).toBeNull();

  cacheCatalogShippingQuote("key", answer, "05001000");
  // The clock stands at 12 hours and the offer runs to 48, so only the missing option can make
  // this read return null. If the replaced text weren't found, the entry would stay valid and the
  // test would fail.
  localStorage.setItem("key", (localStorage.getItem("key") ?? "").replace('"optionId":"inter"', '"optionId":"gone"'));
  expect(readCachedCatalogShippingQuote("key")).toBeNull();
  for (const [given, place] of [
    [answer, ""],
    [{ ...answer, expiresAt: at(NOW) }, "05001000"],
  ] as const) {
    expect(cacheCatalogShippingQuote("key", given, place)).toBe(false);
  }
});

test("a price that ends within seconds has ended; on a slow line carriers have all the time they need", () => {
  expect([10_000, 20_000].map((left) => isQuoteExpiring(at(NOW + left)))).toEqual([true, false]);
  // Each connection shows one sign of a slow line, with 600 and 1.5 right on their bounds. The
  // result 0 means no limit.
  expect([{ effectiveType: "3g" }, { rtt: 600 }, { downlink: 1.5 }].map(getShippingQuoteTimeLimit)).toEqual([0, 0, 0]);
  // A downlink of 0 counts as unknown, not as slow.
  expect(getShippingQuoteTimeLimit({ effectiveType: "4g", rtt: 100, downlink: 0 })).toBe(40_000);
});

const failWith = (message: string, code = "") => Object.assign(new Error(message), { details: { code } });

test.each([
  [failWith("catalog_shipping_quote_timeout", "catalog_shipping_quote_timeout"), /tardando demasiado/],
  [failWith("x", "catalog_shipping_options_empty"), /^No pudimos calcular el envio/],
  [failWith("99 Envíos no contestó"), /^No pudimos calcular el envio/],
  [failWith("La cotización no respondió"), /^No pudimos calcular el envio/],
  [failWith("HTTP_502"), /^No pudimos calcular el envio/],
  [failWith("catalog_shipping_quote_without_value"), /tarifa completa/],
  [failWith("Solo quedan 2 unidades."), /^Solo quedan 2 unidades\.$/],
  [failWith(""), /^No se pudo validar el envio\.$/],
])("%s is told in a buyer's words", (error, text) => {
  expect(describeCatalogShippingError(error)).toMatch(text);
});

test("a carrier's price that is over is known by its code, or by what the cloud says", () => {
  // The first error has only a code and the second only a message, which matches once it is in
  // lower case without accents.
  const errors = [
    failWith("", "catalog_shipping_cart_changed"),
    failWith("La cotizacion de envío VENCIÓ."),
    failWith("Otra"),
  ];
  expect(errors.map(isShippingQuoteExpiredError)).toEqual([true, true, false]);
});

const methods = [
  describeMethod({ provider: "cashondelivery", isDefault: true }),
  describeMethod({ provider: "wompi" }),
  describeMethod({ provider: "bold", isDefault: true }),
  describeMethod({ provider: "transfer", id: "account" }),
  describeMethod({ provider: "transfer", id: "key", transferMethod: "breb" }),
];

// Payment on delivery is marked as default and listed first, yet it isn't chosen even when
// preferred. Without transfers, the default "bold" wins over the earlier "wompi".
test.each([
  ["a key to which money is transferred", methods, "", "key"],
  ["what the buyer had chosen", methods, "wompi", "wompi"],
  ["no collection whose price isn't known yet", methods, "cashondelivery", "key"],
  ["the store's own gateway", methods.slice(0, 3), "", "bold"],
  ["nothing where only that is left", methods.slice(0, 1), "", ""],
])("chosen at first is %s", (_, offered, preferredId, id) => {
  expect(chooseCheckoutPaymentMethod(offered, preferredId)).toBe(id);
});
