/*
 * Checks that a buyer who pays on delivery can be charged for goods and shipping together,
 * although the carrier's price grows with the amount it collects. Simulated carriers compute their
 * offers from the declared value of each request, so raising the amount raises the price again, as
 * the code under test has to cope with. Most tests start from one shared order and form, turn them
 * into a first snapshot with quoteFor, and then let the stabilizing or requoting functions ask the
 * simulated carriers. Variants are spread copies, so the shared objects stay the same between
 * tests.
 */
import { expect, test, vi } from "vitest";
import { getEnvios99CollectionSummary, getIncludedShippingGuideError } from "./collectionSummary";
import {
  applyIncludedShippingToOrder,
  estimateIncludedShippingDeclaredValue,
  finalizeIncludedShippingSnapshot,
  isStableIncludedShippingQuote,
} from "./includedShipping";
import { buildEnvios99QuoteForm, type Envios99QuoteForm } from "./quoteForm";
import { buildEnvios99QuoteRequest } from "./quoteRequest";
import { buildEnvios99QuoteSnapshot } from "./quoteSnapshot";
import { requoteOptionsWithIncludedShipping } from "./requoteOptions";
import type { ShippingOrder } from "./shippingOrder";
import { type QuoteOperation, stabilizeIncludedShippingQuote } from "./stabilizeQuote";

/** An order for 100,000, to be paid on delivery. The price of its shipping isn't agreed yet. */
const order: ShippingOrder = {
  id: "order-1",
  storeId: "store",
  paymentMethod: "Contra entrega",
  items: [{ name: "Camisa", price: 100_000, quantity: 1 }],
  subtotal: 100_000,
  total: 100_000,
  shipping: {},
};
/**
 * The mode is set over the built form, because the tests that deduct the shipping instead override
 * it again in their own copies.
 */
const form: Envios99QuoteForm = { ...buildEnvios99QuoteForm(order, {}), shippingChargeMode: "included_in_cod" };

interface Carrier {
  carrierName: string;
  freight: number;
  /** The part of the collected money that the carrier charges. */
  rate: number;
}

/**
 * For 100,000 this carrier asks 8,000 + 4,000 = 12,000, and for 112,500 it asks 8,000 + 4,500 =
 * 12,500.
 */
const tcc: Carrier = { carrierName: "TCC", freight: 8_000, rate: 0.04 };

/** Returns the offers of carriers whose price grows with the amount that they collect. */
function offer(carriers: readonly Carrier[], declaredValue: number) {
  return carriers.map(({ carrierName, freight, rate }) => {
    const cashOnDelivery = Math.round(declaredValue * rate);
    const total = freight + cashOnDelivery;
    // The parts add up to the total and the total equals the price. The estimate relies on such a
    // breakdown only when both hold within a small tolerance.
    return { carrierName, estimatedPrice: total, priceBreakdown: { freight, cashOnDelivery, total } };
  });
}

/**
 * The offers are computed anew from the amount in each request, so an answer is right only for the
 * amount that was asked.
 */
const ask =
  (...carriers: Carrier[]): QuoteOperation =>
  async ({ quoteInput }) => ({ quotes: offer(carriers, quoteInput.valorDeclarado) });

/**
 * The first offer is priced for the same declared value that the request holds, so the snapshot
 * agrees with itself before anything is stabilized.
 */
function quoteFor(target: ShippingOrder, carrier = tcc) {
  const quoteInput = buildEnvios99QuoteRequest(target, form);
  const quoteResult = { quotes: offer([carrier], quoteInput.valorDeclarado) };
  return buildEnvios99QuoteSnapshot({ order: target, quoteInput, quoteResult });
}

/**
 * Of these, 4,000 grow with the amount. On 100,000 that is a rate of 0.04, so the estimate is
 * (100,000 + 8,000) / 0.96 = 112,500.
 */
const parts = { freight: 8_000, cashOnDelivery: 3_000, declaredSurcharge: 1_000, total: 12_000 };

