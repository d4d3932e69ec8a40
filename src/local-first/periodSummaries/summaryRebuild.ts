import { dropClosedOrderMoney } from "../../core/rules/closedBooks";
import { toText } from "../../core/rules/text";
import { finishInSlices, type SlicedWork } from "../../core/runtime/slices";
import type { LocalStoreName } from "../localDatabaseSchema";
import { writeLocalDb } from "../localTransaction";
import { listCachedRecordsInTurns } from "../recordCache";
import { isOutdatedCopy } from "../recordStamps";
import { beginCounting, type CountedRecords, finishCounting } from "./countingState";
import { countAlone, listOrdersAlone } from "./ordersAlone";
import {
  applySummaryContribution,
  buildLocalSummaryKey,
  createLocalPeriodSummary,
  getLocalPeriodKey,
  isUntouchedBy,
  type LocalPeriodSummary,
  MAX_ENTITIES,
  trimSummary,
} from "./periodSummary";
import {
  getSummaryEntityId,
  getSummaryEntityVersion,
  LOCAL_SUMMARIES_STORE_NAME,
  type SummaryRecord,
  toSummaryNumber,
} from "./summaryIdentity";
import { planLocalSummaryMutation } from "./summaryPlan";
import type { SummaryTotals } from "./summaryTotals";
import { keepCounted } from "./uncountedChanges";

/** Rules of the business that the summaries go by. */
export interface SummaryRules {
  /** Each sale or order once, as its better copy. */
  dedupeByOrderNumber: (records: readonly SummaryRecord[], storeId: string) => SummaryRecord[];
  summarizeCashOnDeliveryWallets: (orders: readonly SummaryRecord[], finances: readonly SummaryRecord[]) => object;
  /** When the store's books were last closed: orders that were paid by then earn nothing any more. */
  closedAt?: string;
  /** What the store has earned this year, and what can be taken out of all years. */
  sumFinances: (records: CountedRecords) => SlicedWork<SummaryTotals>;
  getStockValue: (product: SummaryRecord) => number;
}

type Records = readonly SummaryRecord[];

interface SummarySources extends CountedRecords {
  inventory: Records;
}

/** All summaries of a store, from its records alone: each of them once. */
export function* buildLocalSummaries(
  storeId: string,
  { inventory, ...records }: SummarySources,
  rules: SummaryRules,
  source = "local-cache",
): SlicedWork<LocalPeriodSummary[]> {
  const { sales, orders, finances } = records;
  const summaries = new Map<string, LocalPeriodSummary>();
  const newCounts = new Map<string, number>();
  const aloneIds = listOrdersAlone(sales, orders);
  const countedOrders = orders.map((order) => (aloneIds.has(toText(order.id)) ? countAlone(order) : order));
  for (const [type, records] of Object.entries({ sale: sales, order: countedOrders, finance: finances })) {
    for (const record of records) {
      countRecord({ summaries, newCounts }, { type, record, storeId, source, closedAt: rules.closedAt });
      yield;
    }
  }
  const year = describeCurrentYear(storeId);
  const finance = summaries.get(year.key) ?? createLocalPeriodSummary(year, source);
  yield;
  const openOrders = dropClosedOrderMoney(orders, rules.closedAt);
  Object.assign(finance.data, yield* rules.sumFinances({ ...records, orders: openOrders }), {
    inventoryCapital: inventory.reduce((sum, { value }) => sum + toSummaryNumber(value), 0),
    cashOnDeliveryWallet: rules.summarizeCashOnDeliveryWallets(openOrders, finances),
  });
  summaries.set(finance.key, finance);
  const localUpdatedAt = new Date().toISOString();
  return [...summaries.values()].map((summary) => ({ ...trimSummary(summary), source, localUpdatedAt }));
}

interface Counting {
  summaries: Map<string, LocalPeriodSummary>;
  /** How many records each has taken since it was trimmed. */
  newCounts: Map<string, number>;
}

interface CountedRecord {
  type: string;
  record: SummaryRecord;
  storeId: string;
  source: string;
  closedAt: string | undefined;
}

function countRecord({ summaries, newCounts }: Counting, { record, ...change }: CountedRecord) {
  const mutationId = `rebuild-${change.type}:${getSummaryEntityId(record)}:${getSummaryEntityVersion(record)}`;
  for (const entry of planLocalSummaryMutation({ ...change, record, mutationId })) {
    const key = buildLocalSummaryKey(entry.storeId, entry.module, entry.periodType, entry.periodKey);
    const summary = summaries.get(key) ?? createLocalPeriodSummary(entry, change.source);
    if (isUntouchedBy(summary, entry)) continue;
    applySummaryContribution(summary, entry);
    summaries.set(key, summary);
    const newCount = (newCounts.get(key) ?? 0) + 1;
    // Not after each record: to look through them takes longer than to count one.
    if (newCount === MAX_ENTITIES) trimSummary(summary);
    newCounts.set(key, newCount % MAX_ENTITIES);
  }
}

