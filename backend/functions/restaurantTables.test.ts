import { afterAll, expect, test } from "vitest";
import { Database } from "../database";
import type { Draft } from "../draft";
import type { PlainRecord } from "../firestore/values";
import { readRecords } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { callFrom } from "../testing/callFrom";
import { restaurantTableFunctions as functions } from "./restaurantTables";

const database = await Database.open();
afterAll(() => database.close());

const account = (draft: Draft) => new PlainDocuments(draft, accountDataPath("ana"));
await database.change((draft) =>
  account(draft).set("stores", "s1", {
    name: "El Fogón",
    businessType: "restaurant",
    restaurant: { enabled: true },
  }),
);

const caller = { uid: "ana", provider: "google.com" } as const;
const ask = (name: string, request: object = {}): Promise<PlainRecord> =>
  callFrom("", { database, functions, caller }, name, { ownerUid: "ana", storeId: "s1", ...request });
const save = (tableCode: string, request: object = {}) => ask("restaurantAdminSaveTable", { tableCode, ...request });
const list = async () => readRecords(await ask("restaurantAdminListTables"), "tables");

test("a new table is there once, however often it is sent, and takes no other one's place", async () => {
  const first = { isNew: true, actionId: "table-1" };
  const table = await save(" 10 ", first);
  expect(await save("10", first)).toEqual(table);
  expect(table).toMatchObject({ tableCode: "10", label: "Mesa 10", capacity: 4, active: true, hasOpenSession: false });
  await expect(save("10", { isNew: true, label: "Otra" })).rejects.toThrow("Ya existe una mesa con el código 10.");
  await expect(save("  ", { isNew: true })).rejects.toThrow("Escribe el número");
  await save("2", { isNew: true });
  expect((await list()).map(({ tableCode }) => tableCode)).toEqual(["2", "10"]);
});

test("a paused table is the same one, also after the restaurant got another name; a new code ends the printed one", async () => {
  const table = await save("7", { isNew: true });
  expect(table.menuPath).toMatch(/^\/catalogo\/el-fogon-ana_s1\?servicio=mesa&mesa=7&acceso=.{32}$/);
  await database.change((draft) => account(draft).update("stores", "s1", { name: "La Brasa" }));
  const paused = await save("7", { active: false });
  expect(paused).toMatchObject({ id: table.id, active: false, accessKey: table.accessKey });
  expect(paused.menuPath).toContain("la-brasa");

  const access = await ask("restaurantAdminRotateTableAccess", { tableId: table.id });
  expect(access).toMatchObject({ revision: 2 });
  expect(access.accessKey).not.toBe(table.accessKey);
  expect((await list()).find(({ id }) => id === table.id)).toMatchObject({ ...access, active: false });
});
