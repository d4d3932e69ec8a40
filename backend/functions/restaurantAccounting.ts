import { createHash } from "node:crypto";
import { dropClosedOrderMoney } from "../../src/core/rules/closedBooks";
import { mergeFinanceSalesAndPaidOrders } from "../../src/core/rules/financeRecords";
import { withoutDust } from "../../src/core/rules/recordAmounts";
import { isRestaurantModeEnabled } from "../../src/core/rules/restaurantMode";
import { readStoreCurrency } from "../../src/core/rules/storeCurrency";
import { firstText, toValidDate } from "../../src/core/rules/text";
import { getRestaurantSaleChannel } from "../../src/finance/panel/restaurantChannels";
import { addTime } from "../chance";
import { formatColombianTime } from "../colombianDay";
import { ServiceError } from "../errors";
import { isRecord } from "../exchange";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup, RunStep } from "../functionCall";
import { NewestRecords } from "../newestRecords";
import { readNumber, readRecords, readText } from "../plainData";
import { accountant } from "../rights/profileRights";
import { inMoneyOf } from "../storeMoney";
import type { StorePlace } from "../storePlace";

const MOST_COLLECTIONS = 1_000;
const PERIODS = [30, 90, 365];
const DAY_MS = 86_400_000;

/**
 * Exports what a restaurant has collected for its orders, for an accountant. The export says nothing about the guests.
 */
export const restaurantAccountingFunctions: FunctionGroup = {
  restaurantAccountingExport: {
    async inSteps(request, step) {
      const periodDays = readNumber(request, "periodDays");
      if (!PERIODS.includes(periodDays)) throw new ServiceError("INVALID_ARGUMENT", "Elige 30, 90 o 365 días.");
      const { place, store, now } = await step((call) => openRestaurant(request, call));
      const from = addTime(now, -periodDays * DAY_MS);
      const collections = await readCollections(step, { place, store, from });
      const currency = readStoreCurrency({ ...store, id: place.storeId }).currencyCode;
      const rows = collections.slice(0, MOST_COLLECTIONS).map((sale) => describeCollection(sale, currency));
      const sum = (name: "total" | "refundedAmount" | "netCollected") =>
        withoutDust(rows.reduce((total, row) => total + row[name], 0));
      return {
        export: {
          contract: "restaurant-accounting-export-v1",
          storeId: place.storeId,
          periodDays,
          from,
          generatedAt: now,
          rows,
          totals: {
            saleCount: rows.length,
            total: sum("total"),
            refundedAmount: sum("refundedAmount"),
            netCollected: sum("netCollected"),
          },
          coverage: {
            truncated: collections.length > rows.length,
            includedCount: rows.length,
            limit: MOST_COLLECTIONS,
          },
        },
      };
    },
  },
};

interface Restaurant {
  place: StorePlace;
  store: PlainRecord;
}

function openRestaurant(request: PlainRecord, call: FunctionCall): Restaurant & { now: string } {
  const place = { ownerUid: readText(request, "ownerUid"), storeId: readText(request, "storeId") };
  if (!call.actsForStore(place, [accountant])) {
    throw new ServiceError("PERMISSION_DENIED", "Tu perfil no puede ver las finanzas del restaurante.");
  }
  const store = call.accountDocuments(place.ownerUid).get("stores", place.storeId);
  if (!store || !isRestaurantModeEnabled(store)) {
    throw new ServiceError("FAILED_PRECONDITION", "Esta exportación es solo para restaurantes.");
  }
  return { place, store, now: call.now };
}

/**
 * Reads the newest collections first, until the period is complete or there are more than an export holds. A sale is
 * never changed before its own day, so everything that was last changed before a certain time is older than that time.
 */
async function readCollections(
  step: RunStep,
  { place, store, from }: Restaurant & { from: string },
): Promise<PlainRecord[]> {
  const [sales, orders] = ["sales", "orders"].map((name) => new NewestRecords(step, place, name, "updatedAt")) as [
    NewestRecords,
    NewestRecords,
  ];
  for (;;) {
    await Promise.all([sales, orders].filter(({ readTo }) => readTo >= from).map((records) => records.readOn()));
    const since = Date.parse([from, sales.readTo, orders.readTo].sort().at(-1) ?? from);
    const collections = countCollections(sales.records, orders.records, store).filter((sale) => getTime(sale) >= since);
    const isWhole = sales.readTo < from && orders.readTo < from;
    if (isWhole || collections.length > MOST_COLLECTIONS) return collections;
  }
}

/** Counts collections as the finances page does, newest first. */
function countCollections(sales: PlainRecord[], orders: PlainRecord[], store: PlainRecord): PlainRecord[] {
  const counted = inMoneyOf(store, () =>
    mergeFinanceSalesAndPaidOrders(sales, dropClosedOrderMoney(orders, store.financesClosedAt)),
  );
  return (counted as PlainRecord[]).sort((one, other) => getTime(other) - getTime(one));
}

const getDate = ({ date, createdAt }: PlainRecord) => toValidDate(date || createdAt);
const getTime = (sale: PlainRecord) => getDate(sale).getTime();

function describeCollection(sale: PlainRecord, currency: string) {
  // Money that was given back from an account is already deducted from its sale.
  const returnedAmount = readNumber(sale, "returnedAmount");
  const total = withoutDust(readNumber(sale, "total") + returnedAmount);
  const refundedAmount = withoutDust(readNumber(sale, "refundedAmount") + returnedAmount);
  const parts = readRecords(sale, "paymentBreakdown").map((part) => ({
    method: readText(part, "method"),
    amount: readNumber(part, "amount"),
  }));
  const { fiscal, taxTreatment } = sale;
  return {
    saleId: readText(sale, "id"),
    // An accountant's day is Colombia's: by universal time, dinners would stand on the next one.
    occurredAt: formatColombianTime(getTime(sale)),
    orderReference: firstText(sale.orderNumber, sale.orderId),
    checkReference: firstText(sale.checkNumber, sale.checkId) || nameCheck(sale),
    channel: getRestaurantSaleChannel(sale),
    currency,
    subtotal: readNumber(sale, "subtotal"),
    discountAmount: readNumber(sale, "discountAmount"),
    serviceChargeAmount: readNumber(sale, "serviceChargeAmount"),
    tipAmount: readNumber(sale, "tipAmount"),
    total,
    refundedAmount,
    netCollected: withoutDust(total - refundedAmount),
    payments: parts.length ? parts : [{ method: readText(sale, "paymentMethod"), amount: readNumber(sale, "total") }],
    fiscal: { status: isRecord(fiscal) ? readText(fiscal, "status") : "not_issued" },
    taxTreatment: firstText(taxTreatment) || "not_calculated",
  };
}

/** Returns a name that is the same for all payments of a check. The check's own id can contain a guest's name. */
function nameCheck({ restaurantAccountId, restaurantCheckId }: PlainRecord): string {
  if (!restaurantAccountId) return "";
  return createHash("sha256").update(`${restaurantAccountId}/${restaurantCheckId}`).digest("hex").slice(0, 8);
}
