import { trackLocalSummaryUpdate } from "../../core/diagnostics/firestoreDebug/dataTrackers";
import { toText } from "../../core/rules/text";
import { waitForIdlePage } from "../../core/runtime/idlePage";
import { withoutOtherWindows } from "../../core/runtime/otherWindows";
import { finishInSlices, mapInSlices } from "../../core/runtime/slices";
import {
  readOpeningBalances,
  type StoreMoney,
  summarizeFinances,
  tellsOpening,
} from "../../finance/panel/summarizeFinances";
import type { FinanceRecord } from "../../finance/records/financeRecord";
import {
  concernsCashOnDeliveryWallet,
  summarizeCashOnDeliveryWallets,
} from "../../finance/wallets/cashOnDeliveryLedger";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getInventoryStockValue } from "../../goods/stock/stockLots";
import { readUncountedChanges } from "../../local-first/periodSummaries/countingState";
import type { LocalPeriodSummary } from "../../local-first/periodSummaries/periodSummary";
import { countNotedChanges, getLocalPeriodSummary, isVoiding } from "../../local-first/periodSummaries/summaryChanges";
import type { SummaryRecord } from "../../local-first/periodSummaries/summaryIdentity";
import {
  keepInFinanceYear,
  rebuildLocalSummaries,
  refreshCashOnDeliveryWalletSummary,
  type SummaryRules,
} from "../../local-first/periodSummaries/summaryRebuild";
import { type UncountedChange, watchUncountedChanges } from "../../local-first/periodSummaries/uncountedChanges";
import { listCachedRecordsInTurns } from "../../local-first/recordCache";
import { dedupeSalesByOrderNumber } from "../../sales/records/saleDeduplication";
import { getOrderIdOfSale } from "../../sales/records/saleOrderLinks";
import { useCollections } from "../state/collections";
import { useCloudRecovery } from "../state/dataRefresh";
import { useLocalSummaries } from "../state/localSummaries";
import { getAccountEpoch } from "../state/resetAccount";
import { useSession } from "../state/session";
import { getStoreRecords } from "../state/storeRecords";
import { getActiveStoreId } from "../state/storeViews";
import { showDeviceList } from "./deviceLists";

function getRules(storeId: string): SummaryRules {
  const closedAt = getClosingTime(storeId) ?? "";
  return {
    dedupeByOrderNumber: dedupeSalesByOrderNumber,
    summarizeCashOnDeliveryWallets,
    closedAt,
    sumFinances: (records) => summarizeFinances(records as unknown as StoreMoney, closedAt),
    getStockValue: (product) => getInventoryStockValue(product as unknown as InventoryProduct),
  };
}

/** When the books were last closed. Undefined until the page has the store's own record. */
function getClosingTime(storeId: string): string | undefined {
  const store = useCollections.getState().stores.find(({ id }) => id === storeId);
  return store && toText(store.financesClosedAt);
}

/**
 * Keeps the summaries of a store up to date until the returned function is called. Whatever changes on the device is noted
 * there, and counted when the page has nothing else to do:
 *
 *   a sale here, or from another device ──> its note ──idle──> day, month and year
 *   nothing added up yet, or thousands of changes ──> all of it anew
 */
export function keepSummaries(storeId: string): () => void {
  let isWaiting = false;
  let changedAt = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const countSoon = () => {
    if (isWaiting) return;
    isWaiting = true;
    void runInTurn(async () => {
      isWaiting = false;
      const isResting = performance.now() - changedAt > REST_MS;
      if (!(await countChanges(storeId, isResting))) timer = setTimeout(countSoon, REST_MS);
    });
  };
  openSummaries(storeId).catch((error) => console.warn("The summaries could not be read:", error));
  countSoon();
  const stopWatching = watchUncountedChanges((count) => {
    changedAt = performance.now();
    if (count > CHANGES_AT_ONCE) useLocalSummaries.setState({ isBehind: true });
    countSoon();
  });
  // If another window has written summaries, those count.
  const stopListening = useCollections.subscribe((now, before) => {
    if (now.sales !== before.sales || now.orders !== before.orders || now.finances !== before.finances) countSoon();
  });
  return () => {
    clearTimeout(timer);
    stopWatching();
    stopListening();
  };
}

/** Shows the former sums at once. */
async function openSummaries(storeId: string): Promise<void> {
  await reloadLocalSummaries(storeId);
  const { financeYear, salesMonth, ordersMonth } = useLocalSummaries.getState();
  const count = [financeYear, salesMonth, ordersMonth].filter(Boolean).length;
  if (count) trackLocalSummaryUpdate({ storeId, module: "all", operation: "hit", count });
}

let lastRun: Promise<unknown> = Promise.resolve();

/**
 * Runs one task after the other, each when the page has nothing else to do. Returns false if it failed, or if its
 * account has gone.
 */
function runInTurn(run: () => Promise<unknown>): Promise<boolean> {
  const epoch = getAccountEpoch();
  const running = lastRun.then(async () => {
    try {
      await waitForIdlePage(IDLE_PAGE);
      if (epoch !== getAccountEpoch()) return false;
      await withoutOtherWindows("quorvi-local-summaries", run);
      await reloadLocalSummaries();
      return true;
    } catch (error) {
      console.warn("The summaries could not be kept:", error);
      return false;
    }
  });
  lastRun = running;
  return running;
}

const IDLE_PAGE = { limitMs: 5_000, fallbackMs: 500 };

