/*
 * Answers two report requests, one for a single restaurant and one that compares the restaurants
 * of an account. Both check the period, then use a first step to check rights and turn stores into
 * Site values, which hold all that the later reading needs. sumOrders then pages through orders
 * and sales into one OrderSum per site. Whatever limit cuts the reading short travels along as
 * isWhole and ends up as the truncated mark of the summary.
 */
import { isRestaurantModeEnabled } from "../../src/core/rules/restaurantMode";
import { roundTo, sum } from "../../src/core/rules/rounding";
import { isStoreMember } from "../../src/core/rules/storeMembership";
import { isStoreInUse } from "../../src/core/rules/storeStatus";
import { readWallClock } from "../../src/core/rules/wallClock";
import {
  RESTAURANT_REPORT_PERIODS,
  type RestaurantMultiSiteSummary,
  type SiteSummary,
} from "../../src/restaurant/reports/restaurantSummaries";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup, RunStep } from "../functionCall";
import { NewestRecords } from "../newestRecords";
import { readNumber, readText } from "../plainData";
import { changeRefused } from "../plainDocuments";
import { OrderSum, readCounterOrder } from "../restaurant/figures/sumOrders";
import { findRestaurant, openRestaurant, type Restaurant, type StaffAtWork } from "../restaurant/openRestaurant";
import { accountant } from "../rights/profileRights";
import type { StorePlace } from "../storePlace";

/**
 * Applies to orders and to sales separately, and counts every record read, even those that are
 * then left out of the sum.
 */
const MOST_ORDERS = 10_000;
const MOST_SITES = 12;
/** The orders of a month in which more than a hundred guests a day pay at the counter. */
const MOST_ORDERS_OF_SITE = 5_000;
const DAY_MS = 86_400_000;

/** Adds up a restaurant's orders. They are read page by page when somebody asks for a report. */
export const restaurantReportFunctions: FunctionGroup = {
  restaurantAnalyticsSummary: {
    async inSteps(request, step) {
      const periodDays = readPeriod(request);
      const site = await step((call) => {
        const staff = openRestaurant(request, call);
        if (!accountant(staff.profile)) throw changeRefused();
        return describeSite(staff, periodDays);
      });
      const { orders, isWhole } = await sumOrders(step, site, MOST_ORDERS);
      return { summary: orders.describe(!isWhole) };
    },
  },

  restaurantMultiSiteSummary: {
    async inSteps(request, step) {
      const periodDays = readPeriod(request);
      const { sites, siteCount } = await step((call) => {
        const staff = openRestaurant(request, call);
        if (!mayCompareSites(staff, call)) throw changeRefused();
        return listSites(staff, periodDays);
      });
      // Promise.all keeps the order of its input, and compareSites relies on that to match sums
      // with sites by position.
      const counted = await Promise.all(sites.map((site) => sumOrders(step, site, MOST_ORDERS_OF_SITE)));
      // With 14 restaurants only 12 are read, so the comparison is marked as truncated even if
      // each of the 12 was read to the end.
      const isWhole = counted.every((site) => site.isWhole) && siteCount === sites.length;
      return { summary: compareSites(sites, counted, !isWhole) };
    },
  },
};

function readPeriod(request: PlainRecord): number {
  const periodDays = readNumber(request, "periodDays");
  if (RESTAURANT_REPORT_PERIODS.some((days) => days === periodDays)) return periodDays;
  throw new ServiceError("INVALID_ARGUMENT", "Elige 7, 30 o 90 días.");
}

interface Site {
  place: StorePlace;
  name: string;
  timeZone: unknown;
  /** The beginning of the period. Days begin at midnight by the restaurant's own clock. */
  from: string;
}

function describeSite({ draft, place, store, settings }: Restaurant, periodDays: number): Site {
  const now = new Date(draft.now);
  const sinceMidnightMs = readWallClock(now, settings.timeZone).getTime() % DAY_MS;
  const thisMinute = now.getTime() - (now.getTime() % 60_000);
  // Today is the first day of the period, hence the minus one. At 15:30 with 7 days, this goes
  // back 15.5 hours to midnight and then six days more. The ISO text has a fixed width, so it can
  // be compared with createdAt as a string.
  const from = new Date(thisMinute - sinceMidnightMs - (periodDays - 1) * DAY_MS).toISOString();
  return { place, name: readText(store, "name"), timeZone: settings.timeZone, from };
}

