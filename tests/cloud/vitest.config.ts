import { join } from "node:path";
import { defineConfig } from "vitest/config";

/** Browser tests on Google's emulators, in place of the local backend. `npm run test:cloud` names those that belong there. */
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
