/*
 * Works out what imported goods cost in pesos on arrival and what their sale leaves.
 * `computeImportTotals` normalizes the input, spreads the shared costs over the items, calculates
 * each item and then adds them up. The scenarios run that same calculation again with one figure
 * changed, so a change to the formulas reaches them too. Nothing is stored here, and the state
 * passes from step to step as arguments.
 */
import { roundTo } from "../../core/rules/rounding";
import {
  computeImportGlobalCosts,
  getComputationRate,
  normalizeImportCosts,
  normalizeImportExchangeRate,
} from "./importCosts";
import { addCalculation, type ImportItemInput, normalizeImportItem } from "./importItem";
import type {
  CalculatedImportItem,
  ImportAllocationMethod,
  ImportCosts,
  ImportExchangeRate,
  ImportItem,
  ImportItemCalculation,
  ImportTotals,
  Typed,
} from "./importRecord";

/** The items and costs of `importRecord` are used unless others are given beside it. */
export interface ImportCostingInput {
  importRecord?: {
    exchangeRate?: Typed<ImportExchangeRate>;
    items?: readonly ImportItemInput[];
    costs?: Typed<ImportCosts>;
  };
  items?: readonly ImportItemInput[];
  costs?: Typed<ImportCosts>;
}

/**
 * Holds the normalized input beside the results, so that a scenario can start from it without the
 * original record.
 */
export interface ImportCosting {
  exchangeRate: ImportExchangeRate;
  costs: ImportCosts;
  items: CalculatedImportItem[];
  totals: ImportTotals;
}

/** A margin below this leaves too little for what can still go wrong. */
export const LOW_MARGIN = 0.18;
/** The margin that a suggested price leaves, as a part of the sale. */
const SUGGESTED_MARGIN = 0.3;

/** Computes what each item costs once it has arrived, and what selling it earns. */
export function computeImportTotals({ importRecord = {}, ...given }: ImportCostingInput): ImportCosting {
  // Older records can hold null in place of missing fields.
  const exchangeRate = normalizeImportExchangeRate(importRecord.exchangeRate ?? {});
  // Costs given beside the record replace its costs as a whole and aren't merged with them. The
  // same goes for the items, where an empty list also counts as given.
  const costs = normalizeImportCosts(given.costs ?? importRecord.costs ?? {});
  // `map` passes the position as the second argument, which the normalizing uses to name an
  // unnamed item: position 2 becomes "Producto 3".
  const items = (given.items ?? importRecord.items ?? []).map(normalizeImportItem);
  const globalCostsCop = computeImportGlobalCosts(costs);
  // The shares need the sums over all items, so they are prepared before the first item is
  // calculated.
  const getShare = shareOut(items, costs.allocationMethod);
  const calculated = items.map((item) => {
    const allocation = { allocationMethod: costs.allocationMethod, allocationShare: getShare(item) };
    return addCalculation(item, calculateItem(item, getComputationRate(exchangeRate), globalCostsCop, allocation));
  });
  return { exchangeRate, costs, items: calculated, totals: sumUp(calculated, globalCostsCop) };
}

/**
 * Names the field that each method weighs the items by. `satisfies` makes the compiler ask for an
 * entry when a method is added.
 */
const ALLOCATION_BASIS = {
  fob_value: "totalPriceUsd",
  weight: "totalWeightKg",
  volume_cbm: "totalCbm",
  boxes: "boxes",
  units: "quantity",
  manual: "manualAllocationPercent",
} as const satisfies Record<ImportAllocationMethod, keyof ImportItem>;

/**
 * Returns the part of the shared costs that each item bears by the chosen method. When no item has the figure that the
 * method needs, the items' values decide. When only some have it, the others bear nothing.
 */
