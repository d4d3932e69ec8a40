import { expect, test } from "vitest";
import { mapWithConcurrency } from "./mapWithConcurrency";

test.each([
  { limit: 2, most: 2 },
  { limit: undefined, most: 3 },
  { limit: 0, most: 1 },
  { limit: 99, most: 5 },
])("with a limit of $limit, $most tasks run at once", async ({ limit, most }) => {
  let running = 0;
  let highest = 0;
  const task = async (item: number, index: number) => {
    highest = Math.max(highest, ++running);
    // The first are the last to finish.
    for (let turn = 10 - index; turn > 0; turn--) await Promise.resolve();
    running--;
    return item * 10 + index;
  };
  expect(await mapWithConcurrency([1, 2, 3, 4, 5], task, limit)).toEqual([10, 21, 32, 43, 54]);
  expect(highest).toBe(most);
});

test("the first failure fails the whole once what runs has ended, and begins nothing more", async () => {
  const ended: string[] = [];
  const task = async (item: string) => {
    if (item === "a") throw new Error(item);
    await new Promise((resolve) => setTimeout(resolve));
    ended.push(item);
  };
  await expect(mapWithConcurrency(["a", "b", "c", "d"], task, 2)).rejects.toThrow("a");
  expect(ended).toEqual(["b"]);
  expect(await mapWithConcurrency([], task)).toEqual([]);
});
