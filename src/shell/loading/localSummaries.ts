import { trackLocalSummaryUpdate } from "../../core/diagnostics/firestoreDebug/dataTrackers";
import type { Fields } from "../../core/rules/cloudValues";
import type { StoreCollection } from "../../core/rules/storeCollections";
import { firstText, toText } from "../../core/rules/text";
import {
  concernsCashOnDeliveryWallet,
  summarizeCashOnDeliveryWallets,
} from "../../finance/wallets/cashOnDeliveryLedger";
import {
  applyLocalSummaryMutation,
  applyLocalSummaryReversal,
  getLocalPeriodSummary,
} from "../../local-first/backup/summaryChanges";
import {
  rebuildLocalSummaries,
  refreshCashOnDeliveryWalletSummary,
  type SummaryRules,
} from "../../local-first/backup/summaryRebuild";
import { isVoid } from "../../pos/records/orderStatus";
import { dedupeSalesByOrderNumber } from "../../pos/records/saleDeduplication";
import { waitForIdlePage } from "../services/idlePage";
import { useCollections } from "../state/collections";
import { useLocalSummaries } from "../state/localSummaries";
import { getAccountEpoch } from "../state/resetAccount";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";

const rules: SummaryRules = { dedupeByOrderNumber: dedupeSalesByOrderNumber, summarizeCashOnDeliveryWallets };

const COUNTED = { sales: "sale", orders: "order", finances: "finance" } as const;

type CountedCollection = keyof typeof COUNTED;

const isCounted = (collection: StoreCollection): collection is CountedCollection => collection in COUNTED;

interface Row {
  id?: string;
}

/**
 * Shows records that were just written, and counts them in the summaries of their day, month and year once the page is
 * idle: nobody who sells notices it.
 */
export function countInSummaries(collection: StoreCollection, written: readonly Row[], show: () => void): void {
  const before: readonly Row[] = useCollections.getState()[collection];
  show();
  const after: readonly Row[] = useCollections.getState()[collection];
  if (!isCounted(collection) || before === after) return;
  const writtenAt = performance.now();
  for (const { id } of written) {
    // Looked up when there is time: a large store's lists are long.
    const find = (rows: readonly Row[]) => rows.find((row) => row.id === id) as Fields | undefined;
    void runInTurn(async () => {
      const record = find(after);
      if (!record) return;
      const storeId = toText(record.storeId) || getActiveStoreId(useSession.getState());
      if (await isInSummaries(storeId, writtenAt)) return;
      await countRecord(storeId, collection, { record, previous: find(before) });
    });
  }
}

let lastRun: Promise<void> = Promise.resolve();
let waitingCount = 0;

/** One after the other, each when the page has nothing else to do. Of an account that has gone nothing is written. */
function runInTurn(run: () => Promise<unknown>): Promise<void> {
  const epoch = getAccountEpoch();
  waitingCount++;
  const runNext = async () => {
    await waitForIdlePage({ limitMs: 5_000, fallbackMs: 500 });
    waitingCount--;
    if (epoch !== getAccountEpoch()) return;
    await run();
    if (waitingCount === 0) await reloadLocalSummaries();
  };
  lastRun = lastRun.then(runNext).catch((error) => console.warn("The summaries could not be kept:", error));
  return lastRun;
}

/** When each store was last added up anew. */
const rebuiltAt = new Map<string, number>();

/**
 * What was on the device when all was added up is counted with the rest. That is also how a store's summaries begin, and
 * each year: else they would leave out what was sold before.
 */
async function isInSummaries(storeId: string, writtenAt: number): Promise<boolean> {
  if (!(await getLocalPeriodSummary(storeId, "finance", "year"))) await rebuild(storeId, "first-write");
  return writtenAt <= (rebuiltAt.get(storeId) ?? 0);
}

interface Write {
  record: Fields;
  /** As it was before. */
  previous: Fields | undefined;
}

async function countRecord(storeId: string, collection: CountedCollection, { record, previous }: Write): Promise<void> {
  const type = COUNTED[collection];
  const module = type === "finance" ? type : collection;
  const isVoided = previous !== undefined && isVoid(record) && !isVoid(previous);
  const track = (operation: string, count: number) => trackLocalSummaryUpdate({ storeId, module, operation, count });
  try {
    const { updated, skippedDuplicate } = isVoided
      ? await countVoid({ type, storeId, record }, previous)
      : await applyLocalSummaryMutation({
          ...{ type, storeId, record, source: "app-local-write" },
          mutationId: firstText(type === "sale" && record.clientMutationId, describeWrite(type, record)),
        });
    track("mutation", updated);
    if (skippedDuplicate) track("duplicate", skippedDuplicate);
    // To add it up takes all orders: only for what can change it.
    const concernsWallet =
      type !== "sale" && [record, previous].some((row) => row && concernsCashOnDeliveryWallet(row));
    if (concernsWallet) await refreshCashOnDeliveryWalletSummary(storeId, rules);
  } catch (error) {
    track(isVoided ? "reversal-failed" : "mutation-failed", 1);
    throw error;
  }
}

const describeWrite = (type: string, { id, updatedAt, date, createdAt }: Fields) =>
  `${type}:${id}:${firstText(updatedAt, date, createdAt)}`;

/** What it gave goes, and it counts as cancelled. */
async function countVoid(change: { type: string; storeId: string; record: Fields }, previous: Fields) {
  const { type, record } = change;
  const { canceledAt, updatedAt, cancelReason, cancellationReason } = record;
  const mutationId = `${type}-reversal:${record.id}:${firstText(canceledAt, updatedAt) || new Date().toISOString()}`;
  const reason = firstText(cancelReason, cancellationReason);
  const source = "app-local-reversal";
  await applyLocalSummaryReversal({ ...change, record: previous, mutationId, reason, source });
  return applyLocalSummaryMutation({ ...change, mutationId: `${mutationId}:canceled-state`, source });
}

/** Adds everything up anew from what the device holds of a store, after many records have changed at once. */
export function refreshLocalSummaries({
  storeId = getActiveStoreId(useSession.getState()),
  source = "local-cache-rebuild",
} = {}): Promise<void> {
  if (!storeId) return Promise.resolve();
  return runInTurn(() => rebuild(storeId, source));
}

async function rebuild(storeId: string, source: string): Promise<void> {
  rebuiltAt.set(storeId, performance.now());
  useLocalSummaries.setState({ rebuilding: true });
  try {
    const summaries = await rebuildLocalSummaries(storeId, rules, { source });
    trackLocalSummaryUpdate({ storeId, module: "all", operation: "rebuild", count: summaries.length });
  } catch (error) {
    rebuiltAt.delete(storeId);
    throw error;
  } finally {
    useLocalSummaries.setState({ loaded: true, rebuilding: false });
  }
}

/** Reads what the finances show before a store's records are loaded. */
export async function reloadLocalSummaries(storeId = getActiveStoreId(useSession.getState())): Promise<void> {
  if (!storeId) return;
  const epoch = getAccountEpoch();
  const [financeYear, salesMonth, ordersMonth] = await Promise.all([
    getLocalPeriodSummary(storeId, "finance", "year"),
    getLocalPeriodSummary(storeId, "sales"),
    getLocalPeriodSummary(storeId, "orders"),
  ]);
  if (epoch !== getAccountEpoch() || storeId !== getActiveStoreId(useSession.getState())) return;
  const lastUpdatedAt = new Date().toISOString();
  useLocalSummaries.setState({ loaded: true, financeYear, salesMonth, ordersMonth, lastUpdatedAt });
}
