import { withoutSending } from "../sync/outboxSync";

/** Stores that this device is deleting: the cloud says that they are gone before the answer is here. */
const closedStoreIds = new Set<string>();

export const isStoreClosed = (storeId: string) => closedStoreIds.has(storeId);

/**
 * Does work during which nothing of these stores is sent. If they are gone afterwards, this device knows that it was
 * its own doing.
 */
export async function withClosedStores<Result>(
  storeIds: readonly string[],
  work: () => Promise<Result>,
): Promise<Result> {
  const [storeId, ...others] = storeIds;
  if (storeId === undefined) return work();
  closedStoreIds.add(storeId);
  try {
    return await withoutSending(storeId, () => withClosedStores(others, work));
  } finally {
    closedStoreIds.delete(storeId);
  }
}
