import { openDB } from "idb";

/*
 * Where the marked copies of a catalog's photos lie, as this device knows it: a store of thousands of photos would otherwise
 * ask the cloud for each of them whenever a price changes. They can all be found again, so nothing here fails.
 */

interface CopiesOfStore {
  /** What was drawn on them. */
  mark: string;
  /** By product and photo. */
  addresses: Map<string, string>;
}

const COPIES = "copies";

async function run<Result>(step: (database: Awaited<ReturnType<typeof openDB>>) => Promise<Result>): Promise<Result> {
  const database = await openDB("quorvi-marked-photos", 1, {
    upgrade: (opened) => void opened.createObjectStore(COPIES),
  });
  try {
    return await step(database);
  } finally {
    database.close();
  }
}

/** None of those that carry another mark. */
export async function readKnownCopies(storeId: string, mark: string): Promise<ReadonlyMap<string, string>> {
  const known: CopiesOfStore | undefined = await run((database) => database.get(COPIES, storeId)).catch(
    () => undefined,
  );
  return known?.mark === mark ? known.addresses : new Map();
}

/** In place of those that were known before: there are never more than the catalog has photos. */
export async function keepKnownCopies(storeId: string, copies: CopiesOfStore): Promise<void> {
  await run((database) => database.put(COPIES, copies, storeId)).catch(() => {});
}

/** Of a store that is deleted, or emptied. */
export async function forgetKnownCopies(storeId: string): Promise<void> {
  await run((database) => database.delete(COPIES, storeId));
}
