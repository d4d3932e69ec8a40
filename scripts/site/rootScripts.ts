import type { Plugin, ResolvedConfig } from "vite";
import { listAssets } from "./builtAssets.ts";
import { bundleScript } from "./bundleScript.ts";

const PUBLIC_STARTUP = { fileName: "quorvi-public-startup.js", source: "src/core/startup/publicStartupScript.ts" };
const OFFLINE_WORKER = { fileName: "sw.js", source: "src/core/offlineWorker/offlineWorker.ts" };

/** What a person can see first. The offline worker keeps their code, so that they open without a network. */
const FIRST_SCREENS = [
  "src/main.ts",
  "src/core/startup/mountApplication.tsx",
  "src/shell/App.tsx",
  "src/shell/AppShell.tsx",
  "src/shell/AccountServices.tsx",
  "src/shell/profiles/ProfileLockScreen.tsx",
  "src/shell/layout/MainLayout.tsx",
  "src/shell/layout/tabs/PosTab.tsx",
  "src/shell/BuyersPage.tsx",
];

/** Scripts that stand at the site's root, where their names never change. Development has no offline worker. */
export function rootScripts(): Plugin {
  let config: ResolvedConfig;
  return {
    name: "quorvi:root-scripts",
    configResolved(resolved) {
      config = resolved;
    },
    configureServer({ middlewares }) {
      middlewares.use(`/${PUBLIC_STARTUP.fileName}`, (_, response, next) => {
        response.setHeader("Content-Type", "text/javascript");
        bundleScript(PUBLIC_STARTUP.source, config).then((script) => response.end(script), next);
      });
    },
    async generateBundle(_, bundle) {
      const appAssets = listAssets(bundle, FIRST_SCREENS);
      const publicStartup = await bundleScript(PUBLIC_STARTUP.source, config);
      const offlineWorker = await bundleScript(OFFLINE_WORKER.source, config, { __APP_ASSETS__: appAssets });
      this.emitFile({ type: "asset", fileName: PUBLIC_STARTUP.fileName, source: publicStartup });
      this.emitFile({ type: "asset", fileName: OFFLINE_WORKER.fileName, source: offlineWorker });
    },
  };
}
