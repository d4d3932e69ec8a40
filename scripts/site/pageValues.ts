import { readdirSync, readFileSync } from "node:fs";
import type { Plugin, ResolvedConfig } from "vite";
import { importSource } from "./importSource.ts";

const SOURCES = [
  "src/core/settings/deploymentSettings.ts",
  "src/core/settings/backendSettings.ts",
  "src/marketing/quorviLandingSeo.ts",
];

/** The folder with files for search engines. */
const SEARCH_FILES = "scripts/site/searchFiles";

/**
 * Replaces placeholders such as `%productAddress%` in the page and in the files for search engines. The values are
 * exported by these modules under the same names.
 */
export function pageValues(): Plugin {
  let config: ResolvedConfig;
  return {
    name: "quorvi:page-values",
    configResolved(resolved) {
      config = resolved;
    },
    transformIndexHtml: {
      order: "pre",
      handler: async (html) => fillIn(html, await readExports(config)),
    },
    async generateBundle() {
      const values = await readExports(config);
      for (const fileName of readdirSync(SEARCH_FILES)) {
        const text = readFileSync(`${SEARCH_FILES}/${fileName}`, "utf8");
        this.emitFile({ type: "asset", fileName, source: fillIn(text, values) });
      }
    },
  };
}

function fillIn(text: string, values: Record<string, unknown>): string {
  return text.replace(/%([a-z_]+)%/gi, (_, name: string) => {
    const value = values[name];
    if (typeof value !== "string") throw new Error(`The site names a value that doesn't exist: ${name}`);
    return value;
  });
}

async function readExports(config: ResolvedConfig): Promise<Record<string, unknown>> {
  const modules = await Promise.all(SOURCES.map((file) => importSource(file, config)));
  return Object.assign({}, ...modules);
}
