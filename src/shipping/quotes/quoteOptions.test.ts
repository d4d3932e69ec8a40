/*
 * Pins how raw carrier answers become a sorted list of offers, and how that list is then ranked,
 * matched with an earlier choice, saved as a snapshot and filtered for display. Two offers of
 * different shape, tcc and envia, run through most cases, so each expected id shows which offer
 * won. Nothing here calls a carrier: the quotes are plain objects, and the snapshot test passes
 * its own time.
 */
import { expect, test } from "vitest";
import { getMostUsedCarrierKey, getPreferredQuoteId, rankQuotesByPreferredCarrier } from "./preferredCarrier";
import { buildEnvios99QuoteForm } from "./quoteForm";
import { listCredibleOffers, normalizeEnvios99QuoteOptions } from "./quoteOptions";
import { buildEnvios99QuoteRequest } from "./quoteRequest";
import { buildEnvios99QuoteSnapshot } from "./quoteSnapshot";
import { findMatchingQuoteId, mergeSelectedQuoteIntoResult } from "./savedQuote";

const tcc = { id: "1", carrierName: "TCC", serviceName: "Normal", estimatedPrice: 12_500 };
/**
 * Has the other shape an answer can take: a nested carrier name, `service` for the service and a
 * price as text. "9800" is read as 9800, which puts this offer before tcc at 12500.
 */
const envia = { id: "2", transportadora: { nombre: "Envia" }, service: "Hoy", price: "9800" };
const getIds = (quotes: unknown[]) => normalizeEnvios99QuoteOptions(quotes).map(({ id }) => id);

// At one price the offer that came first stays, since a later one must be strictly cheaper to
// replace it. An offer with the shipping collected wins even at 14000 against 12500. In the last
// case null is skipped but still takes position 0, so the built id ends in 1, after 5000.4 rounded
// to 5000.
test.each([
  { name: "the cheapest first", quotes: [tcc, envia, "?"], ids: ["2", "1"] },
  { name: "by name at one price", quotes: [tcc, { ...envia, price: 12_500 }], ids: ["2", "1"] },
  { name: "one offer a service", quotes: [tcc, { ...tcc, id: "3", carrierName: " t cc" }], ids: ["1"] },
  { name: "the cheaper offer", quotes: [tcc, { ...tcc, id: "3", estimatedPrice: 9_000 }], ids: ["3"] },
  {
    name: "rather with the shipping collected",
    quotes: [tcc, { ...tcc, id: "3", estimatedPrice: 14_000, shippingChargeMode: "included_in_cod" }],
    ids: ["3"],
  },
  { name: "an id for an offer without any", quotes: [null, { total: 5_000.4 }], ids: ["carrier-service-5000-1"] },
])("lists $name", ({ quotes, ids }) => {
  expect(getIds(quotes)).toEqual(ids);
});

test("puts the carrier first that the store uses most, or used last", () => {
  const sent = (carrierName: string, date: string, storeId = "store") => ({
    storeId,
    date,
    shipping: { envios99: { carrierName } },
  });
  const orders = [sent("Envia", "2026-03-01"), sent("TCC", "2026-02-01")];
  // Each carrier has one parcel in this store, so the later date decides for Envia. The TCC parcel
  // of the other store must not count, or TCC would lead by two to one.
  expect(getMostUsedCarrierKey(orders, [sent("TCC", "2026-04-01", "other")], "store")).toBe("envia");
  // Now both TCC parcels belong to the store. Two against one wins, although Envia has the latest
  // date.
  expect(getMostUsedCarrierKey(orders, [sent("TCC", "2026-01-01")], "store")).toBe("tcc");

  expect(rankQuotesByPreferredCarrier([envia, tcc], "TCC")).toMatchObject([
    { id: "1", preferredCarrierRank: 1 },
    { id: "2" },
  ]);
  expect(getPreferredQuoteId([envia, tcc], "")).toBe("2");
  expect(getPreferredQuoteId([], "tcc")).toBe("");
});

