import { join } from "node:path";
import { defineConfig } from "vitest/config";

/**
 * Runs browser tests on Google's emulators instead of the local backend. `npm run test:cloud` lists the tests that are
 * meant for this.
 */
export default defineConfig({
  root: join(import.meta.dirname, "../.."),
  test: {
    include: ["tests/**/*.test.ts"],
    environment: "node",
    globalSetup: "tests/cloud/globalSetup.ts",
    isolate: false,
    maxWorkers: 2,
    testTimeout: 240_000,
    hookTimeout: 240_000,
    expect: { poll: { timeout: 10_000 } },
  },
});
