/*
 * Deletes and restores stores and accounts in a newly opened database and compares the rows that
 * remain with those from before. A typical test takes a listing, begins the work in one change,
 * lets it finish in pieces, and filters the listing down to what should be left. Trouble comes in
 * through the `RunChange` that the work receives: a wrapper around `change` runs out, refuses
 * large changes, moves the clock or lets another run get ahead. Ids and folders in the setup
 * overlap, so a search that reaches too far shows up.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { changeAsInCloud } from "../asInCloud";
import { Database } from "../database";
import type { Draft, RunChange } from "../draft";
import type { FunctionCall, RunStep } from "../functionCall";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { toStoreKey } from "../storePlace";
import { beginReturn, finishReturns, tendTrash } from "./accountReturns";
import { KEPT_MS, TRASH_TABLE } from "./accountTrash";
import { isStoreDeleted } from "./deletedStores";
import { beginAccountDeletion, beginStoreDeletion, finishDeletions, resumeDeletions } from "./deletions";
import { changeWhileAwaited } from "./rowsInPieces";

const BUCKET = "photos";
const eva = "eva";
const corner = { ownerUid: eva, storeId: "s1" };
/**
 * More than the 400 rows that `goThroughRows` takes in one change, so these sales can't go in a
 * single piece.
 */
const SALE_COUNT = 1_000;
const surroundings = { bucket: BUCKET, signal: new AbortController().signal };

let database: Database;
afterEach(() => void vi.useRealTimers());
const change: RunChange = (decide) => changeAsInCloud(database)(decide);
const openAccount = (draft: Draft, ownerUid: string) => new PlainDocuments(draft, accountDataPath(ownerUid));

/** Sets up two accounts whose stores have the same ids. */
beforeEach(async () => {
  database = await Database.open();
  await database.change((draft) => {
    const root = new PlainDocuments(draft, "");
    // A minute back, because `deleteFiles` spares a file that was created after its deletion
    // began.
    const earlier = new Date(Date.now() - 60_000).toISOString();
    for (const ownerUid of [eva, "leo"]) {
      const account = openAccount(draft, ownerUid);
      account.set("users", ownerUid, { storeId: "s1" });
      // One id begins with the other: a search for keys beginning with `s1`, without a closing
      // slash, would take the rows of `s10` too.
      for (const storeId of ["s1", "s10"]) {
        const key = toStoreKey({ ownerUid, storeId });
        account.set("stores", storeId, { name: storeId });
        account.set("sales", `${storeId}-sale`, { storeId });
        root.set("public_catalogs", `${ownerUid}-${storeId}`, { ownerUid, storeId });
        // Only the keys of these two rows say whose they are.
        draft.set("guide-requests", `${key}/order`, { state: "created" });
        draft.set("catalog-analytics", `${key}/2026-01-05`, { totals: {} });
        const files = [`inventoryMedia/${storeId}/${ownerUid}.png`, `catalog-snapshots/${ownerUid}-${storeId}/a.json`];
        for (const name of files) {
          draft.set(`files/${BUCKET}`, name, { ownerUid, timeCreated: earlier });
          draft.setBytes(`files/${BUCKET}/${name}`, Buffer.from(name));
        }
      }
    }
    const account = openAccount(draft, eva);
    for (let id = 0; id < SALE_COUNT; id++) account.set("sales", `v${id}`, { storeId: "s1" });
    // Both files lie in folders of `s1` but are shown by records of `s10`, the photo by `soap` and
    // the cover by the store's design. Deleting `s1` alone must leave them.
    const cover = "premiumStores/s1/brand/cover/shown.webp";
    for (const name of ["inventoryMedia/s1/shown.png", cover]) {
      draft.set(`files/${BUCKET}`, name, { ownerUid: eva, timeCreated: earlier });
    }
    const image = "https://x/o/inventoryMedia%2Fs1%2Fshown.png?alt=media";
    // The lone percent sign in the note is no valid escape, and `decodeURIComponent` throws on
    // such text. A note like this must not stop a deletion.
    account.set("inventory", "soap", { storeId: "s10", image, note: "inventoryMedia/100%" });
    account.set("stores", "s10", { name: "s10", design: `https://x/o/${encodeURIComponent(cover)}?alt=media` });
  });
});

