import { isVoid } from "../../core/rules/orderState";
import { toNumber } from "../../core/rules/recordAmounts";
import { asArray, firstText } from "../../core/rules/text";
import { mapInSlices, type SlicedWork, sortInSlices } from "../../core/runtime/slices";
import { getSoldProductId, type SoldLine } from "../../goods/model/inventoryList";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { roundStock } from "../../goods/stock/availableStock";
import { getLineStockQuantity, isWeightPricedProduct } from "../../goods/stock/productWeightPricing";
import { getInventoryStockValue } from "../../goods/stock/stockLots";
import { getBillId } from "../../sales/records/restaurantOrder";
import { readMovementTime } from "../movements/movementRow";
import { countTrendAverageMonths, getTrendPeriodRange, type TrendPeriod, type TrendRange } from "./trendPeriods";

/** The fields of a sale that the trends read, as any version has stored them. */
export interface TrendSale {
  id?: unknown;
  status?: unknown;
  operationalDate?: unknown;
  date?: unknown;
  createdAt?: unknown;
  updatedAt?: unknown;
  subtotal?: unknown;
  discountAmount?: unknown;
  items?: unknown;
  /** Set on a paid order in the form of a sale. */
  financeSourceType?: unknown;
  restaurantAccountId?: unknown;
  restaurantCheckId?: unknown;
}

interface PricedLine extends SoldLine {
  price?: unknown;
  cost?: unknown;
}

/** What a product brought in with one or several sales. */
interface SalesContribution {
  /** The number of units, or the weight of goods that are sold by weight. */
  soldUnits: number;
  salesCount: number;
  /** The revenue after the sale's discount. */
  revenue: number;
  profit: number;
}

export interface ProductTrend extends SalesContribution {
  /** The product itself and not a copy, since copying tens of thousands would take longer than everything else. */
  product: InventoryProduct;
  /** What the current stock has cost. */
  stockCapital: number;
  /** The profit in whole percent of the revenue. */
  margin: number;
  rotationScore: "Excelente" | "Buena" | "Lenta" | "Sin rotacion";
  advice: string;
  averageMonthlySales: number;
  averageMonthlyProfit: number;
}

export interface ProductTrends {
  /** The number of sales in the period. */
  salesCount: number;
  /** All products, best selling first. */
  trends: readonly ProductTrend[];
}

export interface TrendRequest {
  products: readonly InventoryProduct[];
  sales: readonly TrendSale[];
  /** Orders that customers still owe. Their goods bring in nothing yet, and are wanted all the same. */
  openCredit?: readonly TrendSale[];
  period?: TrendPeriod;
  anchorDate?: Date;
  now?: Date;
}

/**
 * Calculates the trends. Each sale is read once, whatever the number of products, because a large store has tens of
 * thousands of both.
 */
export function* buildProductTrends({
  products,
  sales,
  openCredit = [],
  period = "all",
  now = new Date(),
  anchorDate = now,
}: TrendRequest): SlicedWork<ProductTrends> {
  const range = getTrendPeriodRange(period, anchorDate);
  const sold = new Map<string, SalesContribution>();
  /** The products that were counted of each bill that guests can pay in parts. */
  const bills = new Map<string, Set<string>>();
  /** What guests have paid on a bill, and can have paid in part. */
  const servedIds = new Set<string>();
  let salesCount = 0;
  let firstSaleTime: number | undefined;
  yield* mapInSlices(sales, (sale) => {
    const time = getTrendSaleTime(sale);
    if (!isInTrendPeriod(time, range)) return;
    const billId = getBillId(sale);
    const counted = bills.get(billId);
    const ofBill = counted ?? new Set<string>();
    if (!counted) salesCount++;
    if (billId) bills.set(billId, ofBill);
    if (time <= now.getTime()) firstSaleTime = Math.min(firstSaleTime ?? time, time);
    for (const [productId, contribution] of getSaleProductContributions(sale)) {
      const isKnown = ofBill.has(productId);
      sold.set(productId, addUp(sold.get(productId), isKnown ? { ...contribution, salesCount: 0 } : contribution));
      ofBill.add(productId);
      if (billId) servedIds.add(productId);
    }
  });
  const owedIds = new Set<string>();
  yield* mapInSlices(openCredit, (order) => {
    if (!isInTrendPeriod(getTrendSaleTime(order), range)) return;
    for (const [productId, { soldUnits }] of getSaleProductContributions(order))
      if (soldUnits > 0) owedIds.add(productId);
  });
  const months = countTrendAverageMonths({ period, anchorDate, now, firstSaleTime });
  const trends = yield* mapInSlices(products, (product) => {
    const id = firstText(product.id);
    const known = sold.get(id) ?? NOTHING_SOLD;
    const isWhole = servedIds.has(id) && !isWeightPricedProduct(product);
    const counted = isWhole ? { ...known, soldUnits: countDishes(known.soldUnits) } : known;
    return describeTrend(product, counted, months, owedIds.has(id));
  });
  return { salesCount, trends: yield* sortInSlices(trends, compareTrends) };
}

