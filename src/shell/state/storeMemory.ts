const forgetters = new Set<() => void>();

/**
 * What a page works out of a store's records, to be there at its next visit. Only the last store's stays, and none after
 * the account's end. To be called once, outside of components.
 */
export function createStoreMemory<Work>(create: () => Work): (storeId: string) => Work {
  let last: { storeId: string; work: Work } | undefined;
  forgetters.add(() => {
    last = undefined;
  });
  return (storeId) => {
    if (last?.storeId !== storeId) last = { storeId, work: create() };
    return last.work;
  };
}

export function forgetStoreMemories(): void {
  for (const forget of forgetters) forget();
}
