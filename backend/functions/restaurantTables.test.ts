import { afterAll, expect, test } from "vitest";
import { addTime } from "../chance";
import { Database } from "../database";
import type { Draft } from "../draft";
import type { PlainRecord } from "../firestore/values";
import { readRecords } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { findTable, TABLE_COLLECTION } from "../restaurant/tables";
import { callFrom } from "../testing/callFrom";
import { restaurantTableFunctions as functions } from "./restaurantTables";

const database = await Database.open();
afterAll(() => database.close());

const place = { ownerUid: "ana", storeId: "s1" };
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
  callFrom("", { database, functions, caller }, name, { ...place, ...request });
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
  // Guests' pages read the code from their address, where it has a single space.
  expect(await save("Terraza  2", { isNew: true })).toMatchObject({ tableCode: "Terraza 2" });
  expect((await list()).map(({ tableCode }) => tableCode)).toEqual(["2", "10", "Terraza 2"]);
});

test("a paused table is the same one, also after the restaurant got another name; a new code ends the printed one", async () => {
  const table = await save("7", { isNew: true });
  expect(table.menuPath).toMatch(/^\/catalogo\/el-fogon-ana_s1\?servicio=mesa&mesa=7&acceso=.{32}$/);
  await database.change((draft) => account(draft).update("stores", "s1", { name: "La Brasa" }));
  await save("7", { label: "Ventana", diningRoomId: "terrace", capacity: 2 });
  const paused = await save("7", { active: false });
  expect(paused).toMatchObject({ label: "Ventana", diningRoomId: "terrace", capacity: 2 });
  expect(paused).toMatchObject({ id: table.id, active: false, accessKey: table.accessKey });
  expect(paused.menuPath).toContain("la-brasa");
  expect(await save("7", { label: " " })).toMatchObject({ label: "Mesa 7", active: false });

  const access = await ask("restaurantAdminRotateTableAccess", { tableId: table.id });
  expect(access).toMatchObject({ revision: 2 });
  expect(access.accessKey).not.toBe(table.accessKey);
  expect((await list()).find(({ id }) => id === table.id)).toMatchObject({ ...access, active: false });
});

test("a printed code lasts as long as guests scan it or somebody looks at the tables, and a replaced one ends at once", async () => {
  const { id, accessKey } = await save("21", { isNew: true });
  await database.change((draft) => new PlainDocuments(draft, "").set("public_catalogs", "fogon", place));
  const day = (days: number) => addTime(new Date().toISOString(), days * 24 * 60 * 60_000).slice(0, 10);
  const readEnd = () => database.change((draft) => findTable(draft, place, String(id))?.accessExpiresAt.slice(0, 10));
  const endIn = (days: number) =>
    database.change((draft) =>
      new PlainDocuments(draft, "").update(TABLE_COLLECTION, String(id), { accessExpiresAt: `${day(days)}T12:00:00Z` }),
    );
  const scan = () =>
    ask("restaurantTableExchangeAccess", {
      catalogId: "fogon",
      participantId: "guest-eva",
      tableCode: "21",
      tableAccessKey: accessKey,
    });
  await endIn(200);
  await scan();
  expect(await readEnd()).toBe(day(200));
  await endIn(100);
  await scan();
  expect(await readEnd()).toBe(day(365));

  await endIn(-1);
  await expect(scan()).rejects.toThrow("El código de esta mesa ya no sirve.");
  expect((await list()).find((table) => table.id === id)).toMatchObject({ accessKey });
  expect(await readEnd()).toBe(day(365));
  await scan();
  await ask("restaurantAdminRotateTableAccess", { tableId: id });
  await expect(scan()).rejects.toThrow("El código de esta mesa ya no sirve.");
});

test("of two devices that move one table, the second one sees first where it stands", async () => {
  const { id: tableId } = await save("12", { isNew: true });
  const place = (x: number, expectedRevision: number) =>
    ask("restaurantAdminSaveTableLayout", {
      tableId,
      expectedRevision,
      layout: { x, y: 50, shape: "round", rotation: 45 },
    });
  const moved = { layout: { x: 95, y: 50, shape: "round", rotation: 0 }, layoutRevision: 1 };
  expect(await place(120, 0)).toEqual(moved);
  expect(await place(120, 0)).toEqual(moved);
  await expect(place(30, 0)).rejects.toThrow("Alguien más movió Mesa 12.");
  await save("12", { active: false });
  expect(await place(30, 1)).toMatchObject({ layout: { x: 30 }, layoutRevision: 2 });
  expect((await list()).find(({ id }) => id === tableId)).toMatchObject({ layout: { x: 30 }, active: false });
});
