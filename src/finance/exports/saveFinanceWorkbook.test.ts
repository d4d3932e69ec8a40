/*
 * Checks the name a workbook is saved under, and that a file the device didn't save makes the call
 * reject, with the native download replaced by a mock.
 */
import { expect, test, vi } from "vitest";
import { saveFinanceWorkbook } from "./saveFinanceWorkbook";

/**
 * Vitest moves vi.mock above the imports, so the function it hands out has to be hoisted too.
 */
const saveFile = vi.hoisted(() => vi.fn(async (_file: { filename: string }) => ({ saved: true })));
vi.mock("../../core/native/nativeFileDownloads", () => ({ saveBlobFileToDownloads: saveFile }));

const sheets = [{ name: "Ventas", rows: [] }];

test.each([
  ["cierre.XLS", "cierre.xlsx"],
  ["cierre.xlsx", "cierre.xlsx"],
  [undefined, "Quorvi_Finanzas.xlsx"],
])("%s is saved as %s", async (given, filename) => {
  await saveFinanceWorkbook(sheets, given);
  expect(saveFile.mock.lastCall?.[0].filename).toBe(filename);
});

test("a file that isn't on the device counts as none", async () => {
  saveFile.mockResolvedValueOnce({ saved: false });
  await expect(saveFinanceWorkbook(sheets)).rejects.toThrow("finance-workbook-not-saved");
});
