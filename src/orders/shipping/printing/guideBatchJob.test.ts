/*
 * Checks which batches come back from the device's storage, and in what shape. The table writes
 * raw JSON over a valid base record and loads it, so that each case shows one rule of the reading.
 * The last test takes a batch from its creation through its saved file to its removal. Both work
 * on the key of the store s1.
 */
import { expect, test } from "vitest";
import {
  createGuideBatchJob,
  getGuideBatchJobKey,
  loadGuideBatchJob,
  markGuideBatchJobFileSaved,
  removeGuideBatchJob,
  saveGuideBatchJob,
} from "./guideBatchJob";

const daysAgo = (days: number) => new Date(Date.now() - days * 24 * 3_600_000).toISOString();
/**
 * The ids need tidying: " a " is trimmed, the empty one drops out and the second "a" is a
 * duplicate, which leaves a and b. There is no updatedAt, so the age is counted from startedAt.
 */
const stored = { jobId: "j1", storeId: "s1", targetOrderIds: [" a ", "", "b", "a"], startedAt: daysAgo(1) };
const savedFile = { filename: "guias.pdf", uri: "content://1", sizeBytes: 3.7 };

test.each([
  { given: "as it was begun", fields: {}, reads: { stage: "preparing", targetOrderIds: ["a", "b"] } },
  {
    given: "with a file before it was saved",
    fields: { savedFile, includedOrderIds: ["a"] },
    reads: { includedOrderIds: [], savedFile: { filename: "", mimeType: "" } },
  },
  {
    given: "with its saved file",
    fields: { stage: "file_saved", savedFile, includedOrderIds: ["a"] },
    reads: {
      includedOrderIds: ["a"],
      savedFile: { ...savedFile, mimeType: "application/pdf", path: "", sizeBytes: 3 },
    },
  },
  {
    given: "for more orders than can be marked at once",
    fields: { targetOrderIds: Array.from({ length: 600 }, (_, index) => index) },
    reads: { targetOrderIds: Array.from({ length: 500 }, (_, index) => String(index)) },
  },
  { given: "without an order", fields: { targetOrderIds: [""] }, reads: null },
  { given: "without a beginning", fields: { startedAt: "" }, reads: null },
  { given: "from a time that can't be read", fields: { updatedAt: "ayer" }, reads: null },
  { given: "older than a month", fields: { updatedAt: daysAgo(31) }, reads: null },
])("a batch $given", ({ fields, reads }) => {
  const key = getGuideBatchJobKey("s1");
  localStorage.setItem(key, JSON.stringify({ ...stored, ...fields }));
  const job = loadGuideBatchJob("s1");
  // Arrays have to match in full length here, so 600 ids must be cut to exactly 500. A refused
  // batch must also be gone from storage, not just be read as null.
  if (reads) expect(job).toMatchObject(reads);
  else expect([job, localStorage.getItem(key)]).toEqual([null, null]);
});

test("a batch stays until it is removed itself, and not for another one", () => {
  const job = createGuideBatchJob("s1", ["a", "b"], true);
  if (!job) throw new Error("It has orders");
  expect(job).toMatchObject({ stage: "preparing", generateMissingGuides: true });
  const batch = { includedOrderIds: ["a"], batchId: "g1", printedAt: daysAgo(0), savedFile };
  const saved = markGuideBatchJobFileSaved(job, batch);
  if (saved) saveGuideBatchJob(saved);
  // Same store but another job id: the stored batch has to survive this call.
  removeGuideBatchJob({ storeId: "s1", jobId: "other" });
  expect(loadGuideBatchJob("s1")).toEqual(saved);
  removeGuideBatchJob(job);
  expect(loadGuideBatchJob("s1")).toBeNull();
});