// The other rows fall back to 100,000 + 12,000. With a freight of 5,000 the parts make 9,000,
// which misses the total of 12,000 by more than the tolerance of 180. In the third row 36,000 of
// 100,000 is a rate of 0.36, over the limit of 0.35.
test.each([
  { what: "a price that is explained", breakdown: parts, expected: 112_500 },
  { what: "parts that don't add up", breakdown: { ...parts, freight: 5_000 }, expected: 112_000 },
  { what: "a price that hardly has a fixed part", breakdown: { cashOnDelivery: 36_000 }, expected: 112_000 },
  { what: "no parts at all", breakdown: undefined, expected: 112_000 },
])("with $what, the first amount to collect is $expected", ({ breakdown, expected }) => {
  expect(estimateIncludedShippingDeclaredValue(100_000, 100_000, 12_000, breakdown)).toBe(expected);
});

test("a carrier is asked until what it collects pays for the goods and for itself", async () => {
  const quote = vi.fn(ask(tcc));
  const settled = await stabilizeIncludedShippingQuote({ order, form, quoteSnapshot: quoteFor(order), quote });
  // One request is enough, because the estimate already hits the fixed point: 112,500 less the
  // price of 12,500 leaves exactly 100,000 for the goods. The form holds its amounts as text, the
  // snapshot as numbers.
  expect(settled).toMatchObject({
    stabilized: true,
    attempts: 1,
    form: { baseDeclaredValue: "100000", valorDeclarado: "112500" },
    quoteSnapshot: { declaredValue: 112_500, shippingChargeAmount: 12_500, includedShippingExact: true },
  });
  expect(isStableIncludedShippingQuote(settled.quoteSnapshot)).toBe(true);
  expect(getIncludedShippingGuideError(settled.form, settled.quoteSnapshot, order)).toBe("");

  // This carrier raises its price with each request, so the requests have to end at some point.
  let price = 12_500;
  const greedy: QuoteOperation = async () => {
    price += 1_000;
    return { quotes: [{ carrierName: "TCC", estimatedPrice: price }] };
  };
  const unsettled = await stabilizeIncludedShippingQuote({
    order,
    form,
    quoteSnapshot: quoteFor(order),
    quote: greedy,
  });
  // The requests end after four, and the result is returned unstable instead of being thrown as an
  // error.
  expect(unsettled).toMatchObject({ stabilized: false, attempts: 4 });
  expect(isStableIncludedShippingQuote(unsettled.quoteSnapshot)).toBe(false);
});

test("who was told what to pay pays that, unless the shipping is to be added", async () => {
  // The buyer already agreed to 105,000, of which 5,000 is for shipping.
  const agreed = { ...order, total: 105_000, shipping: { amount: 5_000 } };
  const quote = vi.fn(ask(tcc));
  const kept = await stabilizeIncludedShippingQuote({ order: agreed, form, quoteSnapshot: quoteFor(agreed), quote });
  // This has to be checked before the second run, which is given the same mock.
  expect(quote).not.toHaveBeenCalled();
  // The agreed amount stays although it falls short: the freight of 8,000 alone would leave just
  // 97,000 of the 100,000 for the goods.
  expect(kept.quoteSnapshot).toMatchObject({ declaredValue: 105_000, minimumProductCollectionGuaranteed: false });

  const added = await stabilizeIncludedShippingQuote({
    order: agreed,
    form,
    quoteSnapshot: quoteFor(agreed),
    quote,
    allowShippingChargeChange: true,
  });
  expect(added).toMatchObject({ stabilized: true, quoteSnapshot: { declaredValue: 112_500 } });
  // The new charge replaces the agreed 5,000 and isn't added to it: 100,000 + 12,500 = 112,500.
  expect(applyIncludedShippingToOrder(agreed, added.quoteSnapshot)).toMatchObject({
    total: 112_500,
    shipping: { amount: 12_500, providerAmount: 12_500 },
  });
});

test("nothing is added that doesn't pay for itself", async () => {
  const { quoteSnapshot } = await stabilizeIncludedShippingQuote({
    order,
    form,
    quoteSnapshot: quoteFor(order),
    quote: ask(tcc),
  });
  // One peso less than goods plus charge is enough to be refused, since the amounts must be equal.
  const short = {
    ...quoteSnapshot,
    quoteRequest: { ...(quoteSnapshot.quoteRequest as object), valorDeclarado: 112_499 },
  };
  expect(() => applyIncludedShippingToOrder(order, short)).toThrow("Vuelve a sumar el envío");
  expect(getIncludedShippingGuideError(form, { ...short, declaredValue: 112_499 }, order)).toContain("debe garantizar");
  const paidNow = { ...order, paymentMethod: "Transferencia" };
  // The mode in this snapshot still says that shipping is included, but an order paid by transfer
  // has nothing to collect. Finalizing therefore returns the very same object, and the summary
  // doesn't report the included mode.
  const collectedNowhere = { ...quoteSnapshot, quoteRequest: {} };
  expect(finalizeIncludedShippingSnapshot(collectedNowhere, paidNow)).toBe(collectedNowhere);
  expect(getEnvios99CollectionSummary(undefined, collectedNowhere, paidNow).shippingChargeMode).toBe("deduct_from_cod");
});

