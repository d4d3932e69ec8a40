import { readdirSync, readFileSync } from "node:fs";
import { rm } from "node:fs/promises";
import { extname, join } from "node:path";
import { build, type InlineConfig, type PreviewServer, preview } from "vite";
import { type Backend, startBackend } from "../backend/startBackend";
import { passOnStoreFiles } from "../scripts/site/storeFiles";
import { makers } from "./makers";

export interface BuiltSite {
  url: string;
  backend: Backend;
  close(): Promise<void>;
}

interface BuiltSiteOptions {
  /** The folder of the build. Runs that can happen at the same time need different ones. */
  folder: string;
  dataDir?: string;
  /** The paths of further pages to build, relative to the repository. */
  extraPages?: string[];
  /**
   * True to compress files like the deployed site. This takes time, and only matters for measurements on a slow line.
   */
  isCompressed?: boolean;
}

/** Builds and serves the application as it is deployed, with its own local backend. */
export async function serveBuiltSite({
  folder,
  dataDir,
  extraPages = [],
  isCompressed,
}: BuiltSiteOptions): Promise<BuiltSite> {
  const backend = await startBackend({ port: 0, dataDir });
  await buildFor(backend.url, describeBuild(folder, extraPages));
  const site = await preview({
    build: { outDir: folder },
    preview: { port: 0, host: "127.0.0.1", proxy: passOnStoreFiles(backend.url) },
    plugins: isCompressed ? [] : [{ name: "quorvi:plain-files", configurePreviewServer: servePlainFiles }],
  });
  // As the backend does: with the usual five seconds, a busy machine ends a connection just as it is used again.
  Object.assign(site.httpServer, { keepAliveTimeout: 65_000 });
  const { port } = site.httpServer.address() as { port: number };
  return {
    url: `http://127.0.0.1:${port}`,
    backend,
    async close() {
      await site.close();
      await backend.close();
      await rm(folder, { recursive: true });
    },
  };
}

export const describeBuild = (folder: string, extraPages: readonly string[] = []): InlineConfig => ({
  build: { outDir: folder, emptyOutDir: true, rolldownOptions: { input: ["index.html", ...extraPages] } },
});

/** Makes the builds one after the other, with the settings for all browser tests. */
export async function buildFor(backendUrl: string, ...builds: InlineConfig[]): Promise<void> {
  // With the value that the test runner sets, the build would contain React's code for development.
  const { NODE_ENV: runnerEnvironment = "production" } = process.env;
  const settings = {
    VITE_LOCAL_BACKEND_URL: backendUrl,
    VITE_PREMIUM_STORE_PILOT_SLUGS: "la-esquina",
    VITE_ELECTRONIC_INVOICE_PILOT_SLUGS: "la-esquina",
  };
  // Read by the backend at each call.
  process.env.VITE_DEVELOPER_EMAILS = Object.values(makers)
    .map(({ email }) => email)
    .join(",");
  Object.assign(process.env, { NODE_ENV: "production", ...settings });
  for (const described of builds) await build({ logLevel: "warn", ...described });
  process.env.NODE_ENV = runnerEnvironment;
  // Removed afterwards, since tests without a browser use their own backend and have no store that tries out new
  // features.
  for (const name of Object.keys(settings)) delete process.env[name];
}

const ASSET_TYPES: Record<string, string> = { ".js": "text/javascript", ".css": "text/css" };

/**
 * Serves the site's files from memory. Each page loads many of them, and opening or compressing them takes longer than
 * sending them to a browser on the same machine.
 */
function servePlainFiles({ config, middlewares }: PreviewServer): void {
  const folder = join(config.root, config.build.outDir, "assets");
  const assets = new Map<string, Buffer>();
  for (const name of readdirSync(folder)) {
    if (extname(name) in ASSET_TYPES) assets.set(`/assets/${name}`, readFileSync(join(folder, name)));
  }
  middlewares.use((request, response, next) => {
    delete request.headers["accept-encoding"];
    const { url = "" } = request;
    const content = assets.get(url);
    if (!content) return next();
    response.setHeader("Content-Type", ASSET_TYPES[extname(url)] ?? "");
    response.end(content);
  });
}
