import { toFields } from "../../core/rules/cloudValues";
import { toAmount } from "../../core/rules/recordAmounts";
import { asArray, firstText, toValidDate } from "../../core/rules/text";
import { toIsoDateText } from "../../ui/controls/calendarDates";
import type { FinanceSale } from "../records/financeRecord";
import { type FinancePeriodRange, isInFinancePeriod } from "./periods";
import { getRestaurantSaleChannel, type RestaurantSaleChannel, restaurantSaleChannels } from "./restaurantChannels";
import { getSaleFigures } from "./saleFigures";

export interface ChannelIncome {
  channel: RestaurantSaleChannel;
  label: string;
  /** How many accounts were paid. */
  count: number;
  revenue: number;
}

export interface RestaurantIncome {
  accountCount: number;
  revenue: number;
  /** What guests gave the staff besides. */
  tips: number;
  averageTicket: number;
  averageItems: number;
  /** On how many working days something was paid. */
  operationalDayCount: number;
  /** Those that brought something, in their own order. */
  channels: readonly ChannelIncome[];
}

export function isPaidWithin(sale: FinanceSale, range: FinancePeriodRange): boolean {
  const { date, operationalDate } = sale;
  // Which day a sale is of is worked out already, but for those that name only the working day.
  const time = date || !operationalDate ? new Date(getSaleFigures(sale).time) : toValidDate(operationalDate);
  return isInFinancePeriod(time, range);
}

/** What a restaurant's guests paid, and how they were served. */
export function buildRestaurantIncome(sales: readonly FinanceSale[]): RestaurantIncome {
  const sumRevenue = (rows: readonly FinanceSale[]) => rows.reduce((sum, row) => sum + getSaleFigures(row).revenue, 0);
  const revenue = sumRevenue(sales);
  const itemCount = sales.reduce((sum, sale) => sum + countItems(sale), 0);
  const channels = restaurantSaleChannels.map(({ id: channel, label }) => {
    const served = sales.filter((sale) => getRestaurantSaleChannel(sale) === channel);
    return { channel, label, count: countAccounts(served), revenue: sumRevenue(served) };
  });
  const accountCount = countAccounts(sales);
  return {
    accountCount,
    revenue,
    tips: sales.reduce((sum, sale) => sum + getSaleFigures(sale).tip, 0),
    averageTicket: accountCount && revenue / accountCount,
    averageItems: accountCount && itemCount / accountCount,
    operationalDayCount: new Set(sales.map(getWorkingDay).filter(Boolean)).size,
    channels: channels.filter(({ count }) => count > 0),
  };
}

/** Whoever pays a check in parts still has one. */
export const countAccounts = (sales: readonly FinanceSale[]): number =>
  new Set(
    sales.map(({ id, restaurantAccountId, restaurantCheckId }) =>
      restaurantAccountId ? `${restaurantAccountId}/${restaurantCheckId}` : id,
    ),
  ).size;

const countItems = ({ items }: FinanceSale) =>
  asArray(items).reduce<number>((sum, item) => sum + toAmount(toFields(item).quantity), 0);

/** A night's last guests pay after midnight: the restaurant says to which day they belong. */
function getWorkingDay({ businessDate, operationalDate, date, createdAt }: FinanceSale): string {
  return (firstText(businessDate, operationalDate) || toIsoDateText(date || createdAt)).slice(0, 10);
}
