import { beforeEach, expect, test } from "vitest";
import { toStoreKey } from "../accessRules";
import { asInCloud } from "../asInCloud";
import { Database } from "../database";
import type { Draft } from "../draft";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { beginAccountDeletion, beginStoreDeletion, finishDeletions, resumeDeletions } from "./deletions";
import type { RunChange } from "./rowsInPieces";

const BUCKET = "photos";
const eva = "eva";
const corner = { ownerUid: eva, storeId: "s1" };
const SALE_COUNT = 1_000;

let database: Database;
const change: RunChange = (decide) => database.change(asInCloud(decide));
const openAccount = (draft: Draft, ownerUid: string) => new PlainDocuments(draft, accountDataPath(ownerUid));

/** Two accounts whose stores have the same ids. */
beforeEach(async () => {
  database = await Database.open();
  await database.change((draft) => {
    const root = new PlainDocuments(draft, "");
    const earlier = new Date(Date.now() - 60_000).toISOString();
    for (const ownerUid of [eva, "leo"]) {
      const account = openAccount(draft, ownerUid);
      account.set("users", ownerUid, { storeId: "s1" });
      for (const storeId of ["s1", "s10"]) {
        const key = toStoreKey({ ownerUid, storeId });
        account.set("stores", storeId, { name: storeId });
        account.set("sales", `${storeId}-sale`, { storeId });
        root.set("public_catalogs", `${ownerUid}-${storeId}`, { ownerUid, storeId });
        // Neither says whose it is but by its key.
        draft.set("guide-requests", `${key}/order`, { state: "created" });
        draft.set("catalog-analytics", `${key}/2026-01-05`, { totals: {} });
        const files = [`inventoryMedia/${storeId}/${ownerUid}.png`, `catalog-snapshots/${ownerUid}-${storeId}/a.json`];
        for (const name of files) draft.set(`files/${BUCKET}`, name, { ownerUid, timeCreated: earlier });
      }
    }
    const account = openAccount(draft, eva);
    for (let id = 0; id < SALE_COUNT; id++) account.set("sales", `v${id}`, { storeId: "s1" });
    const cover = "premiumStores/s1/brand/cover/shown.webp";
    for (const name of ["inventoryMedia/s1/shown.png", cover]) {
      draft.set(`files/${BUCKET}`, name, { ownerUid: eva, timeCreated: earlier });
    }
    const image = "https://x/o/inventoryMedia%2Fs1%2Fshown.png?alt=media";
    account.set("inventory", "soap", { storeId: "s10", image, note: "inventoryMedia/100%" });
    account.set("stores", "s10", { name: "s10", design: `https://x/o/${encodeURIComponent(cover)}?alt=media` });
  });
});

/** What there is but the clock, and what a deletion notes. */
const listRows = () => listTables(/^(?!clock|.*deletedStores$|account-trash)/);

const listTables = (names: RegExp) =>
  [...database.tableNames()]
    .filter((table) => names.test(table))
    .flatMap((table) => [...database.rows(table)].map(([key]) => `${table.replace(names, "")} ${key}`))
    .sort();

/** Breaks off again and again, each time a little later. */
async function finishWithInterruptions(): Promise<number> {
  for (let attempt = 1; ; attempt++) {
    let left = attempt * 9;
    const breakOff: RunChange = (decide) => (left-- > 0 ? change(decide) : Promise.reject(new Error("power cut")));
    const failure = await finishDeletions(breakOff, eva, BUCKET).catch((error: Error) => error.message);
    if (!failure) return attempt;
    expect(failure).toBe("power cut");
  }
}

test("a large store goes whole, with what older versions kept for it, however often its deletion is interrupted", async () => {
  const before = listRows();
  await change((draft) => beginStoreDeletion(draft, corner));
  expect(await finishWithInterruptions()).toBeGreaterThan(3);
  expect(listRows()).toEqual(before.filter((row) => !row.includes(eva) || /s10|users|soap/.test(row)));
});

test("an account goes into its backup, and what its owner begins meanwhile stays", async () => {
  const before = listRows();
  await change((draft) => beginAccountDeletion(draft, eva));
  await change((draft) => {
    openAccount(draft, eva).set("stores", "new", { name: "De nuevo" });
    openAccount(draft, eva).set("sales", "new", { storeId: "new" });
  });
  await resumeDeletions(database, BUCKET, new AbortController().signal);
  const ofOthers = before.filter((row) => row.includes("leo"));
  const begun = ["sales", "stores"].map((name) => `documents/${accountDataPath(eva)}${name} new`);
  expect(listRows()).toEqual([...ofOthers, ...begun].sort());
  const kept = before.filter((row) => !ofOthers.includes(row) && !/^(guide-requests|catalog-analytics)/.test(row));
  expect(listTables(/^account-trash\/[^/]+\//)).toEqual(kept);
});
