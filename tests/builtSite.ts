import { rm } from "node:fs/promises";
import { build, type Plugin, preview } from "vite";
import { type Backend, startBackend } from "../backend/startBackend";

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
}

/** The application as it is deployed, with a local backend of its own. */
export async function serveBuiltSite({ folder, dataDir, extraPages }: BuiltSiteOptions): Promise<BuiltSite> {
  const backend = await startBackend({ port: 0, dataDir });
  await buildSite(folder, { settings: { VITE_LOCAL_BACKEND_URL: backend.url }, extraPages });
  const site = await serveFolder(folder);
  return {
    url: site.url,
    backend,
    async close() {
      await site.close();
      await backend.close();
    },
  };
}

interface BuildOptions {
  /** Each difference makes it another build. */
  settings: Record<string, string>;
  extraPages?: string[];
  plugins?: Plugin[];
}

export async function buildSite(folder: string, { settings, extraPages = [], plugins }: BuildOptions): Promise<void> {
  // A test runner's own value would bring React's development code along.
  const environment = { NODE_ENV: "production", ...settings };
  const before = { ...process.env };
  Object.assign(process.env, environment);
  const buildOptions = { outDir: folder, emptyOutDir: true, rolldownOptions: { input: ["index.html", ...extraPages] } };
  await build({ logLevel: "warn", plugins, build: buildOptions });
  for (const name of Object.keys(environment)) {
    if (before[name] === undefined) delete process.env[name];
    else process.env[name] = before[name];
  }
}

/** The folder goes with the site. */
export async function serveFolder(folder: string): Promise<Omit<BuiltSite, "backend">> {
  const site = await preview({ build: { outDir: folder }, preview: { port: 0, host: "127.0.0.1" } });
  const { port } = site.httpServer.address() as { port: number };
  return {
    url: `http://127.0.0.1:${port}`,
    async close() {
      await site.close();
      await rm(folder, { recursive: true });
    },
  };
}
