/*
 * Checks how byte counts are worded, and what the storage check concludes from different browsers.
 * Each case puts its own object in the place of navigator.storage, from none at all to one whose
 * question is never answered.
 */
import { expect, test, vi } from "vitest";
import { checkStoragePersistence, formatStorageSize } from "./storagePersistence";

test.each([
  { bytes: -1, label: "0 MB" },
  { bytes: 5_242_880, label: "5.0 MB" },
  { bytes: 12.4 * 1_048_576, label: "12 MB" },
  { bytes: 3_221_225_472, label: "3.00 GB" },
  { bytes: 12 * 1_073_741_824, label: "12.0 GB" },
])("$bytes bytes read $label", ({ bytes, label }) => {
  expect(formatStorageSize(bytes)).toBe(label);
});

const answer = (isKept: boolean) => () => Promise.resolve(isKept);
/**
 * One unit used out of four gives the 25% that the cases expect.
 */
const room = { estimate: async () => ({ usage: 1, quota: 4 }) };

// The last case has no persist function, so the request yields null and the false from persisted()
// decides.
test.each([
  { storage: undefined, isKept: null, text: /^Este navegador no permite verificar/, percent: "No disponible" },
  {
    storage: { ...room, persisted: answer(false), persist: answer(true) },
    isKept: true,
    text: /^Este dispositivo acepto proteger/,
    percent: "25%",
  },
  {
    storage: { estimate: () => Promise.reject(new Error("refused")), persisted: answer(false) },
    isKept: false,
    text: /^El navegador no garantizo/,
    percent: "No disponible",
  },
])("whether the device keeps its data: $isKept", async ({ storage, isKept, text, percent }) => {
  Object.assign(navigator, { storage });
  const health = await checkStoragePersistence({ requestPersistence: true });
  expect(health).toMatchObject({ persisted: isKept, recommendation: expect.stringMatching(text) });
  expect(health.estimate.percentLabel).toBe(percent);
});

test("the check goes on when nobody answers the browser's question", async () => {
  vi.useFakeTimers();
  Object.assign(navigator, { storage: { ...room, persisted: answer(false), persist: () => new Promise(() => {}) } });
  const check = checkStoragePersistence({ requestPersistence: true });
  // The promise from persist never settles. Moving the fake clock by the whole limit is what lets
  // the check end, with the earlier false.
  await vi.advanceTimersByTimeAsync(5_000);
  expect(await check).toMatchObject({ persisted: false, estimate: { percentLabel: "25%" } });
  vi.useRealTimers();
});
