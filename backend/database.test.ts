import { mkdtempSync, readdirSync, readFileSync, rmSync, unlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { Database } from "./database";
import type { RowReader } from "./draft";
import { PlainDocuments } from "./plainDocuments";
import type { Wanted } from "./rowFields";
import type { Page } from "./rowPages";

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

test("bytes that are moved lie in their new place alone, however many changes move them at once", async () => {
  const database = await Database.open(folder);
  await database.change((draft) => {
    for (const name of ["logo", "cover"]) draft.setBytes(name, Buffer.from(name));
  });
  await Promise.all([
    database.change((draft) => draft.moveBytes("logo", "kept")),
    database.change((draft) => draft.moveBytes("cover", "logo")),
    database.change((draft) => draft.moveBytes("kept", "back")),
  ]);
  const read = async (name: string) => String(await database.readBytes(name));
  expect(await Promise.all(["logo", "cover", "kept", "back"].map(read))).toEqual([
    "cover",
    "undefined",
    "undefined",
    "logo",
  ]);
  await database.close();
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

test("what is kept succeeds, and all hear of it, whatever goes wrong for one who does", async () => {
  const database = await Database.open();
  const [report, hear] = [vi.spyOn(console, "error").mockReturnValue(), vi.fn()];
  database.subscribe(() => {
    throw new Error("a broken product");
  });
  database.subscribe(hear);
  await database.change((draft) => draft.set("shops", "one", { name: "La Esquina" }));
  expect(hear).toHaveBeenCalledOnce();
  report.mockRestore();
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

test("rows are found by their fields, as every change since has left them", async () => {
  const database = await Database.open(folder);
  const find = (reader: RowReader, wanted: Wanted) =>
    reader
      .find("guests", wanted)
      .map(([key]) => key)
      .sort();
  await database.change((draft) => {
    draft.set("guests", "b", { table: 4, isSeated: true });
    draft.set("guests", "a", { table: 4, isSeated: true });
    draft.set("guests", "c", { table: 4 });
    draft.set("guests", "d", { table: "4", isSeated: true });
  });
  expect([find(database, { table: 4, isSeated: true }), find(database, { table: 5 })]).toEqual([["a", "b"], []]);
  const seen = await database.change((draft) => {
    draft.set("guests", "a", { table: 5 });
    draft.set("guests", "c", { table: 4, isSeated: true });
    draft.delete("guests", "b");
    return find(draft, { isSeated: true, table: 4 });
  });
  expect([seen, find(database, { table: 4, isSeated: true }), find(database, { table: 5 })]).toEqual([
    ["c"],
    ["c"],
    ["a"],
  ]);
  await database.close();
});

test("rows that many days leave behind come page by page, as every change since has left them", async () => {
  const database = await Database.open();
  await database.change((draft) => {
    for (const day of [1, 2, 3, 4, 5]) draft.set("sales", `v${day}`, { store: "alma", soldAt: `2026-05-0${day}` });
    draft.set("sales", "v0", { store: "alma" });
    draft.set("sales", "w5", { store: "alma", soldAt: "2026-05-05" });
    draft.set("sales", "x", { store: "faro", soldAt: "2026-05-09" });
  });
  const read = (reader: RowReader, page: Omit<Page, "limit">) =>
    reader.findPage("sales", { store: "alma" }, { ...page, limit: 3 }).map(([key]) => key);
  expect(read(database, { newestBy: "soldAt" })).toEqual(["w5", "v5", "v4"]);
  expect(read(database, { newestBy: "soldAt", after: { key: "v5", time: "2026-05-05" } })).toEqual(["v4", "v3", "v2"]);
  expect(read(database, { oldestBy: "soldAt", after: { key: "v3", time: "2026-05-03" } })).toEqual(["v4", "v5", "w5"]);
  expect([read(database, {}), read(database, { after: { key: "v4" } })]).toEqual([
    ["v0", "v1", "v2"],
    ["v5", "w5"],
  ]);
  const seen = await database.change((draft) => {
    for (const key of ["v5", "v4"]) draft.delete("sales", key);
    draft.set("sales", "new", { store: "alma", soldAt: "2026-05-04" });
    return read(draft, { newestBy: "soldAt" });
  });
  expect(seen).toEqual(["w5", "new", "v3"]);
  expect([read(database, {}), read(database, { after: { key: "v2" } })]).toEqual([
    ["new", "v0", "v1"],
    ["v3", "w5"],
  ]);
});

test("documents are found by their own fields", async () => {
  const database = await Database.open();
  const found = await database.change((draft) => {
    const root = new PlainDocuments(draft, "");
    root.set("checks", "one", { table: 4, status: "open", guest: { name: "Eva" } });
    root.set("checks", "two", { table: 4.5, status: "open" });
    root.set("checks", "three", { table: 4, status: "closed" });
    return root.find("checks", { table: 4, "guest.name": "Eva" });
  });
  expect(found).toMatchObject([["one", { status: "open" }]]);
  expect(database.find("documents/checks", { table: 4.5 })).toHaveLength(1);
});

test("nobody sees a row whose time is over, and then it is deleted", async () => {
  const database = await Database.open(folder);
  const set = (until: string) => database.change((draft) => draft.set("codes", "one", { shop: "alma" }, { until }));
  const look = () => [database.get("codes", "one"), database.find("codes", { shop: "alma" }).length];
  await set("2999-01-01T00:00:00.000Z");
  await database.deleteOverdueRows();
  expect(look()).toEqual([{ shop: "alma", until: "2999-01-01T00:00:00.000Z" }, 1]);
  await set("2026-01-01T00:00:00.000Z");
  expect(look()).toEqual([undefined, 0]);
  await database.deleteOverdueRows();
  expect([...database.rows("codes")]).toEqual([]);
  await database.close();
  // Opening the database compares the number of rows with the recorded one.
  await (await Database.open(folder)).close();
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
