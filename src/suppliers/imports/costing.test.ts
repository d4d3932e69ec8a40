/*
 * Checks the costing of an import from typed values to totals, scenarios and warnings. Most tests
 * build on one small import of two products whose figures are easy to follow by hand, and vary a
 * single part of it. The others feed in incomplete or old records to fix which defaults apply. No
 * test needs a database or another test to run first.
 */
import { expect, test } from "vitest";
import { computeImportScenarios, computeImportTotals, type ImportCostingInput } from "./costing";
import { hasImportCosts, normalizeImportExchangeRate } from "./importCosts";
import { normalizeImportItem } from "./importItem";
import { listImportWarnings } from "./importWarnings";
import { normalizeImportRecord } from "./normalizeImport";

/**
 * Some numbers are texts, as a form field gives them, so the tests also cover their conversion. At
 * this rate the cups are worth 200 dollars or 800,000 pesos, and the lamps 300 dollars or
 * 1,200,000.
 */
const exchangeRate = { effectiveRate: "4000", manualOverride: true };
const cups = { id: "A", quantity: 100, unitPriceUsd: 2, salePriceCop: 20_000, totalWeightKg: 50 };
const lamps = { id: "B", quantity: "50", unitPriceUsd: "6", salePriceCop: "30000", totalWeightKg: 150 };
/**
 * Together one million pesos, so a share of 0.4 can be read directly as 400,000.
 */
const costs = { serviceCostCop: 200_000, internationalFreightCop: "800000" };
const importRecord = { exchangeRate, items: [cups, lamps], costs };

test("each item bears its part of the costs, and shows what selling it leaves", () => {
  const { items, totals } = computeImportTotals({ importRecord });
  // The cups bear 800,000 + 400,000 = 1,200,000 pesos, or 12,000 for each of the 100. Sold at
  // 20,000 they leave 8,000, which is 0.4 of the price. The suggested price is 12,000 / 0.7,
  // rounded to 17,143. The lamps cost 36,000 each and sell for 30,000, hence the negative margin
  // and the risk.
  expect(items.map(({ calculated }) => calculated)).toMatchObject([
    {
      baseCostCop: 800_000,
      allocationShare: 0.4,
      allocatedGlobalCostsCop: 400_000,
      landedTotalCostCop: 1_200_000,
      landedUnitCostCop: 12_000,
      breakEvenPriceCop: 12_000,
      expectedSalesCop: 2_000_000,
      profitUnitCop: 8_000,
      expectedProfitCop: 800_000,
      marginOnSale: 0.4,
      priceSuggestedCop: 17_143,
      marginRisk: false,
    },
    {
      baseCostCop: 1_200_000,
      allocationShare: 0.6,
      allocatedGlobalCostsCop: 600_000,
      landedTotalCostCop: 1_800_000,
      landedUnitCostCop: 36_000,
      expectedSalesCop: 1_500_000,
      profitUnitCop: -6_000,
      expectedProfitCop: -300_000,
      marginOnSale: -0.2,
      priceSuggestedCop: 51_429,
      marginRisk: true,
    },
  ]);
  // The overall margin is 500,000 / 3,500,000, rounded to 0.14. It weighs the products by their
  // sales and isn't the mean of 0.4 and -0.2.
  expect(totals).toMatchObject({
    totalInvestmentCop: 3_000_000,
    totalExpectedSalesCop: 3_500_000,
    totalExpectedProfitCop: 500_000,
    marginGlobal: 0.14,
    lowMarginCount: 1,
    productsCount: 2,
    totalQuantity: 150,
    totalUsd: 500,
    mostProfitableItemId: "A",
    leastProfitableItemId: "B",
    biggestInvestmentItemId: "B",
  });
});