/** Of a dish whose guest got some money back, 0,821 are paid. It was served all the same. */
const countDishes = (paidUnits: number) => (paidUnits > 0 ? Math.max(1, Math.round(paidUnits)) : 0);

/**
 * Returns the sale's time in milliseconds. Returns 0 if the sale doesn't count, because it was cancelled or its time is
 * unknown.
 */
function getTrendSaleTime(sale: TrendSale): number {
  if (isVoid(sale)) return 0;
  const { financeSourceType, operationalDate, date, createdAt, updatedAt } = sale;
  // The date of a paid order is the day on which it was earned. Its operational date is the day of the order.
  const chosenDay = financeSourceType ? date : operationalDate;
  return readMovementTime(chosenDay, date, createdAt, updatedAt) ?? 0;
}

function isInTrendPeriod(time: number, range: TrendRange | undefined): boolean {
  return time > 0 && (!range || (time >= range.start.getTime() && time < range.end.getTime()));
}

const NOTHING_SOLD: SalesContribution = { soldUnits: 0, salesCount: 0, revenue: 0, profit: 0 };

/**
 * Returns what each product brought in with a sale, by product id. The sale's discount is divided by the value of the
 * lines.
 */
function getSaleProductContributions(sale: TrendSale): ReadonlyMap<string, SalesContribution> {
  const lines = asArray(sale.items) as PricedLine[];
  const base = toNumber(sale.subtotal) || lines.reduce((sum, line) => sum + readLine(line).gross, 0);
  const discount = Math.max(0, toNumber(sale.discountAmount));
  const contributions = new Map<string, SalesContribution>();
  for (const line of lines) {
    const { productId, gross, cost } = readLine(line);
    const revenue = Math.max(0, gross - (base > 0 ? (gross / base) * discount : 0));
    const contribution = { soldUnits: getLineStockQuantity(line), salesCount: 0, revenue, profit: revenue - cost };
    contributions.set(productId, { ...addUp(contributions.get(productId), contribution), salesCount: 1 });
  }
  return contributions;
}

function readLine(line: PricedLine) {
  const quantity = Math.max(0, toNumber(line.quantity));
  return {
    productId: getSoldProductId(line),
    gross: quantity * toNumber(line.price),
    cost: quantity * toNumber(line.cost),
  };
}

function addUp(sum = NOTHING_SOLD, { soldUnits, salesCount, revenue, profit }: SalesContribution): SalesContribution {
  return {
    soldUnits: sum.soldUnits + soldUnits,
    salesCount: sum.salesCount + salesCount,
    revenue: sum.revenue + revenue,
    profit: sum.profit + profit,
  };
}

function describeTrend(
  product: InventoryProduct,
  sold: SalesContribution,
  months: number,
  isOwed: boolean,
): ProductTrend {
  const { salesCount, revenue, profit } = sold;
  const soldUnits = roundStock(sold.soldUnits);
  const margin = revenue > 0 ? Math.round((profit / revenue) * 100) : 0;
  return {
    product,
    soldUnits,
    salesCount,
    revenue,
    profit,
    stockCapital: getInventoryStockValue(product),
    margin,
    rotationScore: rateRotation(soldUnits, isOwed),
    advice: chooseAdvice(soldUnits, margin, isOwed),
    averageMonthlySales: revenue / months,
    averageMonthlyProfit: profit / months,
  };
}

const GOOD_UNITS = 8;
const EXCELLENT_UNITS = 20;
const LOW_MARGIN = 20;

function rateRotation(soldUnits: number, isOwed: boolean): ProductTrend["rotationScore"] {
  if (soldUnits >= EXCELLENT_UNITS) return "Excelente";
  if (soldUnits >= GOOD_UNITS) return "Buena";
  return soldUnits > 0 || isOwed ? "Lenta" : "Sin rotacion";
}

function chooseAdvice(soldUnits: number, margin: number, isOwed: boolean): string {
  if (soldUnits === 0) return isOwed ? "Mantener observado." : "Revisar precio, foto o visibilidad.";
  if (margin < LOW_MARGIN) return "Margen bajo: revisar costo o precio.";
  return soldUnits >= GOOD_UNITS ? "Buen candidato para destacar." : "Mantener observado.";
}

const spanishNames = new Intl.Collator("es");

function compareTrends(one: ProductTrend, other: ProductTrend): number {
  return (
    other.soldUnits - one.soldUnits ||
    other.revenue - one.revenue ||
    other.salesCount - one.salesCount ||
    spanishNames.compare(firstText(one.product.name), firstText(other.product.name))
  );
}
