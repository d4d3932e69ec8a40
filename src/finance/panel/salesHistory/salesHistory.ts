import { toFields } from "../../../core/rules/cloudValues";
import { createRecordSearch } from "../../../core/rules/recordSearch";
import type { SlicedWork } from "../../../core/runtime/slices";
import type { FinanceSale } from "../../records/financeRecord";
import type { FinancePeriodRange } from "../periods";
import { countAccounts } from "../restaurantIncome";
import { getSaleFigures } from "../saleFigures";
import type { SalesFilters } from "./salesHistoryView";

/** Narrows the period to the chosen days. Days outside of it find nothing. */
export function narrowPeriod(period: FinancePeriodRange, { from, to }: Pick<SalesFilters, "from" | "to">) {
  const start = from ? new Date(`${from}T00:00:00`) : period.start;
  const end = to ? new Date(`${to}T00:00:00`) : period.end;
  if (to) end.setDate(end.getDate() + 1);
  return {
    start: new Date(Math.max(start.getTime(), period.start.getTime())),
    end: new Date(Math.min(end.getTime(), period.end.getTime())),
  };
}

/** Newest first. */
export function listSalesOfPeriod(sales: readonly FinanceSale[], { start, end }: FinancePeriodRange): FinanceSale[] {
  const [from, until] = [start.getTime(), end.getTime()];
  return sales
    .filter((sale) => {
      const { time } = getSaleFigures(sale);
      return time >= from && time < until;
    })
    .sort((one, other) => getSaleFigures(other).time - getSaleFigures(one).time);
}

const listCustomerTexts = ({ customerName, customerSnapshot, customerPhone, customerDocument }: FinanceSale) => [
  customerName,
  toFields(customerSnapshot).name,
  customerPhone,
  customerDocument,
];

/** The texts of each sale are read once, since every letter searches years of them. */
const searches = {
  customer: createRecordSearch<FinanceSale>((sale) => [listCustomerTexts(sale)]),
  /** In a restaurant, guests are also found by their table. */
  guest: createRecordSearch<FinanceSale>((sale) => [[...listCustomerTexts(sale), sale.tableLabel, sale.tableNumber]]),
  seller: createRecordSearch<FinanceSale>((sale) => [[sale.sellerName, sale.profileName, sale.cashierName]]),
  orderNumber: createRecordSearch<FinanceSale>((sale) => [
    [sale.orderNumber, sale.buyerOrderNumber, sale.invoiceNumber, sale.invoiceCode, sale.id],
  ]),
};

function listSearches(restaurantMode: boolean) {
  return [
    ["customer", restaurantMode ? searches.guest : searches.customer],
    ["seller", searches.seller],
    ["orderNumber", searches.orderNumber],
  ] as const;
}

/** The sales that match everything the person has typed. */
export function findSales(
  sales: readonly FinanceSale[],
  filters: Pick<SalesFilters, "customer" | "seller" | "orderNumber">,
  restaurantMode: boolean,
): readonly FinanceSale[] {
  return listSearches(restaurantMode).reduce((found, [field, search]) => {
    if (!filters[field]) return found;
    const others = found === sales ? undefined : new Set(found);
    return search(sales, filters[field], undefined, others && ((sale) => others.has(sale)));
  }, sales);
}

/** Reads the texts that the search needs, so that the first letter finds its sales without delay. */
export function* prepareSalesSearch(sales: readonly FinanceSale[], restaurantMode: boolean): SlicedWork<void> {
  for (const [, search] of listSearches(restaurantMode)) yield* search.read(sales);
}

export function sumSales(sales: readonly FinanceSale[]) {
  const summary = { count: countAccounts(sales), total: 0, profit: 0 };
  for (const sale of sales) {
    const { total, profit } = getSaleFigures(sale);
    summary.total += total;
    summary.profit += profit;
  }
  return summary;
}
