import { execFileSync } from "node:child_process";
import { createHash } from "node:crypto";
import { readdirSync, readFileSync, statSync } from "node:fs";
import { join } from "node:path";
import { loadEnv, type Plugin } from "vite";

const SOURCES = ["index.html", "package-lock.json", "vite.config.ts", "public", "scripts/site", "src"];

/**
 * Writes the build's id into its code, its pages and `/login-version.json`, where open pages look for a newer build.
 */
export function buildIdentity(): Plugin {
  let buildId: string;
  return {
    name: "quorvi:build-identity",
    apply: "build",
    config({ root = process.cwd() }, { mode }) {
      buildId = identifyBuild(root, SOURCES, loadEnv(mode, root));
      return {
        define: {
          "import.meta.env.VITE_BUILD_ID": JSON.stringify(buildId),
          "import.meta.env.VITE_BUILD_DATE": JSON.stringify(dateBuild(root)),
        },
      };
    },
    transformIndexHtml: () => [{ tag: "meta", attrs: { name: "quorvi-build", content: buildId }, injectTo: "head" }],
    generateBundle() {
      this.emitFile({ type: "asset", fileName: "login-version.json", source: JSON.stringify({ buildId }) });
    },
  };
}

/** Returns 12 digits that stay the same for the same files and settings, and differ after any change. */
export function identifyBuild(root: string, sources: string[], settings: Record<string, string>): string {
  const hash = createHash("sha256").update(JSON.stringify(Object.entries(settings).sort()));
  for (const file of sources.flatMap((source) => listFiles(root, source)).sort()) {
    const content = readFileSync(join(root, file));
    hash.update(`\0${file}\0${content.length}\0`).update(content);
  }
  return hash.digest("hex").slice(0, 12);
}

function listFiles(root: string, path: string): string[] {
  if (!statSync(join(root, path)).isDirectory()) return [path];
  return readdirSync(join(root, path)).flatMap((name) => listFiles(root, join(path, name)));
}

/**
 * Returns when the sources last changed, so that building them again gives the same files. Without their history, the
 * present time is used.
 */
function dateBuild(root: string): string {
  try {
    const lastChange = execFileSync("git", ["log", "-1", "--format=%cI"], {
      cwd: root,
      encoding: "utf8",
      stdio: "pipe",
    });
    return new Date(lastChange.trim()).toISOString();
  } catch {
    return new Date().toISOString();
  }
}
