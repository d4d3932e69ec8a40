/*
 * Checks the recovery texts with partial objects that are cast to the full types, so each case
 * carries only the fields it is about.
 */
import { expect, test } from "vitest";
import type { BackupStatus } from "../../local-first/backup/backupFile";
import type { LocalRecoveryEntry } from "../../local-first/recoveryHistory";
import { describeBackupCounts, describeLastBackup, formatBackupSize, getRecoveryTitle } from "./recoveryTexts";

// 500 bytes would round to 0 KB, so the minimum of 1 applies. 1,048,575 is one byte short of the
// MB limit and still reads as KB.
test.each([
  { bytes: 0, size: "0 KB" },
  { bytes: 500, size: "1 KB" },
  { bytes: 1_048_575, size: "1024 KB" },
  { bytes: 1_572_864, size: "1.5 MB" },
])("$bytes bytes are $size", ({ bytes, size }) => {
  expect(formatBackupSize(bytes)).toBe(size);
});

test("the last backup is the one that a person made, if there is one", () => {
  // 15:00 UTC on the first day falls in the same month in every time zone, so the checks look only
  // at month and year.
  const status = { lastManualBackupAt: "2026-03-01T15:00:00Z", lastAutoBackupAt: "2026-04-01T15:00:00Z" };
  expect(describeLastBackup(status as BackupStatus)).toContain("/03/2026");
  expect(describeLastBackup({ ...status, lastManualBackupAt: "" } as BackupStatus)).toContain("/04/2026");
  expect(describeLastBackup(null)).toBe("Ultimo backup: Sin backup - 0 KB");
});

test("a record is known by its name, else by its number; a restaurant counts guests", () => {
  // A blank name has to be skipped like a missing one, and an empty recordId leads to the fixed
  // word.
  const title = (record: object, recordId = "") => getRecoveryTitle({ record, recordId } as LocalRecoveryEntry);
  expect([title({ name: " ", orderNumber: "QV-1" }), title({}, "r1"), title({})]).toEqual(["QV-1", "r1", "Registro"]);
  expect(describeBackupCounts({ customers: 2 }, true)).toBe("Menú e insumos 0 - Comensales 2 - Pedidos 0 - Cobros 0");
});
