import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";

vi.mock("../recordCache", () => ({
  listCachedRecordsInTurns: () => Promise.reject(new Error("The device's storage doesn't answer.")),
}));

const { readBackupStoreRecords } = await import("./backupSources");

test("a copy fails without the sales that wait here, and goes without what the device makes anew", async () => {
  await expect(readBackupStoreRecords("salesPending", "s1")).rejects.toThrow("backup-source-unreadable");
  expect(await readBackupStoreRecords("syncLogs", "s1")).toEqual([]);
});