function describeCurrentYear(storeId: string) {
  const name = {
    storeId,
    module: "finance",
    periodType: "year",
    periodKey: getLocalPeriodKey(new Date(), "year"),
  } as const;
  return { ...name, key: buildLocalSummaryKey(storeId, name.module, name.periodType, name.periodKey) };
}

async function saveLocalSummaries(summaries: readonly LocalPeriodSummary[]): Promise<LocalPeriodSummary[]> {
  const localUpdatedAt = new Date().toISOString();
  const stored = summaries.filter(({ key, storeId }) => key && storeId).map((one) => ({ ...one, localUpdatedAt }));
  // One commit for each summary: some are large, and a sale that wants to be saved waits for one of them at most.
  for (const summary of stored) {
    await writeLocalDb([LOCAL_SUMMARIES_STORE_NAME], (transaction) =>
      transaction.put(LOCAL_SUMMARIES_STORE_NAME, summary),
    );
  }
  return stored;
}

/** From all that the device holds of the store. What changes meanwhile is counted afterwards. */
export async function rebuildLocalSummaries(
  storeId: string,
  rules: SummaryRules,
  { source = "local-cache-rebuild" } = {},
): Promise<LocalPeriodSummary[]> {
  if (!storeId) return [];
  await beginCounting(storeId);
  const keepValue = (product: SummaryRecord) => ({ storeId: product.storeId, value: rules.getStockValue(product) });
  const [sales, orders, finances, inventory] = await Promise.all([
    readWithWaiting(storeId, "sales", "salesPending"),
    readWithWaiting(storeId, "orders", "ordersPending"),
    listCachedRecordsInTurns<SummaryRecord>("finances", storeId),
    listCachedRecordsInTurns("inventory", storeId, keepValue),
  ]);
  const dedupe = (records: Records) => rules.dedupeByOrderNumber(records, storeId);
  const counted = { sales: dedupe(sales), orders: dedupe(orders), finances };
  const building = buildLocalSummaries(storeId, { ...counted, inventory }, rules, source);
  const summaries = await saveLocalSummaries(await finishInSlices(building));
  await finishCounting(storeId, summaries, {
    read: { sales, orders, finances },
    counted,
    closedAt: rules.closedAt,
  });
  return summaries;
}

/** What waits for the cloud can be newer than the record in the list, and lie there alone. */
async function readWithWaiting(storeId: string, storeName: LocalStoreName, waitingName: LocalStoreName) {
  const [records, waiting] = await Promise.all(
    [storeName, waitingName].map((name) => listCachedRecordsInTurns(name, storeId, keepCounted)),
  );
  const byId = new Map((records ?? []).map((record) => [record.id, record]));
  for (const record of waiting ?? []) {
    const listed = byId.get(record.id);
    byId.set(record.id, listed && isOutdatedCopy(record, listed) ? listed : { ...listed, ...record });
  }
  return [...byId.values()];
}

/** The balance with the carrier, as the finances of the current year show it before the store's records are loaded. */
export async function refreshCashOnDeliveryWalletSummary(
  storeId: string,
  rules: SummaryRules,
  source = "cash-on-delivery-wallet-refresh",
): Promise<LocalPeriodSummary | null> {
  if (!storeId) return null;
  const [orders, finances] = await Promise.all([
    readWithWaiting(storeId, "orders", "ordersPending"),
    listCachedRecordsInTurns<SummaryRecord>("finances", storeId),
  ]);
  const openOrders = dropClosedOrderMoney(orders, rules.closedAt);
  const cashOnDeliveryWallet = rules.summarizeCashOnDeliveryWallets(openOrders, finances);
  return keepInFinanceYear(storeId, { cashOnDeliveryWallet }, source);
}

/** Puts figures that aren't updated with every change into the finances of the current year. */
export function keepInFinanceYear(storeId: string, figures: object, source: string): Promise<LocalPeriodSummary> {
  const year = describeCurrentYear(storeId);
  return writeLocalDb([LOCAL_SUMMARIES_STORE_NAME], async (transaction) => {
    const stored = await transaction.get<LocalPeriodSummary>(LOCAL_SUMMARIES_STORE_NAME, year.key);
    const { data, ...summary } = stored ?? createLocalPeriodSummary(year, source);
    const localUpdatedAt = new Date().toISOString();
    const refreshed = { ...summary, source, localUpdatedAt, data: { ...data, ...figures } };
    await transaction.put(LOCAL_SUMMARIES_STORE_NAME, refreshed);
    return refreshed;
  });
}
