/**
 * The results in the order of the list, with only so many tasks running at once. The first failure fails the whole: no other
 * task is begun after it, and it is told once those that run have ended.
 */
export async function mapWithConcurrency<Item, Result>(
  items: readonly Item[],
  task: (item: Item, index: number) => Promise<Result> | Result,
  limit = 3,
): Promise<Result[]> {
  const results: Result[] = [];
  const waiting = items.entries();
  const failures: unknown[] = [];
  const work = async () => {
    for (const [index, item] of waiting) {
      if (failures.length > 0) return;
      try {
        results[index] = await task(item, index);
      } catch (error) {
        failures.push(error);
      }
    }
  };
  await Promise.all(Array.from({ length: Math.max(1, Math.min(limit, items.length)) }, work));
  if (failures.length > 0) throw failures[0];
  return results;
}
