import {
  getDocFromServer,
  getDocsFromServer,
  limit,
  orderBy,
  type QueryConstraint,
  query,
  where,
} from "firebase/firestore";
import { accountCollection, accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { isValidDocumentId, toFields } from "../../core/rules/cloudValues";
import { toAmount, toNumber } from "../../core/rules/recordAmounts";
import type { StoreRow } from "../../core/rules/storeRow";
import { toText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import type { AuthorizationLog } from "../../customers/authorizations/authorizationLog";
import { readStoreCollectionIncremental } from "../../local-first/pagedReads";
import { getClosingMs, getSuggestedBase } from "../../pos/register/cashTurns";
import { COUNT_KEPT_MS, findLeftCash } from "../../pos/register/countedCash";
import { getNextTurnId } from "../../pos/register/turnOpening";
import { isAboutCredit } from "./requestSubject";

/**
 * Reads the record that a request is about. Resolves to undefined when the store has none, and rejects when the cloud
 * can't be reached.
 */
export async function readSubject(request: AuthorizationLog): Promise<StoreRow | undefined> {
  const { type, storeId, saleId, customerId } = request;
  if (type === "sale_adjustment") {
    // The list of the day shows store credit under another id than that of its record.
    if (isAboutCredit(request)) return readOfStore("layaways", toFields(request.originalSale).originalId, storeId);
    return readOfStore("sales", saleId, storeId);
  }
  if (type === "customer_update") return readOfStore("customers", customerId, storeId);
  return type === "cash_base_difference" ? readLeftCash(request) : undefined;
}

export async function readFromCloud(collection: string, id: string): Promise<Record<string, unknown> | undefined> {
  return (await awaitCloudWrite(() => getDocFromServer(accountDoc(collection, id)))).data();
}

/** Returns only records of this store, because an owner's device can also read those of their other stores. */
async function readOfStore(collection: string, name: unknown, storeId: string): Promise<StoreRow | undefined> {
  const id = toText(name);
  const record = isValidDocumentId(id) ? await readFromCloud(collection, id) : undefined;
  return record && (record.storeId ?? storeId) === storeId ? { ...record, id } : undefined;
}

/**
 * The turn out of whose drawer whoever asks gives this cash back: the one that they have open, or else their next. Empty where the
 * store counts no drawers, or they never had one.
 */
export async function readGivingTurnId(request: AuthorizationLog, cash: number): Promise<string> {
  const [store, open, ownClose] = await Promise.all([
    readFromCloud("stores", request.storeId),
    readOwnTurn(request, where("status", "==", "open")),
    readOwnClose(request),
  ]);
  if (!store?.cashierMode) return "";
  if (ownClose && wasGivenBefore(request, ownClose, cash)) return ownClose.id;
  if (open) return open.id;
  return ownClose ? getNextTurnId(request, ownClose) : "";
}

/** Customers who stand there get their money at once, whenever the answer comes. The drawer was short of it when it was counted. */
function wasGivenBefore({ date }: AuthorizationLog, count: StoreRow, cash: number): boolean {
  const askedAtMs = toTimestampMs(date) ?? 0;
  const isOfTurn = askedAtMs > (toTimestampMs(count.startTime) ?? 0) && askedAtMs < getClosingMs(count);
  return isOfTurn && cash > 0 && toNumber(count.difference) <= -cash;
}

async function readOwnTurn(
  { storeId, profileId }: AuthorizationLog,
  ...wanted: QueryConstraint[]
): Promise<StoreRow | undefined> {
  const own = [where("storeId", "==", storeId), where("profileId", "==", profileId)];
  const turns = query(accountCollection("shifts"), ...own, ...wanted, limit(1));
  const [turn] = (await awaitCloudWrite(() => getDocsFromServer(turns))).docs;
  return turn && { ...turn.data(), id: turn.id };
}

/** Turns that are still open have no `endTime`, so this query leaves them out. */
const readOwnClose = (request: AuthorizationLog) => readOwnTurn(request, orderBy("endTime", "desc"));

/** What should be in the drawer that is opened, by the same rule as at the till. */
async function readLeftCash(request: AuthorizationLog): Promise<StoreRow | undefined> {
  const own = await readOwnClose(request);
  if (!own) return undefined;
  const { storeId, profileId } = request;
  const readSince = async (name: string, sinceMs: number) => {
    const reading = { collectionRef: accountCollection(name), storeId, updatedSince: new Date(sinceMs).toISOString() };
    const { rows } = await awaitCloudWrite(() => readStoreCollectionIncremental(reading));
    return rows as StoreRow[];
  };
  const closedAtMs = getClosingMs(own);
  const [turns, finances] = await Promise.all([
    readSince("shifts", closedAtMs - COUNT_KEPT_MS),
    readSince("finances", closedAtMs),
  ]);
  const left = findLeftCash({ profileId, turns: [...turns, own], finances }, toAmount(request.requestedBase));
  return { ...(left?.count ?? { id: own.id }), actualCash: left?.expected, askersCount: getSuggestedBase(own) };
}