/** Beyond that, adding up everything is quicker. */
const MOST_CHANGES = 1_000;
const CHANGES_AT_ONCE = 20;
/** Years of records come to a device page by page: they are counted after the last one. */
const REST_MS = 3_000;

/** Counts the noted changes. Returns false if it is too early, because many are still coming. */
async function countChanges(storeId: string, isResting: boolean): Promise<boolean> {
  // Whoever restores a store to a device adds everything up afterwards.
  if (useCloudRecovery.getState().running) return false;
  const { isWhole, keys, closedAt } = await readUncountedChanges(storeId);
  // Each year begins with what the last one left: stock, and the balance with the carrier.
  const isCurrent = isWhole && closedAt === (getClosingTime(storeId) ?? closedAt);
  const isKnown = isCurrent && (await getLocalPeriodSummary(storeId, "finance", "year")) !== null;
  if (isKnown && keys.length > CHANGES_AT_ONCE && !isResting) return false;
  if (!isKnown || keys.length > MOST_CHANGES) {
    await rebuild(storeId, "first-write");
    return true;
  }
  const changes: UncountedChange[] = [];
  for (let start = 0; start < keys.length; start += CHANGES_AT_ONCE) {
    if (start > 0) await waitForIdlePage(IDLE_PAGE);
    const turn = keys.slice(start, start + CHANGES_AT_ONCE);
    changes.push(...(await countNotedChanges(storeId, turn, getOrderIdOfSale)));
  }
  for (const change of changes) {
    const module = change.storeName === "finances" ? "finance" : change.storeName;
    const operation = isVoiding(change) ? "reversal-applied" : "mutation-applied";
    trackLocalSummaryUpdate({ storeId, module, operation, count: 1 });
  }
  // Adding up the wallet takes all orders, so it is done only for changes that concern it.
  if (changes.some(concernsWallet)) {
    // The stored closing time is used, since a page that has just opened may not know it yet.
    await refreshCashOnDeliveryWalletSummary(storeId, { ...getRules(storeId), closedAt });
  }
  if (changes.some((change) => isAbout(change, tellsOpening))) {
    const keepOpening = (finance: FinanceRecord) => (tellsOpening(finance) ? finance : undefined);
    const finances = await listCachedRecordsInTurns("finances", storeId, keepOpening);
    const openingBalances = readOpeningBalances(finances, closedAt);
    await keepInFinanceYear(storeId, { openingBalances }, "opening-balances-refresh");
  }
  return true;
}

const concernsWallet = (change: UncountedChange) =>
  change.storeName !== "sales" && isAbout(change, concernsCashOnDeliveryWallet);

const isAbout = ({ counted, record }: UncountedChange, isConcerned: (row: SummaryRecord) => boolean) =>
  [counted, record].some((row) => row && isConcerned(row));

/**
 * Adds everything up anew from what the device holds of a store, after many records have changed at once. False when that
 * failed.
 */
export function refreshLocalSummaries({
  storeId = getActiveStoreId(useSession.getState()),
  source = "local-cache-rebuild",
} = {}): Promise<boolean> {
  return storeId ? runInTurn(() => rebuild(storeId, source)) : Promise.resolve(false);
}

/** Counts what has changed since the last time, and the stock, whose value nothing follows. False when that failed. */
export function catchUpLocalSummaries(storeId: string, source: string): Promise<boolean> {
  return runInTurn(async () => {
    if (!(await countChanges(storeId, true))) return;
    await showDeviceList("inventory", storeId);
    const products = getStoreRecords<InventoryProduct>(useCollections.getState().inventory, storeId);
    const values = await finishInSlices(mapInSlices(products, getInventoryStockValue));
    const inventoryCapital = values.reduce((sum, value) => sum + value, 0);
    await keepInFinanceYear(storeId, { inventoryCapital }, source);
  });
}

async function rebuild(storeId: string, source: string): Promise<void> {
  useLocalSummaries.setState({ rebuilding: true });
  try {
    const summaries = await rebuildLocalSummaries(storeId, getRules(storeId), { source });
    trackLocalSummaryUpdate({ storeId, module: "all", operation: "rebuild", count: summaries.length });
  } finally {
    useLocalSummaries.setState({ loaded: true, rebuilding: false });
  }
}

/** Reads what the finances show before a store's records are loaded. */
export async function reloadLocalSummaries(storeId = getActiveStoreId(useSession.getState())): Promise<void> {
  if (!storeId) return;
  const epoch = getAccountEpoch();
  const { isWhole, keys } = await readUncountedChanges(storeId);
  const [financeYear, salesMonth, ordersMonth] = await Promise.all([
    getLocalPeriodSummary(storeId, "finance", "year"),
    getLocalPeriodSummary(storeId, "sales"),
    getLocalPeriodSummary(storeId, "orders"),
  ]);
  if (epoch !== getAccountEpoch() || storeId !== getActiveStoreId(useSession.getState())) return;
  useLocalSummaries.setState((shown) => ({
    loaded: true,
    isBehind: !isWhole || keys.length > CHANGES_AT_ONCE,
    financeYear: keepShown(shown.financeYear, financeYear),
    salesMonth: keepShown(shown.salesMonth, salesMonth),
    ordersMonth: keepShown(shown.ordersMonth, ordersMonth),
    lastUpdatedAt: new Date().toISOString(),
  }));
}

/** Keeps the shown object if nothing changed, so that nothing is redrawn. */
const keepShown = (shown: LocalPeriodSummary | null, stored: LocalPeriodSummary | null) =>
  shown?.key === stored?.key && shown?.localUpdatedAt === stored?.localUpdatedAt ? shown : stored;
