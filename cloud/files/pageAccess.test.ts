import type { Bucket } from "@google-cloud/storage";
import { expect, test, vi } from "vitest";
import { letPagesRead } from "./pageAccess";

const own = [{ origin: ["https://faro.example"], method: ["GET"] }];

test.each([
  { what: "new", said: {}, told: [[{ origin: ["*"], method: ["GET"] }]] },
  { what: "set by its owner", said: { cors: own }, told: [] },
])("a bucket that is $what is told $told.length times whose pages may read", async ({ said, told }) => {
  const setCorsConfiguration = vi.fn(async () => {});
  await letPagesRead({ getMetadata: async () => [said], setCorsConfiguration } as unknown as Bucket);
  expect(setCorsConfiguration.mock.calls).toMatchObject(told.map((rules) => [rules]));
});

test("where functions may not tell it, the project's owner reads what to do", async () => {
  const log = vi.spyOn(console, "error").mockReturnValue();
  const getMetadata = () => Promise.reject(new Error("forbidden"));
  await letPagesRead({ name: "photos", getMetadata } as unknown as Bucket);
  expect(log.mock.calls[0]?.[0]).toContain("gcloud storage buckets update gs://photos --cors-file=cors.json");
});
