import { expect, test } from "vitest";
import { workAtOnce } from "./slices";
import { buildStoredZip, computeCrc32 } from "./storedZip";
import { readStoredZip } from "./testing/readStoredZip";

test("an archive gives its files back as they were, in their order", async () => {
  const files = [
    { name: "año/café.txt", data: ["Señal ", "✓"] },
    { name: "vacío", data: new Uint8Array() },
    { name: "bytes", data: Uint8Array.of(81, 118) },
  ];
  expect(await readStoredZip(workAtOnce(buildStoredZip(files)))).toEqual([
    { name: "año/café.txt", text: "Señal ✓", isIntact: true },
    { name: "vacío", text: "", isIntact: true },
    { name: "bytes", text: "Qv", isIntact: true },
  ]);
});

test("the sum of a known text is the one that every program knows", () => {
  expect(computeCrc32(new TextEncoder().encode("123456789"))).toBe(0xcbf43926);
});

test("more files than the format can count are refused", () => {
  const files = Array.from({ length: 65_535 }, (_, index) => ({ name: String(index), data: "" }));
  expect(() => workAtOnce(buildStoredZip(files))).toThrow("stored-zip-too-large");
});
