import { expect, test } from "vitest";

process.env.GCLOUD_PROJECT = "shop";
process.env.FIREBASE_CONFIG = JSON.stringify({ projectId: "shop", storageBucket: "shop.firebasestorage.app" });
const { api, site, background } = await import("./index");

test("a new project takes each function: its name is short enough, and its instances are within the first quota", () => {
  const functions = Object.entries({ api, site, ...background });
  expect(functions.length).toBeGreaterThan(10);
  for (const [name, { __endpoint: deployed }] of functions) {
    expect(`background-${name}`.length, name).toBeLessThan(50);
    expect(deployed.maxInstances, name).toBeLessThanOrEqual(10);
  }
});