/** All tables except the clock and those in which a deletion keeps notes. */
const OTHER_TABLES = /^(?!clock|.*deletedStores$|account-trash)/;
const listRows = () => listTables(OTHER_TABLES);

/**
 * Cuts the matched part off each table's name. `OTHER_TABLES` only looks ahead and matches no
 * characters, so names stay whole. A pattern for a backup's tables removes the backup's id, so
 * that its rows read like the original ones.
 */
const listTables = (names: RegExp) =>
  [...database.tableNames()]
    .filter((table) => names.test(table))
    .flatMap((table) => [...database.rows(table)].map(([key]) => `${table.replace(names, "")} ${key}`))
    .sort();

/**
 * Interrupts the work again and again, each time a little later, until it is finished. Returns the number of attempts.
 */
async function finishWithInterruptions(finish: typeof finishDeletions = finishDeletions): Promise<number> {
  // Attempt 1 may make 3 changes, attempt 2 may make 6, and so on. Each attempt first looks up
  // again what is left to do, so a small fixed number could be used up before any progress.
  for (let attempt = 1; ; attempt++) {
    let left = attempt * 3;
    const breakOff: RunChange = (decide) => (left-- > 0 ? change(decide) : Promise.reject(new Error("power cut")));
    const failure = await finish(breakOff, eva, BUCKET).catch((error: Error) => error.message);
    if (!failure) return attempt;
    expect(failure).toBe("power cut");
  }
}

test("a large store goes whole, with what older versions kept for it, however often its deletion is interrupted", async () => {
  const before = listRows();
  await change((draft) => beginStoreDeletion(draft, corner));
  // More than 3 attempts means that the work broke off after 3, 6 and 9 changes before it got
  // through.
  expect(await finishWithInterruptions()).toBeGreaterThan(3);
  // The two shown files stay as well, since their names don't contain `eva`. `soap` is listed
  // because its key doesn't say that it belongs to `s10`.
  expect(listRows()).toEqual(before.filter((row) => !row.includes(eva) || /s10|users|soap/.test(row)));
});

