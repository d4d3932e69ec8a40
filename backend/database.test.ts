import { mkdtempSync, readdirSync, readFileSync, rmSync, unlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { Database } from "./database";

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "quorvi-database-"));
});
afterEach(() => rmSync(folder, { recursive: true }));

test("what was changed is there after opening again, rows and bytes", async () => {
  const first = await Database.open(folder);
  await first.change((draft) => {
    draft.set("shops", "one", { name: "La Esquina" });
    draft.set("shops", "two", { name: "El Faro" });
    draft.setBytes("logo", new Uint8Array([1, 2, 3]));
  });
  await first.change((draft) => draft.delete("shops", "two"));
  await first.close();

  const second = await Database.open(folder);
  expect([...second.rows("shops")]).toEqual([["one", { name: "La Esquina" }]]);
  expect([...((await second.readBytes("logo")) ?? [])]).toEqual([1, 2, 3]);
  await second.close();
});

test("a change that throws leaves nothing, and those that wait with it see each other", async () => {
  const database = await Database.open();
  const add = (amount: number) =>
    database.change((draft) => {
      const stock = (draft.get<{ stock: number }>("products", "coffee")?.stock ?? 0) + amount;
      draft.set("products", "coffee", { stock });
      if (stock < 0) throw new Error("short");
      return stock;
    });
  const outcomes = await Promise.allSettled([add(2), add(-5), add(3)]);
  expect(outcomes.map((outcome) => (outcome.status === "fulfilled" ? outcome.value : "refused"))).toEqual([
    2,
    "refused",
    5,
  ]);
  expect(database.get("products", "coffee")).toEqual({ stock: 5 });
});

test("a draft lists rows as it left them", async () => {
  const database = await Database.open();
  await database.change((draft) => {
    draft.set("letters", "a", { step: 1 });
    draft.set("letters", "b", { step: 1 });
  });
  const seen = await database.change((draft) => {
    draft.delete("letters", "a");
    draft.set("letters", "c", { step: 2 });
    return [...draft.rows("letters")].map(([key]) => key);
  });
  expect(seen).toEqual(["b", "c"]);
});

test.each([
  { damage: "lost its index", spoil: () => unlinkSync(join(folder, "CURRENT")) },
  { damage: "has an unreadable index", spoil: () => writeFileSync(join(folder, "CURRENT"), "nothing useful") },
  { damage: "lost part of its log", spoil: () => spoilLog() },
])("a folder that $damage is reported with its path and keeps its files", async ({ spoil }) => {
  const database = await Database.open(folder);
  for (const key of ["one", "two", "three"]) await database.change((draft) => draft.set("shops", key, { key }));
  await database.close();
  spoil();
  const files = readdirSync(folder).filter((name) => name.endsWith(".log") || name.endsWith(".ldb"));

  await expect(Database.open(folder)).rejects.toThrow(folder);
  const left = readdirSync(folder);
  expect(files.filter((name) => !left.includes(name) && !left.includes(`${name}.copy`))).toEqual([]);
});

test("a folder that another server uses is not opened twice", async () => {
  const database = await Database.open(folder);
  await expect(Database.open(folder)).rejects.toThrow("Another server is using");
  await database.close();
});

function spoilLog(): void {
  const log = readdirSync(folder).find((name) => name.endsWith(".log"));
  if (!log) throw new Error("no log to spoil");
  const bytes = readFileSync(join(folder, log));
  bytes.fill(0xff, 8, 20);
  writeFileSync(join(folder, log), bytes);
}
