import { execFile } from "node:child_process";
import { promisify } from "node:util";
import { expect, test } from "vitest";

test("npm start can load the backend, which has no build and none of its settings", async () => {
  const load = [
    "--import",
    "tsx",
    "--eval",
    'import("./backend/sampleStore.ts").then(() => import("./backend/startBackend.ts"))',
  ];
  const { stderr } = await promisify(execFile)(process.execPath, load);
  expect(stderr).toBe("");
});
