/** The results in the order of the list, with only so many tasks running at once. The first failure fails the whole. */
export async function mapWithConcurrency<Item, Result>(
  items: readonly Item[],
  task: (item: Item, index: number) => Promise<Result> | Result,
  limit = 3,
): Promise<Result[]> {
  const results: Result[] = [];
  const waiting = items.entries();
  const work = async () => {
    for (const [index, item] of waiting) results[index] = await task(item, index);
  };
  await Promise.all(Array.from({ length: Math.max(1, Math.min(limit, items.length)) }, work));
  return results;
}
