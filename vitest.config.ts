import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import { defineConfig } from "vitest/config";

const require = createRequire(import.meta.url);
/** Under Node the SDK's Firestore speaks gRPC; the browser's file speaks what the local backend answers. */
const browserFirestore = join(dirname(require.resolve("@firebase/firestore/package.json")), "dist/index.esm.js");

export default defineConfig({
  resolve: {
    alias: [{ find: /^@?firebase\/firestore$/, replacement: browserFirestore }],
  },
  test: {
    projects: [
      {
        extends: true,
        test: {
          name: "unit",
          include: ["{src,backend,scripts}/**/*.test.{ts,tsx}"],
          environment: "jsdom",
          server: { deps: { inline: [/firebase/] } },
          testTimeout: 20_000,
        },
      },
      {
        test: {
          name: "browser",
          include: ["tests/**/*.test.ts"],
          environment: "node",
          globalSetup: "tests/globalSetup.ts",
          testTimeout: 30_000,
        },
      },
    ],
  },
});
