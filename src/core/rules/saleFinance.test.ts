/*
 * Checks how the amounts of a sale are found and what they leave the store. Shipping and card
 * surcharges come first, each with several places where a record may hold them. Revenue and profit
 * then build on these, for the store's own sales and for those of a marketplace.
 */
import { expect, test } from "vitest";
import { normalizeMarketplaceFinancials } from "./marketplaceFinancials";
import {
  getCardSurchargeAmount,
  getSaleItemsCost,
  getSaleNetProfit,
  getSaleNetRevenue,
  getShippingProviderCost,
  getShippingSubsidyAmount,
} from "./saleFinance";

// A stated provider amount wins even when it is 0. In a quote, zeros are skipped, so 8,400.6 comes
// before 7,000, and the subsidy of 7,400.6 is rounded to 7,401. A stated product discount of 250
// replaces the difference of 1,000.
test.each([
  { what: "nothing without shipping", shipping: { amount: 9_000, providerAmount: 9_000 }, cost: 0, subsidy: 0 },
  {
    what: "what the carrier was said to get",
    shipping: { enabled: true, amount: 5_000, providerAmount: 12_000 },
    cost: 12_000,
    subsidy: 7_000,
  },
  {
    what: "nothing, although a quote has a price",
    shipping: { enabled: true, amount: 5_000, providerAmount: 0, quoteSnapshot: { estimatedPrice: 8_000 } },
    cost: 0,
    subsidy: 0,
  },
  {
    what: "the first price in the quote",
    shipping: {
      enabled: true,
      amount: 1_000,
      quoteSnapshot: {
        shippingChargeAmount: 0,
        quoteRequest: { shippingChargeAmount: "8400.6" },
        estimatedPrice: 7_000,
      },
    },
    cost: 8_400.6,
    subsidy: 7_401,
  },
  {
    what: "the shipment's price without a quote",
    shipping: { enabled: true, amount: 6_000, envios99: { estimatedPrice: 7_000 }, productDiscountAmount: 250 },
    cost: 7_000,
    subsidy: 250,
  },
  { what: "what the buyer paid", shipping: { enabled: true, amount: 6_000 }, cost: 6_000, subsidy: 0 },
])("shipping costs the store $what", ({ shipping, cost, subsidy }) => {
  expect(getShippingProviderCost({ shipping })).toBe(cost);
  expect(getShippingSubsidyAmount({ shipping })).toBe(subsidy);
});

test("a card surcharge is read where a sale of its age has it", () => {
  const paymentBreakdown = [{ surchargeAmount: 300 }, { surchargeAmount: -5 }, {}, { surchargeAmount: "200" }];
  // The shares give 300 + 200; the negative one and the empty one add nothing. A total stated on
  // the sale goes before them, also when it is 0.
  expect(getCardSurchargeAmount({ paymentBreakdown })).toBe(500);
  expect(getCardSurchargeAmount({ paymentBreakdown, cardSurcharge: { amount: 400 } })).toBe(400);
  expect(getCardSurchargeAmount({ paymentBreakdown, cardSurcharge: { amount: 400 }, cardSurchargeAmount: 0 })).toBe(0);
});

// 5,000 less 8,000 would be a loss of 3,000, which counts only with a restaurant account or a real
// guide. A dry run is no real guide, so the revenue stops at 0.
test.each([
  { sale: { total: 50_000, cardSurchargeAmount: 1_500 }, revenue: 40_500 },
  { sale: { total: 5_000 }, revenue: 0 },
  { sale: { total: 5_000, restaurantAccountId: "table" }, revenue: -3_000 },
  { sale: { total: 5_000 }, guide: { realGuideCreated: true }, revenue: -3_000 },
  { sale: { total: 5_000 }, guide: { realGuideCreated: true, dryRun: true }, revenue: 0 },
])("a sale of $sale.total with 8000 of shipping leaves $revenue", ({ sale, guide, revenue }) => {
  const shipping = { enabled: true, providerAmount: 8_000, envios99: guide };
  expect(getSaleNetRevenue({ ...sale, shipping })).toBe(revenue);
});

test("what a marketplace leaves is less its charges already", () => {
  const marketplace = { provider: " mercadolibre ", platformCommission: 9_000, sellerDiscount: 1_000 };
  const sale = { total: 60_000, subtotal: 58_000, marketplace, marketplaceSellerShippingCost: 5_000 };
  // The charges are 9,000 + 1,000 + 5,000, and 60,000 less these 15,000 leaves 45,000.
  expect(normalizeMarketplaceFinancials(sale)).toMatchObject({
    provider: "mercadolibre",
    grossAmount: 60_000,
    customerPaidAmount: 58_000,
    sellerShippingCost: 5_000,
    marketplaceExpense: 15_000,
    netOperatingRevenue: 45_000,
    sellerNetProceeds: 45_000,
    currencyId: "COP",
  });
  // A stated receivable of 0 counts as an answer and isn't replaced by the 45,000 worked out
  // above.
  expect(getSaleNetRevenue({ ...sale, marketplaceNetReceivable: 0 })).toBe(0);
  const items = [{ cost: 10_000, quantity: 2 }, { cost: 0, unitCost: 500, quantity: 2 }, { cost: 700 }, null];
  // 2 × 10,000 + 2 × 500: a cost of 0 falls back to the unit cost, and an item without a quantity
  // adds nothing.
  expect(getSaleItemsCost({ items })).toBe(21_000);
  expect(getSaleNetProfit({ ...sale, items })).toBe(24_000);
  // Without a provider the expense is still to be deducted: 30,000 − 21,000 − 1,000.
  expect(getSaleNetProfit({ total: 30_000, items, marketplaceExpense: 1_000 })).toBe(8_000);
});
