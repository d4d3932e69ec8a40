import { type IDBPDatabase, openDB } from "idb";
import { isStorageRefused } from "../core/runtime/deviceStorage";
import { onPageKept } from "../core/runtime/leftPage";
import { createMissingStores, LOCAL_FIRST_DB_NAME, LOCAL_FIRST_DB_VERSION } from "./localDatabaseSchema";
import { reportStorageProblem, settleStorageProblems } from "./storageHealth";

let connection: Promise<IDBPDatabase> | undefined;

export function forgetConnection(): void {
  connection = undefined;
}

// Otherwise a newer version in a later page would wait for this one.
onPageKept(() => {
  connection?.then((database) => database.close()).catch(() => {});
  forgetConnection();
});

/** The device's database, opened once and shared; null where the browser has none. A failed opening is tried again. */
export async function openLocalDb(): Promise<IDBPDatabase | null> {
  if (!isDatabaseOffered()) {
    reportStorageProblem("memory-only");
    return null;
  }
  if (!connection) {
    connection = connect();
    connection.catch(forgetConnection);
  }
  return connection;
}

function isDatabaseOffered(): boolean {
  try {
    return Boolean(globalThis.indexedDB);
  } catch {
    // Some browsers refuse even the look at it, in private windows or framed pages.
    return false;
  }
}

/** Without a version, the one that is there. */
function openVersion(version?: number): Promise<IDBPDatabase> {
  return openDB(LOCAL_FIRST_DB_NAME, version, {
    upgrade: (database, _oldVersion, _newVersion, upgrade) => createMissingStores(database, upgrade),
    blocked: () => reportStorageProblem("blocked"),
    // Another page brings a newer version, and waits until this one lets go.
    blocking: (_version, _newerVersion, event) => {
      forgetConnection();
      (event.target as IDBDatabase).close();
    },
    terminated: forgetConnection,
  });
}

/** Safari has one name for all that fails inside it, and tells only in words that it gives this page no database any more. */
export const isDatabaseLost = (error: unknown): boolean =>
  error instanceof DOMException && /database server lost/i.test(error.message);

async function connect(): Promise<IDBPDatabase> {
  try {
    const database = await openVersion(LOCAL_FIRST_DB_VERSION).catch((error: Error) => {
      if (error.name !== "VersionError") throw error;
      // A newer Quorvi was here. It only adds stores, so an older window still finds its own.
      return openVersion();
    });
    settleStorageProblems("blocked", "unavailable", "lost", "refused");
    return database;
  } catch (error) {
    const problem = isDatabaseLost(error) ? "lost" : "unavailable";
    reportStorageProblem(isStorageRefused() ? "refused" : problem, error);
    throw error;
  }
}
