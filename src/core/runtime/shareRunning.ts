/** One run at a time for each store: who asks meanwhile gets the outcome of the one that runs. */
export function shareRunning<Result>(run: (storeId: string) => Promise<Result>): (storeId: string) => Promise<Result> {
  const running = new Map<string, Promise<Result>>();
  return (storeId) => {
    const current = running.get(storeId) ?? run(storeId).finally(() => running.delete(storeId));
    running.set(storeId, current);
    return current;
  };
}
