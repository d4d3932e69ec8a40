/*
 * Bundles two entry points and offers them at fixed addresses. `configResolved` keeps the
 * configuration that the other hooks hand to `bundleScript`. The development server asks for a
 * bundle at each request for the startup script, while a build emits both scripts.
 */
import type { Plugin, ResolvedConfig } from "vite";
import { bundleScript } from "./bundleScript.ts";

const PUBLIC_STARTUP = { fileName: "quorvi-public-startup.js", source: "src/core/startup/publicStartupScript.ts" };
const OFFLINE_WORKER = { fileName: "sw.js", source: "src/core/offlineWorker/offlineWorker.ts" };

/** Builds the scripts at the site's root, whose names never change. There is no offline worker during development. */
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
        // A failed bundle goes to `next` as an error, so that the request gets an answer instead
        // of hanging.
        bundleScript(PUBLIC_STARTUP.source, config).then((script) => response.end(script), next);
      });
    },
    async generateBundle() {
      const publicStartup = await bundleScript(PUBLIC_STARTUP.source, config);
      const offlineWorker = await bundleScript(OFFLINE_WORKER.source, config);
      // Rollup keeps a `fileName` as it is, but would add a hash to a `name`.
      this.emitFile({ type: "asset", fileName: PUBLIC_STARTUP.fileName, source: publicStartup });
      this.emitFile({ type: "asset", fileName: OFFLINE_WORKER.fileName, source: offlineWorker });
    },
  };
}
