import { join } from "node:path";
import { defineConfig } from "vitest/config";
import { browserFiles, shared } from "../vitest.config.ts";

/** Runs the functions' own tests as they are, and those that work only here. */
export default defineConfig({
  root: join(import.meta.dirname, ".."),
  resolve: { alias: browserFiles, mainFields: ["module", "main"] },
  test: {
    ...shared,
    include: [
      "cloud/**/*.test.ts",
      "backend/{deletion,functions,restaurant}/**/*.test.ts",
      "backend/rights/testing/deployedRules.test.ts",
    ],
    environment: "./tests/surroundings/device.ts",
    setupFiles: [...shared.setupFiles, "cloud/testing/decideInFirestore.ts"],
    env: {
      // Turns off the checks that stand in for Firestore, since Firestore itself is used here. Changes run as often as
      // it needs.
      QUORVI_CHECK_FUNCTIONS: "",
      // Keeps Google's libraries from asking whether this machine is one of Google's.
      METADATA_SERVER_DETECTION: "none",
    },
    // Each change goes to the emulator and back several times, and the emulator needs the other processors.
    maxWorkers: "60%",
    testTimeout: 400_000,
  },
});
