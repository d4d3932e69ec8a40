import type { Transaction } from "firebase/firestore";
import { accountCollection, accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getCloudTime } from "../../core/backend/cloudTime";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import type { StoreRow } from "../../core/rules/storeRow";
import { toText } from "../../core/rules/text";
import { readStoreCollectionBaseline } from "../../local-first/pagedReads";
import type { ExportedYear } from "./exportedYear";
import { addClosedSales, readClosedTurnSales } from "./turnSales";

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
export async function noteClose({ storeId, exportedAt, openings, turnSales }: ExportedYear): Promise<NotedClose> {
  const place = accountDoc("stores", storeId);
  const collectionRef = accountCollection("shifts");
  const known = (await readStoreCollectionBaseline({ collectionRef, storeId })).rows as StoreRow[];
  const isOpen = ({ status }: StoreRow) => status === "open";
  const openIds = known.filter(isOpen).map(({ id }) => id);
  const note = async (transaction: Transaction): Promise<NotedClose> => {
    // Written in a transaction, which is repeated when a till writes to the store at the same moment.
    const places = [place, ...openIds.map((id) => accountDoc("shifts", id))];
    const [store, ...found] = await Promise.all(places.map((document) => transaction.get(document)));
    const closedAt = toText(store?.data()?.financesClosedAt);
    const turns = found.map((turn): StoreRow => ({ ...turn.data(), id: turn.id }));
    // An earlier attempt succeeded, but its answer was lost.
    if (closedAt === exportedAt) {
      const shifts = turns.filter((turn) => readClosedTurnSales(turn)?.closedAt === exportedAt);
      return { financesClosedAt: closedAt, finances: openings, shifts };
    }
    if (closedAt > exportedAt) return { financesClosedAt: closedAt, finances: [], shifts: [] };
    const updatedAt = getCloudTime();
    const allTurns = [...known.filter((turn) => !isOpen(turn)), ...turns];
    const shifts = turns.filter(isOpen).flatMap((turn) => {
      const closedYearSales = addClosedSales({ turn, shifts: allTurns }, turnSales, exportedAt);
      return closedYearSales ? [{ id: turn.id, updatedAt, closedYearSales }] : [];
    });
    const finances = openings.map((opening) => ({ ...opening, updatedAt }));
    transaction.update(place, { financesClosedAt: exportedAt, updatedAt });
    for (const { id, ...change } of shifts) transaction.update(accountDoc("shifts", id), change);
    for (const opening of finances) transaction.set(accountDoc("finances", opening.id), opening);
    return { financesClosedAt: exportedAt, finances, shifts };
  };
  return awaitCloudWrite(() => runCloudTransaction(place.firestore, note));
}
