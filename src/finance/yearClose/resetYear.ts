import { accountCollection } from "../../core/backend/accountPaths";
import { getCloudTime, renewCloudTime } from "../../core/backend/cloudTime";
import type { CollectionRef } from "../../core/rules/storeCollections";
import { toText } from "../../core/rules/text";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { getOutboxLane, listQueuedChanges } from "../../local-first/outboxQueue";
import { readStoreCollectionBaseline, readStoreCollectionIncremental } from "../../local-first/pagedReads";
import type { ShowNotification } from "../../ui/feedback/notification";
import { isOpeningBalance } from "../wallets/openingBalances";
import { describeMoney, type ExportedYear } from "./exportedYear";
import { noteClose } from "./noteClose";

/** What the application provides for closing a store's books. */
interface YearResetServices {
  canReachCloud(): boolean;
  /** Waits until all of the store's changes are in the cloud, and holds new ones back while the work runs. */
  withSettledOutbox<Result>(storeId: string, work: () => Promise<Result>): Promise<Result>;
  /**
   * Deletes records from the cloud and then from this device. If it rejects, some of them are gone; of up to
   * `DELETIONS_AT_ONCE` records, either all or none.
   */
  deleteRecords(storeId: string, refs: CollectionRef[]): Promise<void>;
  /** Tells the store's other devices which collections have lost records. */
  announceDeletion(storeId: string, collectionNames: readonly string[]): Promise<unknown>;
  showNotification: ShowNotification;
  /** Checked first, since the cloud refuses deletions by anyone else, and half of the year would be gone by then. */
  mayCloseBooks(): boolean;
  /** Every device learns of the closing from the store's record. */
  onBooksClosed(storeId: string, financesClosedAt: string): void;
  /** Shows the records with which the new year begins, and tells the other devices. */
  onRecordsWritten(collectionName: "shifts" | "finances", records: readonly { id: string }[]): void;
  refreshSummaries(storeId: string): void;
}

const NOT_ALLOWED = "Solo el administrador puede cerrar el año.";
const OFFLINE = "Sin conexión a internet. Conéctate para cerrar el año.";
const EXPORTED_OFFLINE = "El Excel se generó sin conexión y puede estar incompleto. Genéralo de nuevo.";
const CHANGED_SINCE = "Alguien cambió ventas o movimientos después de generar el Excel. Genéralo de nuevo.";
const CLOCK_CHANGED = "La hora de este dispositivo cambió después de generar el Excel: exporta de nuevo.";
/** A wrong clock is measured anew each time, to some seconds. */
const TOLERANCE_MS = 30_000;
const CHANGES_WAIT = "Hay cambios de este dispositivo que la nube aún no tiene. Sincronízalos y vuelve a intentarlo.";

/**
 * Deletes what the workbook holds, and nothing else: what was sold since then belongs to the next year.
 *
 *   nothing waits for the cloud, and nobody has changed what is in the workbook
 *       └──► the store notes when its books were closed, and what the new year begins with ──► records go, some at a time
 *
 * The time comes first: from then on orders don't earn again what their deleted sales had earned. Whoever is interrupted
 * has the rest still in the books, and can go on, or begin with a new workbook.
 */
export async function resetYear(services: YearResetServices, year: ExportedYear): Promise<boolean> {
  const failure =
    findProblem(services, year) || (await runWithBusyIndicator("Cerrando el año...", () => closeBooks(services, year)));
  if (failure) services.showNotification(failure, "error");
  else services.showNotification("Año cerrado y datos reseteados.", "success");
  return failure === "";
}

function findProblem(services: YearResetServices, { isWhole }: ExportedYear): string {
  if (!services.mayCloseBooks()) return NOT_ALLOWED;
  if (!services.canReachCloud()) return OFFLINE;
  return isWhole ? "" : EXPORTED_OFFLINE;
}

/** Returns the error that the person reads; empty when all went well. */
async function closeBooks(services: YearResetServices, year: ExportedYear): Promise<string> {
  const { storeId, records, settledGroups } = year;
  try {
    return await services.withSettledOutbox(storeId, async () => {
      // Waiting chat messages concern no money.
      const waiting = (await listQueuedChanges(storeId)).filter((change) => getOutboxLane(change) === "business");
      if (waiting.length > 0) return CHANGES_WAIT;
      if ((await hasChangedSince(year)) || (await lacksMovements(year))) return CHANGED_SINCE;
      await renewCloudTime();
      // Whatever is sold and paid until then would count as closed.
      if (Date.parse(year.exportedAt) > Date.parse(getCloudTime()) + TOLERANCE_MS) return CLOCK_CHANGED;
      const { financesClosedAt, finances, shifts } = await noteClose(year);
      services.onBooksClosed(storeId, financesClosedAt);
      services.onRecordsWritten("shifts", shifts);
      services.onRecordsWritten("finances", finances);
      try {
        for (const group of settledGroups) await services.deleteRecords(storeId, [...group]);
        const settledIds = new Set(settledGroups.flat().map(({ id }) => id));
        await services.deleteRecords(
          storeId,
          records.filter(({ id }) => !settledIds.has(id)),
        );
      } finally {
        // Also after a failure: what was deleted is gone for everybody.
        await services.announceDeletion(storeId, ["sales", "finances"]);
        services.refreshSummaries(storeId);
      }
      return "";
    });
  } catch (error) {
    console.warn("The year's books could not be closed:", error);
    return "Error reseteando";
  }
}

/**
 * Another till may have voided or edited a sale since the workbook was saved, which would then be wrong and all that is
 * left. Or another device may have closed the books already, and open balances would be carried over twice.
 */
async function hasChangedSince({ storeId, exportedAt, records, openings }: ExportedYear): Promise<boolean> {
  const exported = new Map(records.map(({ collectionName, id, money }) => [`${collectionName}/${id}`, money]));
  const ownOpeningIds = new Set(openings.map(({ id }) => id));
  const readings = ["sales", "finances"].map(async (name) => {
    const source = { collectionRef: accountCollection(name), storeId, updatedSince: exportedAt };
    const { rows } = await readStoreCollectionIncremental(source);
    return rows.some((row) => {
      const money = exported.get(`${name}/${row.id}`);
      return money === undefined
        ? isOpeningBalance(row) && !ownOpeningIds.has(toText(row.id))
        : money !== describeMoney(row);
    });
  });
  return (await Promise.all(readings)).includes(true);
}

/**
 * Somebody may have deleted a wrong payment after seeing it in the workbook, while the opening balances still include
 * it. Once these are recorded, missing payments are those that the closing itself has deleted.
 */
async function lacksMovements({ storeId, openings, settledGroups }: ExportedYear): Promise<boolean> {
  if (settledGroups.length === 0) return false;
  const { rows } = await readStoreCollectionBaseline({ collectionRef: accountCollection("finances"), storeId });
  const present = new Set(rows.map(({ id }) => id));
  const openingIds = new Set(openings.map(({ id }) => id));
  const isNoted = [...openingIds].some((id) => present.has(id));
  return !isNoted && settledGroups.flat().some(({ id }) => !openingIds.has(id) && !present.has(id));
}
