import { initializeApp } from "firebase-admin/app";
import { getFirestore, type WriteBatch } from "firebase-admin/firestore";
import { afterEach, expect, test, vi } from "vitest";
import { beginReturn } from "../backend/deletion/accountReturns";
import { TRASH_TABLE } from "../backend/deletion/accountTrash";
import { beginAccountDeletion } from "../backend/deletion/deletions";
import type { RunChange } from "../backend/draft";
import { accountDataPath } from "../backend/plainDocuments";
import { schedules } from "../backend/schedules";
import { CloudDatabase } from "./database/cloudDatabase";

const firestore = getFirestore(initializeApp({ projectId: `deletions-${process.pid}` }, "deletions"));
const noFiles = {
  has: (table: string) => table.startsWith("files/"),
  get: async () => undefined,
  findPage: async () => [],
  keep: async () => {},
};
let reads = 0;
const note = (cost: { reads: number }) => {
  reads += cost.reads;
};
const database = new CloudDatabase(firestore, { files: noFiles, note });
const change: RunChange = (decide) => database.change(decide);
const runSchedules = async () => {
  for (const { run } of schedules) await run(change, { bucket: "photos", signal: new AbortController().signal });
};

const data = accountDataPath("eva");
const SALE_COUNT = 450;
const listSales = async () => (await firestore.collection(`${data}sales`).get()).docs;

async function write(fill: (batch: WriteBatch) => void): Promise<void> {
  const batch = firestore.batch();
  fill(batch);
  await batch.commit();
}

afterEach(() => void vi.useRealTimers());

test("the schedules empty a deleted account, leave what was begun since, and bring the account back", async () => {
  await write((batch) => {
    batch.set(firestore.doc(`${data}users/eva`), { storeId: "s1" });
    batch.set(firestore.doc(`${data}stores/s1`), { name: "La Esquina" });
    for (let total = 0; total < SALE_COUNT; total++) {
      batch.set(firestore.doc(`${data}sales/v${total}`), { storeId: "s1", total, items: [{ price: 0.5 }] });
    }
  });
  // Firestore's clock says what existed before the deletion, whatever this machine's clock says.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() - 60_000 });
  await change((draft) => beginAccountDeletion(draft, "eva"));
  vi.useRealTimers();
  await write((batch) => batch.set(firestore.doc(`${data}sales/new`), { storeId: "s2" }));
  await runSchedules();
  expect((await listSales()).map(({ id }) => id)).toEqual(["new"]);

  await change((draft) => {
    for (const [trashId] of draft.find(TRASH_TABLE, { ownerUid: "eva" })) beginReturn(draft, trashId);
  });
  await runSchedules();
  const sales = await listSales();
  expect(sales).toHaveLength(SALE_COUNT + 1);
  const sold = { storeId: "s1", total: 7, items: [{ price: 0.5 }] };
  expect(sales.find(({ id }) => id === "v7")?.data()).toEqual(sold);

  reads = 0;
  await runSchedules();
  // The schedules run day and night in each project, so they may read only a few rows.
  expect(reads).toBeLessThan(5);
});