function shareOut(items: readonly ImportItem[], method: ImportAllocationMethod): (item: ImportItem) => number {
  const sumOf = (field: (typeof ALLOCATION_BASIS)[ImportAllocationMethod]) =>
    items.reduce((sum, item) => sum + item[field], 0);
  // Decided once for the whole import, so the items are never weighed by different fields.
  const basis = sumOf(ALLOCATION_BASIS[method]) > 0 ? ALLOCATION_BASIS[method] : "totalPriceUsd";
  const total = sumOf(basis);
  // Each figure is divided by the sum, so manual percentages needn't add up to 100: 30 and 30 give
  // each item half. When the values are zero too, the share is 0 instead of the NaN of 0 / 0.
  return (item) => (total > 0 ? item[basis] / total : 0);
}

function calculateItem(
  item: ImportItem,
  effectiveRate: number,
  globalCostsCop: number,
  allocation: Pick<ImportItemCalculation, "allocationMethod" | "allocationShare">,
): ImportItemCalculation {
  // Amounts are rounded to whole pesos at each step, and later steps use the rounded ones, so the
  // parts shown add up to the total shown.
  const baseCostCop = toPesos(item.totalPriceUsd * effectiveRate);
  const freightCop = toPesos((item.internalChinaFreightUsd + item.colombiaFreightUsd) * effectiveRate);
  // These costs stay with their item and take no part in the sharing. The freight in dollars is
  // converted first, the other two are already in pesos.
  const ownCostsCop = freightCop + item.internalChinaFreightCop + item.productSpecificCostsCop;
  // As each part is rounded alone, the parts can miss the whole by a few pesos: 100 shared equally
  // by three items gives 33 each, 99 in all.
  const allocatedGlobalCostsCop = toPesos(globalCostsCop * allocation.allocationShare);
  const landedTotalCostCop = baseCostCop + ownCostsCop + allocatedGlobalCostsCop;
  // Without a quantity the unit cost is 0, as dividing would give Infinity.
  const landedUnitCostCop = item.quantity > 0 ? toPesos(landedTotalCostCop / item.quantity) : 0;

  const price = item.salePriceCop;
  // A price of 0 means that none is set yet. Profit and margin then stay at 0 and the margin isn't
  // marked as a risk; otherwise such an item would look like one sold at a loss.
  const profitUnitCop = price > 0 ? price - landedUnitCostCop : 0;
  const marginOnSale = price > 0 ? profitUnitCop / price : 0;
  // The suggested price divides by 0.7 because the margin is a part of the sale and not of the
  // cost. A cost of 12,000 gives 17,143, of which 5,143 is 30%; adding 30% to the cost would give
  // 15,600 and a smaller margin.
  return {
    effectiveRate,
    baseCostCop,
    ownCostsCop,
    ...allocation,
    allocatedGlobalCostsCop,
    landedTotalCostCop,
    landedUnitCostCop,
    expectedSalesCop: toPesos(price * item.quantity),
    profitUnitCop,
    expectedProfitCop: toPesos(profitUnitCop * item.quantity),
    marginOnSale,
    markupOnCost: landedUnitCostCop > 0 ? profitUnitCop / landedUnitCostCop : 0,
    breakEvenPriceCop: landedUnitCostCop,
    priceSuggestedCop: toPesos(landedUnitCostCop / (1 - SUGGESTED_MARGIN)),
    marginRisk: price > 0 && marginOnSale < LOW_MARGIN,
  };
}

const toPesos = (amount: number) => roundTo(amount, 0);

/**
 * Adds up the calculated items, while the shared costs are taken as they came, before the rounding
 * of the parts. The least profitable item is found by searching for the highest negated profit, so
 * there too the first of several equals wins. Without items the ids are empty texts and the sums
 * 0.
 */