test("an account goes into its backup, and what its owner begins meanwhile stays", async () => {
  const before = listRows();
  await change((draft) => beginAccountDeletion(draft, eva));
  // These records get a later `updateTime` than the deletion's start, so `emptyAccount` passes
  // over them.
  await change((draft) => {
    openAccount(draft, eva).set("stores", "new", { name: "De nuevo" });
    openAccount(draft, eva).set("sales", "new", { storeId: "new" });
  });
  await resumeDeletions(change, surroundings);
  const ofOthers = before.filter((row) => row.includes("leo"));
  const begun = ["sales", "stores"].map((name) => `documents/${accountDataPath(eva)}${name} new`);
  expect(listRows()).toEqual([...ofOthers, ...begun].sort());
  const marks = ["deleted-stores s1", "deleted-stores s10"];
  // The backup also holds the two shown files: the account's records go before its stores are
  // emptied, so by then nothing shows the files any more.
  const kept = before.filter((row) => !ofOthers.includes(row));
  expect(listTables(/^account-trash\/[^/]+\//)).toEqual([...marks, ...kept].sort());
});

const findTrashId = () => [...database.rows(TRASH_TABLE)][0]?.[0] ?? "";

/** Returns all rows with their contents, and the bytes of all files. */
async function describeEverything() {
  const rows = [...database.tableNames()]
    .filter((table) => OTHER_TABLES.test(table))
    .flatMap((table) => [...database.rows(table)].map(([key, row]) => [`${table} ${key}`, row] as const));
  const files = [...database.rows(`files/${BUCKET}`)].map(async ([name]) => {
    return [name, String(await database.readBytes(`files/${BUCKET}/${name}`))] as const;
  });
  // Restored rows are written again, so their `updateTime` may differ. `toEqual` ignores a
  // property that is undefined, while the other contents must still agree.
  const contents = rows.map(([place, row]) => [place, { ...row, updateTime: undefined }] as const);
  return { rows: new Map(contents), files: new Map(await Promise.all(files)) };
}

test("an account comes back as it was, and its stores are open again, however often either way is interrupted", async () => {
  const before = await describeEverything();
  await change((draft) => beginAccountDeletion(draft, eva));
  expect(await finishWithInterruptions()).toBeGreaterThan(3);
  await change((draft) => beginReturn(draft, findTrashId()));
  expect(await finishWithInterruptions(finishReturns)).toBeGreaterThan(3);
  expect(await describeEverything()).toEqual(before);
  expect(isStoreDeleted(database, corner)).toBe(false);
  expect(listTables(/^account-trash/)).toEqual([]);
});

test("a store goes though the sales of the next one take longer to read for its photos than one answer may", async () => {
  await change((draft) => beginStoreDeletion(draft, corner));
  await database.change((draft) => {
    for (let id = 0; id < 10_000; id++) openAccount(draft, eva).set("sales", `other${id}`, { storeId: "s10" });
  });
  // Each answer has 20 changes of its own. Finishing at the third shows that progress is kept in
  // between; a search for shown photos that started anew each time could break off at the same
  // point again and again.
  const answer = async () => {
    let left = 20;
    const changeInTime: RunChange = (decide) => (left-- > 0 ? change(decide) : Promise.reject(new Error("too long")));
    return finishDeletions(changeInTime, eva, BUCKET).then(
      () => true,
      () => false,
    );
  };
  const answers: boolean[] = [];
  while (!answers.at(-1) && answers.length < 5) answers.push(await answer());
  expect(answers).toEqual([false, false, true]);
  const photos = [...database.rows(`files/${BUCKET}`)].map(([name]) => name);
  expect(photos.filter((name) => name.includes("Media/s1/"))).toEqual([
    "inventoryMedia/s1/leo.png",
    "inventoryMedia/s1/shown.png",
  ]);
});

test("who would wait too long is told so, and it goes on without them", async () => {
  const before = listRows();
  await change((draft) => beginStoreDeletion(draft, corner));
  // Only `Date` is faked, so promises and real timers go on. At 20 seconds a step, changes begin
  // at 0, 20 and 40 seconds; the next, at 60, is past the limit of 45 and refused.
  vi.useFakeTimers({ toFake: ["Date"] });
  const slowly: RunStep = (decide) => {
    vi.setSystemTime(Date.now() + 20_000);
    return change((draft) => decide({ draft } as FunctionCall));
  };
  const reason = "store_deletion_in_progress";
  const awaited = finishDeletions(changeWhileAwaited(slowly, reason), eva, BUCKET);
  await expect(awaited).rejects.toMatchObject({ status: "ABORTED", details: { reason, goesOn: true } });
  await resumeDeletions(change, surroundings);
  expect(listRows()).toEqual(before.filter((row) => !row.includes(eva) || /s10|users|soap/.test(row)));
});

test("what Firestore can't take at once goes in smaller pieces, and one account that fails keeps no other waiting", async () => {
  const before = listRows();
  for (const ownerUid of ["leo", eva]) await change((draft) => beginStoreDeletion(draft, { ownerUid, storeId: "s1" }));
  const report = vi.spyOn(console, "error").mockReturnValue();
  const refuse: RunChange = (decide) =>
    change((draft) => {
      const result = decide(draft);
      // At one changed row each, pieces of 400, 200 and 100 rows are refused, and 50 fit. Changes
      // to Leo's tables are refused at any size, so there the limit falls to 1 and the error
      // reaches `workOnEach`, which reports it once.
      const count = [...draft.changed.values()].reduce((total, rows) => total + rows.size, 0);
      const isOfLeo = [...draft.changed.keys()].some((table) => table.includes("/leo/"));
      if (count > 60 || isOfLeo) throw Object.assign(new Error("Transaction too big."), { code: 3 });
      return result;
    });
  await resumeDeletions(refuse, surroundings);
  expect(report).toHaveBeenCalledOnce();
  report.mockRestore();
  const isGone = (row: string) => row.includes(eva) && !/s10|users|soap/.test(row);
  expect(listRows().filter((row) => row.includes(eva))).toEqual(
    before.filter((row) => row.includes(eva) && !isGone(row)),
  );
});

test("a slow request that still deletes touches nothing of an account that has come back meanwhile", async () => {
  const before = await describeEverything();
  await change((draft) => beginAccountDeletion(draft, eva));
  let isBack = false;
  const changeSlowly: RunChange = async (decide) => {
    const result = await change(decide);
    // A result can be undefined, a list or a deletion. The default covers those without a
    // `storeId`, and the account's own deletion, which comes first, has an empty one, so only a
    // store's deletion passes the condition below.
    const { storeId } = { storeId: "", ...result };
    // The first run has just found a store to empty. Meanwhile, another one finishes the deletion and restores the
    // account.
    if (!isBack && storeId) {
      isBack = true;
      await finishDeletions(change, eva, BUCKET);
      await change((draft) => beginReturn(draft, findTrashId()));
      await finishReturns(change, eva, BUCKET);
    }
    return result;
  };
  // After the restoration, the next change of this run finds the deletion's row gone. `workWhile`
  // then stops quietly, and the following lookup finds nothing to do.
  await finishDeletions(changeSlowly, eva, BUCKET);
  expect(isBack).toBe(true);
  expect(await describeEverything()).toEqual(before);
});

test("what somebody else has put in its place meanwhile stays theirs", async () => {
  await change((draft) => beginAccountDeletion(draft, eva));
  await finishDeletions(change, eva, BUCKET);
  const photo = `inventoryMedia/s1/${eva}.png`;
  await change((draft) => {
    new PlainDocuments(draft, "").set("public_catalogs", "eva-s1", { ownerUid: "leo", storeId: "s1" });
    draft.set(`files/${BUCKET}`, photo, { ownerUid: "leo", timeCreated: draft.now });
    draft.setBytes(`files/${BUCKET}/${photo}`, Buffer.from("Leo's"));
  });
  const ofLeo = await describeEverything();
  await change((draft) => beginReturn(draft, findTrashId()));
  // No call waits for the restoration any more, so the backend's own schedule finishes it.
  await tendTrash(change, surroundings);
  const { rows, files } = await describeEverything();
  for (const [place, row] of ofLeo.rows) expect(rows.get(place)).toEqual(row);
  expect(files.get(photo)).toBe("Leo's");
  // Leo holds the name `eva-s1` now, so the snapshot under it doesn't come back, while that of
  // `s10` does.
  expect([...files.keys()].filter((name) => name.includes("eva-s"))).toEqual(["catalog-snapshots/eva-s10/a.json"]);
});

test("after 45 days nothing is left of it, though nobody asks", async () => {
  const before = listRows();
  await change((draft) => beginAccountDeletion(draft, eva));
  await finishDeletions(change, eva, BUCKET);
  const photo = `${TRASH_TABLE}/${findTrashId()}/files/${BUCKET}/inventoryMedia/s1/${eva}.png`;
  const tend = (days: number) => {
    vi.setSystemTime(Date.now() + days * 24 * 60 * 60_000);
    return tendTrash(change, surroundings);
  };
  vi.useFakeTimers({ toFake: ["Date"] });
  // `tend` adds to the time already reached: 44 days leave the backup in place, and one more makes
  // 45.
  await tend(KEPT_MS / 24 / 60 / 60_000 - 1);
  expect(String(await database.readBytes(photo))).toBe(`inventoryMedia/s1/${eva}.png`);
  await tend(1);
  expect(listTables(/^account-trash/)).toEqual([]);
  expect(await database.readBytes(photo)).toBeUndefined();
  expect(listRows()).toEqual(before.filter((row) => row.includes("leo")));
});
