/*
 * Checks how internal codes are built, kept apart from codes already in use, switched on and off,
 * and completed on saving. Clock and random numbers are replaced where an exact code is expected,
 * and elsewhere a pattern is enough.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { completeInternalQrCodes, generateInternalQrCode, switchInternalQr } from "./internalQrCodes";

// Gives Date.now and Math.random back, so that fixed values don't reach the next test.
afterEach(() => vi.restoreAllMocks());

const store = { storeId: "ana_la-esquina-07", inventory: [] as InventoryProduct[], productId: undefined, typed: [] };

// The tag is the last four letters or digits of the store id: "ana_la-esquina-07" ends in "na07",
// and "-7-" leaves just "7". The ten characters at the end are five of the time and five random
// ones.
test.each([
  { storeId: "ana_la-esquina-07", code: /^QVQR-NA07-P-[0-9A-Z]{10}$/ },
  { storeId: "-7-", code: /^QVQR-7-P-[0-9A-Z]{10}$/ },
  { storeId: "", code: /^QVQR-QUOR-P-[0-9A-Z]{10}$/ },
])("a code of the store '$storeId' names it", ({ storeId, code }) => {
  expect(generateInternalQrCode("P", { ...store, storeId })).toMatch(code);
});

test("a code that something has already is never given, neither typed nor stored", () => {
  vi.spyOn(Date, "now").mockReturnValue(0);
  // Twenty draws make four codes of five characters. With the time at 0, they end in 000000,
  // 011111, 022222 and 033333. The first three are taken by the form, a barcode and a variant, so
  // the fourth is returned.
  const draws = [..."00000", ..."11111", ..."22222", ..."33333"].map((digit) => Number(digit) / 36);
  vi.spyOn(Math, "random").mockImplementation(() => (draws.shift() ?? 0) + 0.001);
  const inventory = [
    { id: "tea", name: "Té", barcode: "QVQR-NA07-P-011111" },
    { id: "bread", name: "Pan", variants: [{ name: "S", internalQrCode: "QVQR-NA07-P-022222" }] },
  ];
  const typed = [{ barcodes: [{ code: "qvqr-na07-p-000000" }] }];
  expect(generateInternalQrCode("P", { ...store, inventory, typed })).toBe("QVQR-NA07-P-033333");
});

test("switched off, a code is gone, and another one comes with the switch", () => {
  const generate = () => "NEW";
  expect(switchInternalQr(true, " old-1 ", generate)).toEqual({ internalQrEnabled: true, internalQrCode: "OLD-1" });
  const off = switchInternalQr(false, "OLD-1", generate);
  expect(off).toEqual({ internalQrEnabled: false, internalQrCode: "" });
  expect(switchInternalQr(true, off.internalQrCode, generate).internalQrCode).toBe("NEW");
});

test("a save gives codes to what should have one", () => {
  const form = {
    internalQrEnabled: false,
    internalQrCode: "",
    variants: [
      { name: "S", internalQrEnabled: true },
      { name: "M", internalQrEnabled: true, internalQrCode: "M-1" },
    ],
  };
  // The product's own switch is off, so it stays without a code. S gets a new one, and M keeps
  // "M-1".
  expect(completeInternalQrCodes(form, store)).toMatchObject({
    internalQrCode: "",
    variants: [{ internalQrCode: expect.stringMatching(/^QVQR-NA07-V-/) }, { internalQrCode: "M-1" }],
  });
});