test.each([
  { name: "the same service", saved: { carrierName: "tcc", serviceName: "normal", quoteId: "4" }, id: "1" },
  { name: "the saved id", saved: { carrierName: "TCC", serviceName: "Otro", quoteId: "4" }, id: "4" },
  { name: "the carrier's first", saved: { carrierName: "TCC", quoteId: "9" }, id: "4" },
  { name: "no other carrier", saved: { carrierName: "Coordinadora", quoteId: "1" }, id: "" },
  { name: "the id alone", saved: { quoteId: "2" }, id: "2" },
  { name: "nothing saved", saved: null, id: "" },
])("finds the earlier choice: $name", ({ saved, id }) => {
  // Offer "4" stands last here but costs 11000 against 12500 for tcc, so "the carrier's first"
  // means the cheapest one and not the first in this array.
  const quotes = [tcc, envia, { ...tcc, id: "4", serviceName: "Express", estimatedPrice: 11_000 }];
  expect(findMatchingQuoteId({ quotes }, saved)).toBe(id);
});

test("keeps of the chosen offer what its guide needs", () => {
  const order = { id: "order-1", subtotal: 80_000, paymentMethod: "Efectivo" };
  const quoteInput = buildEnvios99QuoteRequest(order, buildEnvios99QuoteForm(order, {}));
  const quote = (quotes: unknown[], selectedQuoteId?: string) =>
    buildEnvios99QuoteSnapshot({
      order,
      quoteInput,
      quoteResult: { quotes, mode: "real-backend", dryRun: false },
      selectedQuoteId,
      now: "2026-03-05T12:00:00.000Z",
    });

  // Envia is cheaper and stands first, so getting TCC proves that the id was followed. "Normal"
  // holds no number, so serviceId comes from the request's IdServicio, which is 1.
  const snapshot = quote([envia, tcc], "1");
  expect(snapshot).toMatchObject({
    mode: "real-backend",
    dryRun: false,
    quoteId: "1",
    carrierName: "TCC",
    transportadora: { nombre: "tcc" },
    serviceId: 1,
    estimatedPrice: 12_500,
    shippingChargeAmount: 12_500,
    declaredValue: 80_000,
    shippingChargeMode: "deduct_from_cod",
    quoteRequest: { valorDeclarado: 80_000, AplicaContrapago: false },
    createdAt: "2026-03-05T12:00:00.000Z",
  });
  // With neither an id nor names, the snapshot still gets a built id and placeholder names.
  expect(quote([{ valor: 7_000 }])).toMatchObject({
    quoteId: "carrier-service-7000-0",
    carrierName: "Transportadora mock",
    serviceName: "Servicio mock",
  });
  expect(() => quote([])).toThrow("99Envios no devolvió tarifas disponibles");

  // The carrier now asks 15000 under a new id. The merged offer takes the id "8" but keeps the
  // saved price of 12500 and the saved declared value.
  const newPrices = { quotes: [envia, { ...tcc, id: "8", estimatedPrice: 15_000 }] };
  expect(mergeSelectedQuoteIntoResult(newPrices, snapshot).quotes).toMatchObject([
    { id: "2" },
    { id: "8", estimatedPrice: 12_500, declaredValue: 80_000 },
  ]);
});

// One price of 0 is dropped, two or more keep the whole list. For [12000, 0] the difference is 2 -
// 1 = 1, which isn't above 1, so the free offer goes. A single free offer leaves nothing.
test.each([
  { prices: [12_000, 0], shown: [12_000] },
  { prices: [0, 0, 9_000], shown: [0, 0, 9_000] },
  { prices: [0], shown: [] },
])("of $prices a person sees $shown", ({ prices, shown }) => {
  // Each offer gets its own carrier name, because offers of one carrier and service would be
  // merged into one before the filter sees them.
  const quotes = prices.map((estimatedPrice, place) => ({ carrierName: `Carrier ${place}`, estimatedPrice }));
  const offers = normalizeEnvios99QuoteOptions(quotes);
  expect(listCredibleOffers(offers).map(({ estimatedPrice }) => estimatedPrice)).toEqual(shown);
});
