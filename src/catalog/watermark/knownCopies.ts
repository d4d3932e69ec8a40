import { openDB } from "idb";

/*
 * Remembers the addresses of the watermarked copies on this device. Otherwise a store with thousands of photos would
 * ask the cloud for each of them whenever a price changes. All copies can be found again, so errors are ignored here.
 */

interface CopiesOfStore {
  /** Describes the watermark on the copies. */
  mark: string;
  /** The addresses of the copies. The keys consist of the product and the photo. */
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

/** Returns the known copies with this watermark. Those with another one are ignored. */
export async function readKnownCopies(storeId: string, mark: string): Promise<ReadonlyMap<string, string>> {
  const known: CopiesOfStore | undefined = await run((database) => database.get(COPIES, storeId)).catch(
    () => undefined,
  );
  return known?.mark === mark ? known.addresses : new Map();
}

/** Stores the copies in place of the earlier ones, so that there are never more than the catalog has photos. */
export async function keepKnownCopies(storeId: string, copies: CopiesOfStore): Promise<void> {
  await run((database) => database.put(COPIES, copies, storeId)).catch(() => {});
}

/** Forgets the copies of a store that is deleted or emptied. */
export async function forgetKnownCopies(storeId: string): Promise<void> {
  await run((database) => database.delete(COPIES, storeId));
}
