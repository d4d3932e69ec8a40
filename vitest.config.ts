import { readdirSync, readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import { defineConfig } from "vitest/config";
import { findPlainRules } from "./tests/surroundings/plainRules.ts";

const require = createRequire(import.meta.url);

// Each backend that a test starts, in whatever process, holds its functions to the rules of Firestore.
process.env.QUORVI_CHECK_FUNCTIONS = "1";

/**
 * Under Node the SDK would take files of its own: Firestore then speaks gRPC, which the local backend doesn't, and
 * Storage sends blobs that Node can't read from jsdom. The browser's files speak what is spoken in production.
 */
export const browserFiles = ["firestore", "storage"].map((service) => ({
  find: new RegExp(`^@?firebase/${service}$`),
  replacement: join(dirname(require.resolve(`@firebase/${service}/package.json`)), "dist/index.esm.js"),
}));

/** Bundled once, and kept in node_modules/.vite: they are many files, which each test file would load anew. */
const bundledPackages = {
  enabled: true,
  include: [
    "lucide-react",
    ...["app", "app-check", "auth", "firestore", "firestore/lite", "functions", "storage"].map(
      (service) => `firebase/${service}`,
    ),
  ],
};

/**
 * Screens share processes, each file with a window of its own. Objects from Node itself are of another kind there, as from
 * another window: a screen's test that meets them, in the SDK or in the device's database, says so in its first line.
 */
const lonelyScreens = listFiles(".test.tsx").filter((file) =>
  readFileSync(file, "utf8").startsWith("// @vitest-environment jsdom\n"),
);

/** Two in five tests without a screen. To load their modules anew for each file took longer than the tests. */
const plainRules = findPlainRules(listFiles(".test.ts"));

function listFiles(ending: string): string[] {
  return ["src", "backend", "scripts"].flatMap((folder) =>
    readdirSync(folder, { recursive: true, encoding: "utf8" })
      .filter((file) => file.endsWith(ending))
      .map((file) => join(folder, file)),
  );
}

export const shared = {
  server: { deps: { inline: [/capacitor/] } },
  deps: { optimizer: { client: bundledPackages, ssr: bundledPackages } },
  // These only end what hangs. Much of what takes seconds alone takes ten times as long on a busy machine.
  testTimeout: 300_000,
  hookTimeout: 300_000,
  expect: { poll: { timeout: 30_000 } },
  setupFiles: ["tests/surroundings/patience.ts"],
};

export default defineConfig({
  // The packages' files for browsers: the others load one another past the test runner, which then can't reset them.
  resolve: { alias: browserFiles, mainFields: ["module", "main"] },
  test: {
    projects: [
      {
        extends: true,
        test: {
          ...shared,
          name: "rules",
          include: plainRules,
          environment: "./tests/surroundings/device.ts",
          isolate: false,
        },
      },
      {
        extends: true,
        test: {
          ...shared,
          name: "logic",
          include: ["{src,backend,scripts}/**/*.test.ts", ...lonelyScreens],
          exclude: plainRules,
          environment: "./tests/surroundings/device.ts",
        },
      },
      {
        extends: true,
        test: {
          ...shared,
          name: "screens",
          include: ["src/**/*.test.tsx"],
          exclude: lonelyScreens,
          environment: "jsdom",
          pool: "vmForks",
          vmMemoryLimit: "1GB",
        },
      },
      {
        test: {
          name: "browser",
          include: ["tests/*.test.ts"],
          environment: "node",
          globalSetup: "tests/globalSetup.ts",
          // Each worker keeps one browser for all its files; every device in it has a storage of its own.
          isolate: false,
          // After the others: its pages want the processors for themselves. Five workers keep eight of them busy.
          sequence: { groupOrder: 1 },
          maxWorkers: "60%",
          // Each step has a limit of its own. A whole road has many, and a busy machine takes its time.
          testTimeout: 240_000,
          expect: { poll: { timeout: 30_000 } },
        },
      },
    ],
  },
});
