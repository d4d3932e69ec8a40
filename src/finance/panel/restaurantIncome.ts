import { toFields } from "../../core/rules/cloudValues";
import { toAmount } from "../../core/rules/recordAmounts";
import { asArray, firstText, toValidDate } from "../../core/rules/text";
import { getBillId } from "../../sales/records/restaurantOrder";
import { toIsoDateText } from "../../ui/controls/calendarDates";
import type { FinanceSale } from "../records/financeRecord";
import { type FinancePeriodRange, isInFinancePeriod } from "./periods";
import { getRestaurantSaleChannel, type RestaurantSaleChannel, restaurantSaleChannels } from "./restaurantChannels";
import { getSaleFigures } from "./saleFigures";

export interface ChannelIncome {
  channel: RestaurantSaleChannel;
  label: string;
  /** The number of accounts that were paid. */
  count: number;
  revenue: number;
}

export interface RestaurantIncome {
  accountCount: number;
  revenue: number;
  /** Tips, which aren't part of the income. */
  tips: number;
  averageTicket: number;
  averageItems: number;
  /** The number of working days on which something was paid. */
  operationalDayCount: number;
  /** The channels with income, in their usual order. */
  channels: readonly ChannelIncome[];
}

export function isPaidWithin(sale: FinanceSale, range: FinancePeriodRange): boolean {
  const { date, operationalDate } = sale;
  // The sale's own date if it has one, and otherwise the working day that it names.
  const time = date || !operationalDate ? new Date(getSaleFigures(sale).time) : toValidDate(operationalDate);
  return isInFinancePeriod(time, range);
}

/** Adds up what guests paid, by the way in which they were served. */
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

/** A guest who pays in parts counts once. */
export const countAccounts = (sales: readonly FinanceSale[]): number =>
  new Set(sales.map((sale) => getBillId(sale) || sale.id)).size;

const countItems = ({ items }: FinanceSale) =>
  asArray(items).reduce<number>((sum, item) => sum + toAmount(toFields(item).quantity), 0);

/** Guests who pay after midnight belong to the evening before: the restaurant records which day that was. */
function getWorkingDay({ businessDate, operationalDate, date, createdAt }: FinanceSale): string {
  return toIsoDateText(firstText(businessDate, operationalDate) || date || createdAt);
}
