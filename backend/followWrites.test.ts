import { expect, test, vi } from "vitest";
import { Database } from "./database";
import { type Follower, followWrites } from "./followWrites";

test("followers that bring one another about without an end are found by any test", async () => {
  const failures: (() => void)[] = [];
  vi.spyOn(globalThis, "queueMicrotask").mockImplementation((fail) => void failures.push(fail));
  const database = await Database.open();
  /**
   * Follows a table by writing to another one. Each copy is different from the last, so that it counts as a new change.
   */
  const copy = (table: string, target: string): Follower => ({
    table,
    problem: "It wasn't copied",
    follow: (change, { key }) =>
      change((draft) => {
        const { count = 0 } = draft.get<{ count?: number }>(table, key) ?? {};
        draft.set(target, key, { count: count + 1 });
      }),
  });
  followWrites(database, [copy("orders", "notes"), copy("notes", "orders"), copy("sales", "totals")]);
  await database.change((draft) => {
    for (const table of ["orders", "sales"]) draft.set(table, "one", {});
  });
  await expect.poll(() => failures).toHaveLength(1);
  expect(failures[0]).toThrow("What follows a write at orders one follows itself");
  expect(database.get("totals", "one")).toEqual({ count: 1 });
});

test("a follower that fails keeps no other one from its work", async () => {
  const report = vi.spyOn(console, "warn").mockReturnValue();
  const database = await Database.open();
  const follow = (work: Follower["follow"]): Follower => ({ table: "sales", problem: "It failed", follow: work });
  const count: Follower["follow"] = (change, { key }) => change((draft) => draft.set("totals", key, { count: 1 }));
  followWrites(database, [follow(() => Promise.reject(new Error("broken"))), follow(count)]);
  await database.change((draft) => draft.set("sales", "one", {}));
  await expect.poll(() => database.get("totals", "one")).toEqual({ count: 1 });
  expect(report).toHaveBeenCalledOnce();
  report.mockRestore();
});
