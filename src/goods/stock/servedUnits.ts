import { roundStock } from "./availableStock";
import type { StockLine } from "./lineMatching";
import { getLineStockQuantity } from "./productWeightPricing";

/** The units that a line brings along, each as a line that somebody orders alone. They never stop the line itself. */
export const listServedLines = (line: StockLine): StockLine[] =>
  (line.servedUnits ?? []).map((units) => ({
    ...units,
    quantity: roundStock(units.quantity * getLineStockQuantity(line)),
    componentStockEnabled: false,
    madeToOrder: true,
    allowSaleWithoutStock: true,
    restaurantSoldOut: false,
  }));

/** The lines, each with those that it brings along. */
export const addServedLines = (lines: readonly StockLine[]): StockLine[] =>
  lines.flatMap((line) => [line, ...listServedLines(line)]);
