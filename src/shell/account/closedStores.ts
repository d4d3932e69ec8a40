import { withoutSending } from "../sync/outboxSync";

/** Stores that this device is deleting: the cloud says that they are gone before the answer is here. */
const closedStoreIds = new Set<string>();

export const isStoreClosed = (storeId: string) => closedStoreIds.has(storeId);

/** Nothing of these stores is sent until the work ends, and this device doesn't take their end for somebody else's doing. */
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
