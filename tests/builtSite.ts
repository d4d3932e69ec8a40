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
  /** A folder of its own for each run that can happen at the same time. */
  folder: string;
  dataDir?: string;
  /** Pages to build besides the application, by their path in the repository. */
  extraPages?: string[];
  /** Files travel as from the deployed site: worth its time where a page is measured on a slow line. */
  isCompressed?: boolean;
}

/** The application as it is deployed, with a local backend of its own. */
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

/** With the settings of all browser tests, one after the other. */
export async function buildFor(backendUrl: string, ...builds: InlineConfig[]): Promise<void> {
  // A test runner's own value would bring React's development code along.
  const { NODE_ENV: runnerEnvironment = "production" } = process.env;
  const settings = {
    VITE_LOCAL_BACKEND_URL: backendUrl,
    VITE_PREMIUM_STORE_PILOT_SLUGS: "la-esquina",
    VITE_ELECTRONIC_INVOICE_PILOT_SLUGS: "la-esquina",
  };
  // The backend asks for it at each call.
  process.env.VITE_DEVELOPER_EMAILS = Object.values(makers)
    .map(({ email }) => email)
    .join(",");
  Object.assign(process.env, { NODE_ENV: "production", ...settings });
  for (const described of builds) await build({ logLevel: "warn", ...described });
  process.env.NODE_ENV = runnerEnvironment;
  // Tests without a browser know no backend but their own, and no store that tries something out.
  for (const name of Object.keys(settings)) delete process.env[name];
}

const ASSET_TYPES: Record<string, string> = { ".js": "text/javascript", ".css": "text/css" };

/** Each page loads many files. To open or compress them takes longer than to send them to a browser on the same machine. */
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
