import { expect, test } from "vitest";
import { buildStoresSummary, expandDeveloperClientStoreRows, getDeveloperClientRowKey } from "./directoryRows";

test("the summary has each store once, says what is blocked, and stays short", () => {
  expect(
    buildStoresSummary([
      { id: " a ", storeName: "Norte", catalogStatus: "blocked" },
      { storeId: "a", name: "Otra" },
      { name: "Sin id" },
      { id: "b", name: " " },
    ]),
  ).toMatchObject([
    { storeId: "a", name: "Norte", catalogAccessBlocked: true, catalogVerificationStatus: "not_submitted" },
    { storeId: "b", name: "Tienda", catalogAccessBlocked: false, catalogStatus: "ready" },
  ]);
  expect(buildStoresSummary(Array.from({ length: 60 }, (_, index) => ({ id: `s${index}` })))).toHaveLength(50);
});

test("an account is listed once a store, its main store too where the summary lacks it", () => {
  const account = {
    uid: "ana",
    email: "ana@quorvi.co",
    storeId: "c",
    storeName: "Centro",
    storesSummary: [
      { storeId: "a", name: "Norte", catalogStatus: "blocked" },
      { storeId: "b", name: "Sur" },
    ],
  };
  const rows = expandDeveloperClientStoreRows([account, { uid: "eva" }]);
  expect(rows).toMatchObject([
    { id: "ana:a", storeName: "Norte", primaryStoreId: "c", catalogAccessBlocked: true, developerStoreIndex: 0 },
    { id: "ana:b", storeName: "Sur", email: "ana@quorvi.co", catalogAccessBlocked: false, developerStoreIndex: 1 },
    { id: "ana:c", storeName: "Centro", activeStoreId: "c", developerStoreIndex: 2, developerStoreCount: 3 },
    { uid: "eva" },
  ]);
  expect(rows.map(getDeveloperClientRowKey)).toEqual(["ana:a", "ana:b", "ana:c", "eva:sin-tienda"]);
});

test("of two rows of a store the newer counts, and one that was blocked closes none of the others", () => {
  const row = (storeId: string, updatedAt: string, catalogEnabled: boolean) => ({
    storeId,
    updatedAt,
    catalogEnabled,
    catalogStatus: catalogEnabled ? "ready" : "blocked",
  });
  const rows = [row("a", "2026-01-02", false), row("b", "2026-01-01", true), row("a", "2026-01-01", true)];
  const storesSummary = buildStoresSummary(rows);
  const account = { uid: "ana", storeId: "a", catalogAccessBlocked: true, updatedAt: "2026-09-09", storesSummary };
  expect(expandDeveloperClientStoreRows([account])).toMatchObject([
    { storeId: "a", catalogEnabled: false, catalogAccessBlocked: true },
    { storeId: "b", catalogEnabled: true, catalogAccessBlocked: false },
  ]);
});