test.each([
  { method: "weight", basis: { totalWeightKg: [50, 150] }, shares: [0.25, 0.75], unitCosts: [10_500, 39_000] },
  { method: "manual", basis: { manualAllocationPercent: [30, 70] }, shares: [0.3, 0.7], unitCosts: [11_000, 38_000] },
  { method: "manual", basis: { manualAllocationPercent: [0, 0] }, shares: [0.4, 0.6], unitCosts: [12_000, 36_000] },
  { method: "boxes", basis: { boxes: [0, 10] }, shares: [0, 1], unitCosts: [8_000, 44_000] },
])("by $method the costs are spread $shares", ({ method, basis, shares, unitCosts }) => {
  const items = [cups, lamps].map((item, position) => {
    // Each list in `basis` holds one value per item, in the order of the items.
    const own = Object.entries(basis).map(([field, values]) => [field, values[position]]);
    return { ...item, ...Object.fromEntries(own) };
  });
  const { items: spread } = computeImportTotals({ importRecord, items, costs: { ...costs, allocationMethod: method } });
  expect(spread.map(({ calculated }) => calculated.allocationShare)).toEqual(shares);
  expect(spread.map(({ calculated }) => calculated.landedUnitCostCop)).toEqual(unitCosts);
});

// The goods cost 2,000,000 pesos and the shared costs are 1,100,000. A rate 5% higher adds 100,000
// to the goods and leaves the costs in pesos alone. Costs 10% higher add 110,000, and using the
// reserve adds its 100,000 once more.
test("scenarios move the rate, the costs and the reserve", () => {
  const detailed = { ...importRecord, costs: { ...costs, hiddenReserveCop: 100_000 } };
  const scenarios = computeImportScenarios({ importRecord: detailed });
  const investments = Object.entries(scenarios).map(([name, totals]) => [name, totals.totalInvestmentCop]);
  expect(Object.fromEntries(investments)).toEqual({
    base: 3_100_000,
    trmUp5: 3_200_000,
    trmDown5: 3_000_000,
    importCostsUp10: 3_210_000,
    reserveUsed: 3_200_000,
  });
  // In simple mode the agency's total is what counts, so 10% more adds 50,000 to 2,500,000. The
  // reserve has no effect in this mode, and its scenario stays at 2,500,000.
  const simple = { costInputMode: "simple", agencyTotalCostCop: 500_000, hiddenReserveCop: 100_000 };
  const { importCostsUp10, reserveUsed } = computeImportScenarios({ importRecord, costs: simple });
  expect([importCostsUp10.totalInvestmentCop, reserveUsed.totalInvestmentCop]).toEqual([2_550_000, 2_500_000]);
});

// The spread is a percentage unless its type says otherwise: 4000 plus 2.5% is 4100, while a fixed
// spread of 60 pesos gives 4060. A typed rate counts only together with the override.
test.each([
  { given: { officialTrm: "4000", bankSpreadValue: "2.5" }, effectiveRate: 4100 },
  { given: { trm: 4000, bankSpreadType: "fixed_cop", bankSpreadValue: 60 }, effectiveRate: 4060 },
  { given: { officialTrm: 4000, effectiveRate: "4200", manualOverride: true }, effectiveRate: 4200 },
  { given: { officialTrm: 4000, effectiveRate: "4200" }, effectiveRate: 4000 },
  { given: { officialTrm: 4000, effectiveRate: "", manualOverride: true }, effectiveRate: 4000 },
])("$given gives the rate $effectiveRate", ({ given, effectiveRate }) => {
  // The override is expected to survive in the one case that has a usable typed rate. With an
  // empty rate it is switched off, although it was given as true.
  const manualOverride = effectiveRate === 4200;
  expect(normalizeImportExchangeRate(given)).toMatchObject({ effectiveRate, manualOverride });
});

