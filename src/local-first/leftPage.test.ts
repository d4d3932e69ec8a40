// @vitest-environment jsdom
import "fake-indexeddb/auto";
import { openDB } from "idb";
import { expect, test } from "vitest";
import { callOffWhenLeft } from "../core/runtime/leftPage";
import { getLocalDbRecord, putLocalDbRecord } from "./localDatabase";
import { LOCAL_FIRST_DB_NAME } from "./localDatabaseSchema";
import { readLocalDb, writeLocalDb } from "./localTransaction";

const turnPage = (type: "pagehide" | "pageshow") =>
  window.dispatchEvent(new PageTransitionEvent(type, { persisted: true }));

test("whoever comes back to a page finds what it was reading, and nothing of a change that it was writing", async () => {
  callOffWhenLeft();
  await putLocalDbRecord("inventory", { id: "coffee", stock: 8 });
  const leaving = new Promise((resolve) => window.addEventListener("pagehide", resolve));
  const reading = readLocalDb(["inventory"], (transaction) => transaction.get("inventory", "coffee"));
  const writing = writeLocalDb(["inventory"], async (transaction) => {
    await transaction.put("inventory", { id: "coffee", stock: 7 });
    turnPage("pagehide");
    await transaction.get("inventory", "coffee");
  });
  const isRefused = expect(writing).rejects.toThrow("page-left");
  await leaving;
  const later = putLocalDbRecord("inventory", { id: "tea" });
  const otherPage = await openDB(LOCAL_FIRST_DB_NAME);
  expect(await otherPage.getAllKeys("inventory")).toEqual(["coffee"]);

  turnPage("pageshow");
  await isRefused;
  expect(await reading).toEqual({ id: "coffee", stock: 8 });
  await later;
  expect(await getLocalDbRecord("inventory", "coffee")).toEqual({ id: "coffee", stock: 8 });
});
