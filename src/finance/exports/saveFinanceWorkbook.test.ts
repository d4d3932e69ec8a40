import { beforeEach, expect, test, vi } from "vitest";
import { saveFinanceWorkbook } from "./saveFinanceWorkbook";

const device = vi.hoisted(() => ({ isAndroid: false, answer: { saved: true, native: false }, filename: "" }));
vi.mock("../../core/native/nativeBridge", () => ({ isQuorviNativeAndroid: () => device.isAndroid }));
vi.mock("../../core/native/nativeFileDownloads", async (importOriginal) => ({
  ...(await importOriginal<object>()),
  saveBlobFileToDownloads: async ({ filename }: { filename: string }) => {
    device.filename = filename;
    return device.answer;
  },
}));

beforeEach(() => Object.assign(device, { isAndroid: false, answer: { saved: true, native: false } }));

const sheets = [{ name: "Ventas", rows: [] }];

test.each([
  ["cierre.XLS", "cierre.xlsx"],
  ["cierre.xlsx", "cierre.xlsx"],
  [undefined, "Quorvi_Finanzas.xlsx"],
])("%s is saved as %s", async (given, filename) => {
  await saveFinanceWorkbook(sheets, given);
  expect(device.filename).toBe(filename);
});

test.each([
  { isAndroid: false, answer: { saved: false, native: false } },
  { isAndroid: true, answer: { saved: true, native: false } },
])("a file that isn't on the device counts as none: %o", async (state) => {
  Object.assign(device, state);
  await expect(saveFinanceWorkbook(sheets)).rejects.toThrow("finance-workbook-not-saved");
});
