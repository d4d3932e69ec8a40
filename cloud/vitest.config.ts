import { join } from "node:path";
import { defineConfig } from "vitest/config";
import { browserFiles, shared } from "../vitest.config.ts";

/** The functions' own tests, as they are, and what is tried only here. */
export default defineConfig({
  root: join(import.meta.dirname, ".."),
  resolve: { alias: browserFiles, mainFields: ["module", "main"] },
  test: {
    ...shared,
    include: [
      "cloud/**/*.test.ts",
      "backend/{deletion,functions,restaurant}/**/*.test.ts",
      "backend/rules/deployedRules.test.ts",
    ],
    environment: "./tests/surroundings/device.ts",
    setupFiles: "cloud/testing/decideInFirestore.ts",
    env: {
      // Changes run as often as Firestore wants it.
      QUORVI_CHECK_FUNCTIONS: "",
      // Google's libraries would ask the machine whether it is one of Google's.
      METADATA_SERVER_DETECTION: "none",
    },
    // Each change goes to the emulator and back, several times: it has the other processors.
    maxWorkers: "60%",
    testTimeout: 400_000,
  },
});