/** Adds up the newest orders of the period, as many as may be read, and what was sold at the counter without one. */
async function sumOrders(step: RunStep, { place, timeZone, from }: Site, most: number) {
  const orders = new OrderSum(timeZone);
  const readAll = async (read: NewestRecords, count: (record: PlainRecord) => void) => {
    let readCount = 0;
    // The limit is looked at between pages, so the last page may go beyond it.
    while (read.readTo >= from && readCount < most) {
      await read.readOn();
      // Taking the records out of the reader keeps them from being counted again with the next
      // page.
      const page = read.records.splice(0);
      readCount += page.length;
      // The last page can reach back before the period, and a sale changed within the period may
      // have been made earlier; both are left out here.
      for (const record of page) if (readText(record, "createdAt") >= from) count(record);
    }
    // False if the limit stopped the reading before it got past the start of the period.
    return read.readTo < from;
  };
  const areWhole = await Promise.all([
    readAll(new NewestRecords(step, place, "orders", "createdAt"), (order) => {
      if (order.restaurantMode === true) orders.add(order);
    }),
    // A sale that waited on its till arrives later than it was made.
    readAll(new NewestRecords(step, place, "sales", "updatedAt"), (sale) => {
      // A sale with an account pays for orders that are already in the sum, so adding it would
      // count the same money twice.
      if (!sale.restaurantAccountId) orders.add(readCounterOrder(sale));
    }),
  ]);
  return { orders, isWhole: areWhole.every(Boolean) };
}

/**
 * Returns whether somebody may compare restaurants: the owner, and profiles that work in all stores. Other profiles may
 * not, even if they are open on one of the owner's devices.
 */
function mayCompareSites({ place, profile }: StaffAtWork, { caller }: FunctionCall): boolean {
  // Being an accountant is enough only when the caller is also signed in as the owner.
  return isStoreMember(profile) || (caller?.uid === place.ownerUid && accountant(profile));
}

function listSites({ draft, account, place }: StaffAtWork, periodDays: number) {
  const restaurants = account
    .list("stores")
    .filter(([id, store]) => isStoreInUse({ ...store, id }) && isRestaurantModeEnabled(store));
  // The cut comes before the lookup, so a store that findRestaurant doesn't return still uses up a
  // place. It also leaves fewer sites than siteCount, which marks the report as truncated.
  const sites = restaurants.slice(0, MOST_SITES).flatMap(([storeId]) => {
    const site = findRestaurant(draft, { ...place, storeId });
    return site ? [describeSite(site, periodDays)] : [];
  });
  return { sites, siteCount: restaurants.length };
}

function compareSites(
  sites: readonly Site[],
  counted: readonly { orders: OrderSum }[],
  truncated: boolean,
): RestaurantMultiSiteSummary {
  const compared = counted.map(({ orders }, position): SiteSummary => {
    const { totals, profitability } = orders.describe(truncated);
    return {
      id: sites[position]?.place.storeId ?? "",
      name: sites[position]?.name ?? "",
      totals: { orderCount: totals.orderCount, grossRevenue: totals.grossRevenue },
      activeOrderCount: orders.activeOrderCount,
      profitability: { marginPercent: profitability.totals.marginPercent },
    };
  });
  const add = (read: (site: SiteSummary) => number) => roundTo(sum(compared.map(read)), 2);
  const grossRevenue = add(({ totals }) => totals.grossRevenue);
  // Tickets, unlike orders, join what one table orders in several goes. The average divides all
  // revenue by all tickets: 100,000 over 4 and 20,000 over 1 give 24,000, not the 22,500 between
  // the two averages. With no tickets it stays 0 instead of dividing by zero.
  const ticketCount = sum(counted.map(({ orders }) => orders.ticketCount));
  return {
    totals: {
      grossRevenue,
      activeOrderCount: add(({ activeOrderCount }) => activeOrderCount),
      averageTicket: ticketCount && grossRevenue / ticketCount,
    },
    sites: compared,
    coverage: { restaurantSiteCount: sites.length, truncated },
  };
}