function sumUp(items: readonly CalculatedImportItem[], totalGlobalCostsCop: number): ImportTotals {
  const sum = (read: (item: CalculatedImportItem) => number, decimals = 2) =>
    roundTo(
      items.reduce((total, item) => total + read(item), 0),
      decimals,
    );
  /** Finds the item with the highest value, the first one if several have it. */
  const findMost = (read: (calculated: ImportItemCalculation) => number) =>
    items.reduce<CalculatedImportItem | undefined>(
      (most, item) => (most && read(most.calculated) >= read(item.calculated) ? most : item),
      undefined,
    )?.id ?? "";
  const totalExpectedSalesCop = sum(({ calculated }) => calculated.expectedSalesCop);
  const totalExpectedProfitCop = sum(({ calculated }) => calculated.expectedProfitCop);
  return {
    totalUsd: sum(({ totalPriceUsd }) => totalPriceUsd, 6),
    totalBaseCop: sum(({ calculated }) => calculated.baseCostCop),
    totalOwnCostsCop: sum(({ calculated }) => calculated.ownCostsCop),
    totalGlobalCostsCop,
    totalAllocatedCostsCop: sum(({ calculated }) => calculated.allocatedGlobalCostsCop),
    totalInvestmentCop: sum(({ calculated }) => calculated.landedTotalCostCop),
    totalExpectedSalesCop,
    totalExpectedProfitCop,
    totalQuantity: sum(({ quantity }) => quantity),
    totalWeightKg: sum(({ totalWeightKg }) => totalWeightKg),
    totalCbm: sum(({ totalCbm }) => totalCbm, 6),
    totalBoxes: sum(({ boxes }) => boxes),
    marginGlobal: totalExpectedSalesCop > 0 ? roundTo(totalExpectedProfitCop / totalExpectedSalesCop, 2) : 0,
    productsCount: items.length,
    lowMarginCount: items.filter(({ calculated }) => calculated.marginRisk).length,
    mostProfitableItemId: findMost(({ expectedProfitCop }) => expectedProfitCop),
    leastProfitableItemId: findMost(({ expectedProfitCop }) => -expectedProfitCop),
    biggestInvestmentItemId: findMost(({ landedTotalCostCop }) => landedTotalCostCop),
  };
}

interface ImportScenarios {
  base: ImportTotals;
  trmUp5: ImportTotals;
  trmDown5: ImportTotals;
  importCostsUp10: ImportTotals;
  reserveUsed: ImportTotals;
}

/** Computes how the profit changes when the dollar moves or the import costs more than planned. */
export function computeImportScenarios(given: ImportCostingInput): ImportScenarios {
  const { exchangeRate, costs, items, totals: base } = computeImportTotals(given);
  // The override has to be set, because a given rate is ignored without it and the scenario would
  // equal the base. Costs in pesos stay as they are; only amounts in dollars move.
  const atRate = (factor: number) => {
    const effectiveRate = getComputationRate(exchangeRate) * factor;
    const importRecord = { exchangeRate: { ...exchangeRate, effectiveRate, manualOverride: true } };
    return computeImportTotals({ importRecord, items, costs }).totals;
  };
  // Raises one field by `amount` and keeps the rate, the items and the other costs, so the
  // difference from the base comes from that field alone.
  const withMore = (field: "agencyTotalCostCop" | "otherCostsCop" | "hiddenReserveCop", amount: number) =>
    computeImportTotals({ importRecord: { exchangeRate }, items, costs: { ...costs, [field]: costs[field] + amount } })
      .totals;
  // The extra amount must go into a field that the chosen mode counts. In simple mode that is the
  // agency's total, and an addition to the other costs would change nothing.
  const costsField = costs.costInputMode === "simple" ? "agencyTotalCostCop" : "otherCostsCop";
  // The 10% is taken from the sum of the shared costs, so 1,100,000 pesos grow by 110,000. The
  // last scenario adds the reserve on top of the one that the base may already contain: 100,000
  // becomes 200,000.
  return {
    base,
    trmUp5: atRate(1.05),
    trmDown5: atRate(0.95),
    importCostsUp10: withMore(costsField, toPesos(base.totalGlobalCostsCop * 0.1)),
    reserveUsed: withMore("hiddenReserveCop", costs.hiddenReserveCop),
  };
}
