import { readFileSync } from "node:fs";
import { defineConfig, loadEnv } from "vite";
import { firebaseSettings, settingPrefixes } from "../scripts/site/firebaseSettings.ts";

/** Packages that are installed where the functions run. */
const SERVICES = ["firebase-admin", "firebase-functions"];

/** Builds the functions of a Firebase project as one file with a package of its own: `npm run build:functions`. */
export default defineConfig(({ mode }) => ({
  publicDir: false,
  // Only the site's settings are written into the file. Secrets come from the project's secret manager.
  define: Object.fromEntries(
    Object.entries(loadEnv(mode, process.cwd(), settingPrefixes)).map(([name, value]) => [
      `process.env.${name}`,
      JSON.stringify(value),
    ]),
  ),
  envPrefix: settingPrefixes,
  plugins: [
    firebaseSettings(),
    {
      name: "quorvi:functions-package",
      generateBundle() {
        const { devDependencies } = JSON.parse(readFileSync("package.json", "utf8"));
        const dependencies = Object.fromEntries(SERVICES.map((name) => [name, devDependencies[name]]));
        const functionsPackage = {
          name: "quorvi-functions",
          private: true,
          type: "module",
          main: "index.js",
          engines: { node: "22" },
          dependencies,
        };
        this.emitFile({ type: "asset", fileName: "package.json", source: JSON.stringify(functionsPackage, null, 2) });
      },
    },
  ],
  ssr: { noExternal: true, external: SERVICES },
  build: {
    ssr: "cloud/index.ts",
    outDir: "dist/functions",
    target: "node22",
    rollupOptions: {
      output: { entryFileNames: "index.js", codeSplitting: false },
    },
  },
}));
