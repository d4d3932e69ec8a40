import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { runOutboxSync } from "../../local-first/outboxRunner";
import { markRestored } from "../../local-first/recordStamps";
import { sendRestoredRecords } from "../../local-first/restoredRecords";
import { joinOutboxHandlers } from "../../local-first/sync/outboxHandlerTable";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
const { posOutboxHandlers } = await import("./posOutboxHandlers");

const sale = { storeId: "s1", total: 12_000, date: "2026-03-05T08:00:00.000Z" };
const deletion = { storeId: "s1", requestedAction: "delete", status: "approved" };

test("a sale that a backup brings back is sent as it was, unless it went with its year or its goods came back", async () => {
  await cloud((store) => {
    store.set("stores", "s1", { financesClosedAt: "2026-01-05T08:00:00.000Z" });
    store.set("sales", "known", { ...sale, total: 9_000 });
    // Earlier versions took it off the list then.
    store.set("authorization_logs", "yes", { ...deletion, saleId: "deleted" });
  });
  const sales = { lost: sale, known: sale, deleted: sale, closed: { ...sale, date: "2025-12-31T20:00:00.000Z" } };
  for (const [id, record] of Object.entries(sales)) {
    const restored = await putLocalDbRecord("sales", markRestored({ ...record, id }));
    await sendRestoredRecords([{ collection: "sales", record: restored }], "s1", {});
  }
  const handlers = joinOutboxHandlers([posOutboxHandlers], session);
  expect(await runOutboxSync({ storeId: "s1", handlers })).toMatchObject({ synced: 4 });

  expect(await cloud((store) => store.list("sales").map(([id, { total }]) => [id, total]))).toEqual([
    ["known", 9_000],
    ["lost", 12_000],
  ]);
  expect(await getLocalDbRecord("sales", "known")).toMatchObject({ total: 9_000, localFirst: { status: "synced" } });
  for (const id of ["deleted", "closed"]) expect(await getLocalDbRecord("sales", id)).toBeNull();
});