test("the chosen carrier has to answer", async () => {
  const run = (quote: QuoteOperation | undefined) =>
    stabilizeIncludedShippingQuote({ order, form, quoteSnapshot: quoteFor(order), quote });
  await expect(run(undefined)).rejects.toThrow("No hay cliente 99Envios");
  // An offer from another carrier doesn't stand in for the missing one.
  await expect(run(ask({ ...tcc, carrierName: "Envia" }))).rejects.toThrow("para la transportadora seleccionada");
});

test("all offers are asked again, four at a time, and one carrier's failure is only its own", async () => {
  // Freight rises by 1,000 with each place, so Envia is the cheapest and TCC comes next.
  const carriers = ["Envia", "TCC", "Coordinadora", "Servientrega", "Interrapidisimo"].map((carrierName, place) => ({
    carrierName,
    rate: 0.04,
    freight: 8_000 + place * 1_000,
  }));
  let [running, most] = [0, 0];
  const quote: QuoteOperation = async ({ quoteInput, previousQuoteSnapshot }) => {
    running++;
    most = Math.max(most, running);
    // Waiting for a timer keeps the calls open at the same time. Without it each call would finish
    // its count before the next began, and the highest count would be 1.
    await new Promise((resolve) => setTimeout(resolve));
    running--;
    // The count is lowered before this throws, so the failure doesn't distort it.
    if (previousQuoteSnapshot.carrierName === "Envia") throw new Error("offline");
    return { quotes: offer(carriers, quoteInput.valorDeclarado) };
  };
  const quoteInput = buildEnvios99QuoteRequest(order, form);
  const quoteResult = { quotes: offer(carriers, quoteInput.valorDeclarado) };
  const all = await requoteOptionsWithIncludedShipping({ order, form, quoteInput, quoteResult, quote });
  expect(most).toBe(4);
  // With Envia failed, the next cheapest offer is selected, but the whole isn't stabilized.
  expect(all).toMatchObject({ stabilized: false, quoteSnapshot: { carrierName: "TCC", includedShippingExact: true } });
  const failed = all.result.quotes?.filter(
    (option) => (option as { stabilizationFailed?: boolean }).stabilizationFailed,
  );
  expect(failed).toMatchObject([{ carrierName: "Envia" }]);

  // Without a way to ask, no offer is selected and the stabilizing is left for the one chosen
  // later.
  const waiting = await requoteOptionsWithIncludedShipping({ order, form, quoteInput, quoteResult });
  expect(waiting).toMatchObject({ quoteSnapshot: null, requiresSelectedStabilization: true, attempts: 0 });

  const deducted = { ...form, shippingChargeMode: "deduct_from_cod" } as const;
  // When shipping is deducted, the first offers stand, so Envia is selected and nobody is asked.
  const asTheyAre = await requoteOptionsWithIncludedShipping({ order, form: deducted, quoteInput, quoteResult, quote });
  expect(asTheyAre).toMatchObject({ stabilized: true, attempts: 0, quoteSnapshot: { carrierName: "Envia" } });
});

// A price of 0 would win as the lowest, so it must be passed over, even when it is the sole offer.
test.each([
  { prices: [0, 9_000], chosen: 9_000 },
  { prices: [0], chosen: undefined },
])("of offers for $prices none is chosen that nobody is shown", async ({ prices, chosen }) => {
  const deducted = { ...form, shippingChargeMode: "deduct_from_cod" } as const;
  const quoteInput = buildEnvios99QuoteRequest(order, deducted);
  const quotes = prices.map((estimatedPrice, place) => ({ carrierName: `Carrier ${place}`, estimatedPrice }));
  const answered = { order, form: deducted, quoteInput, quoteResult: { quotes } };
  const { quoteSnapshot } = await requoteOptionsWithIncludedShipping(answered);
  expect(quoteSnapshot?.estimatedPrice).toBe(chosen);
});
