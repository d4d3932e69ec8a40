import { getDocsFromServer, query, type Transaction, where } from "firebase/firestore";
import { accountCollection, accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getCloudTime } from "../../core/backend/cloudTime";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { isValidDocumentId } from "../../core/rules/cloudValues";
import type { StoreRow } from "../../core/rules/storeRow";
import { toText } from "../../core/rules/text";
import type { ExportedYear } from "./exportedYear";
import { addClosedSales, isVoidedDuring } from "./turnSales";

type Row = { id: string };

/** What the cloud has recorded of the closing, for this device to apply. */
interface NotedClose {
  financesClosedAt: string;
  finances: readonly Row[];
  shifts: readonly Row[];
}

/**
 * Records in one step when the books were closed and what the new year begins with: the balances of carriers and
 * couriers, and the cash in each open drawer. If two devices close the books, the later time counts.
 */
export async function noteClose(year: ExportedYear): Promise<NotedClose> {
  const { storeId, exportedAt, openings, turnSales } = year;
  const place = accountDoc("stores", storeId);
  const { turnIds, earlierIds } = await findTurns(year);
  const note = async (transaction: Transaction): Promise<NotedClose> => {
    // Written in a transaction, which is repeated when a till writes to the store at the same moment.
    const places = [place, ...[...turnIds, ...earlierIds].map((id) => accountDoc("shifts", id))];
    const [store, ...found] = await Promise.all(places.map((document) => transaction.get(document)));
    const known = toText(store?.data()?.financesClosedAt);
    const allTurns = found.map((turn): StoreRow => ({ ...turn.data(), id: turn.id }));
    const turns = allTurns.slice(0, turnIds.length);
    // An earlier attempt succeeded, but its answer was lost.
    if (known === exportedAt) return { financesClosedAt: known, finances: openings, shifts: turns };
    if (known > exportedAt) return { financesClosedAt: known, finances: [], shifts: [] };
    const updatedAt = getCloudTime();
    const shifts = turns
      .filter(({ status }) => status === "open")
      .map((turn) => {
        const closedYearSales = addClosedSales({ turn, shifts: allTurns }, turnSales, exportedAt);
        return { id: turn.id, updatedAt, closedYearSales };
      });
    const finances = openings.map((opening) => ({ ...opening, updatedAt }));
    transaction.update(place, { financesClosedAt: exportedAt, updatedAt });
    for (const { id, ...change } of shifts) transaction.update(accountDoc("shifts", id), change);
    for (const opening of finances) transaction.set(accountDoc("finances", opening.id), opening);
    return { financesClosedAt: exportedAt, finances, shifts };
  };
  return awaitCloudWrite(() => runCloudTransaction(place.firestore, note));
}

/**
 * Finds the open turns that the closed year's sales concern, and the earlier ones whose sales may have been changed or given
 * back in them.
 */
async function findTurns({ storeId, turnSales }: ExportedYear): Promise<{ turnIds: string[]; earlierIds: string[] }> {
  const open = [where("storeId", "==", storeId), where("status", "==", "open")];
  const { docs } = await awaitCloudWrite(() => getDocsFromServer(query(accountCollection("shifts"), ...open)));
  const turnIds = new Set<string>();
  const earlierIds = new Set<string>();
  for (const turn of docs.map((document): StoreRow => ({ ...document.data(), id: document.id }))) {
    for (const { shiftId, cashChanges } of turnSales) {
      const isSettled = cashChanges.some(
        (change) => change.shiftId === turn.id || isVoidedDuring(turn, change.changedAt),
      );
      if (shiftId === turn.id || isSettled) turnIds.add(turn.id);
      if (isSettled && isValidDocumentId(shiftId)) earlierIds.add(toText(shiftId));
    }
  }
  return { turnIds: [...turnIds], earlierIds: [...earlierIds].filter((id) => !turnIds.has(id)) };
}