test("the last box counts as full until it is weighed and measured", () => {
  const boxes = {
    quantity: 25,
    boxes: 3,
    boxWeightKg: "4",
    boxDimensionsCm: { length: "50", width: "40", height: "50" },
  };
  const partialBox = { weightKg: 3, dimensionsCm: { length: 50, width: 40, height: 25 } };
  expect(normalizeImportItem(boxes)).toMatchObject({
    unitsPerBox: 9,
    totalWeightKg: 12,
    cbmPerBox: 0.1,
    totalCbm: 0.3,
  });
  expect(normalizeImportItem({ ...boxes, partialBox })).toMatchObject({
    totalWeightKg: 11,
    totalCbm: 0.25,
    partialBox: { ...partialBox, units: 7, cbm: 0.05 },
  });
  // A typed total above zero wins over the computed one, while a zero is replaced by it.
  expect(normalizeImportItem({ ...boxes, totalWeightKg: 20, totalCbm: 0 })).toMatchObject({
    totalWeightKg: 20,
    totalCbm: 0.3,
  });
  expect(normalizeImportItem({ boxes: 1, boxWeightKg: "12.125" }, 2)).toMatchObject({
    name: "Producto 3",
    totalWeightKg: 12.13,
  });
});

// The order of the list is compared as well, and so is the absence of duplicates: the lamps and
// the bare item both lack a photo, yet the warning appears once. The discount equals the two
// costs, which leaves the lamps at 24,000 each and a margin of 0.04.
test("warnings name what is missing, in their order", () => {
  const complete = { ...cups, salePriceCop: 30_000, totalCbm: 1, imageAsset: "photos/cup.jpg", factoryContact: "Li" };
  const list = (given: ImportCostingInput) => listImportWarnings(computeImportTotals(given)).map(({ type }) => type);
  expect(list({ importRecord, items: [complete] })).toEqual([]);
  expect(list({})).toEqual(["trm_missing", "costs_unconfirmed"]);
  const bare = { quantity: 25, boxes: 3 };
  expect(
    list({
      importRecord,
      items: [complete, { ...lamps, salePriceCop: 25_000 }, bare],
      costs: { ...costs, discountsCop: 1_000_000 },
    }),
  ).toEqual([
    ...["low_margin", "sale_price_missing", "logistics_missing", "partial_box_logistics_missing", "image_missing"],
    ...["supplier_missing", "costs_unconfirmed"],
  ]);
});

// Discounts and advances don't count as costs. The agency's total counts in simple mode and the
// detailed fields outside it, while an item's own freight is enough even when no costs are given.
test("costs count as entered from the first one that is above zero in the chosen way", () => {
  expect(hasImportCosts({ costs: { discountsCop: 5, advancesCop: 5, agencyTotalCostCop: 5 } })).toBe(false);
  expect(hasImportCosts({ costs: { customsCop: "5" } })).toBe(true);
  expect(hasImportCosts({ costs: { costInputMode: "simple", customsCop: 5 } })).toBe(false);
  expect(hasImportCosts({ items: [{ internalChinaFreightUsd: "0.5" }] })).toBe(true);
});

// The year in the code comes from `createdAt`. Without a rate, 10 dollars count as 10 pesos.
// Without a quantity there is no cost per unit, so the suggested price is 0 as well, yet the item
// is still named as the most profitable because it is the first.
test("an import without a name, a code or a known state gets them, and costs at a rate of 1", () => {
  const bare = {
    createdAt: "2025-03-01T12:00:00.000Z",
    status: "Received",
    items: [{ totalPriceUsd: 10 }],
    key: "s1:i1",
  };
  const normalized = normalizeImportRecord(bare);
  expect(normalized).toMatchObject({ name: "Nueva importación", code: "IMP-2025-0001", status: "draft" });
  expect(normalized).not.toHaveProperty("key");
  expect(normalized.totals).toMatchObject({ totalInvestmentCop: 10, mostProfitableItemId: normalized.items[0]?.id });
  expect(normalized.items[0]?.calculated).toMatchObject({ landedUnitCostCop: 0, priceSuggestedCop: 0 });
});

// The cast lets the nulls past the type checker. A default value in a parameter steps in for
// `undefined` but not for null, so null has to be handled separately.
test("an import of an older version, which holds null for what it lacks, is still listed", () => {
  const stored = { id: "i1", name: "Enero", items: null, costs: null, exchangeRate: null };
  expect(normalizeImportRecord(stored as object)).toMatchObject({
    name: "Enero",
    items: [],
    totals: { totalQuantity: 0 },
  });
});
