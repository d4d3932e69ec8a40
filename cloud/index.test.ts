import { expect, test } from "vitest";

process.env.GCLOUD_PROJECT = "shop";
process.env.FIREBASE_CONFIG = JSON.stringify({ projectId: "shop", storageBucket: "shop.firebasestorage.app" });
const { api, site, background } = await import("./index");

test("buyers and devices may call what answers them, also where a project lets nobody in by itself", () => {
  for (const { __endpoint: deployed } of [api, site])
    expect(deployed.httpsTrigger).toMatchObject({ invoker: ["public"] });
});

test("a new project takes each function: its name is short enough, its instances are within the first quota, and none is too small for them all", () => {
  const functions = Object.entries({ api, site, ...background });
  expect(functions.length).toBeGreaterThan(10);
  for (const [name, { __endpoint: deployed }] of functions) {
    expect(`background-${name}`.length, name).toBeLessThan(50);
    expect(deployed.maxInstances, name).toBeLessThanOrEqual(10);
    expect(deployed.availableMemoryMb, name).toBeGreaterThanOrEqual(512);
  }
});
