import { type Plugin, type ResolvedConfig, runnerImport } from "vite";

const SOURCES = [
  "/src/core/settings/deploymentSettings.ts",
  "/src/core/settings/backendSettings.ts",
  "/src/marketing/quorviLandingSeo.ts",
];

/** Fills `%productAddress%` and its like in the page with what these modules export by that name. */
export function pageValues(): Plugin {
  let config: ResolvedConfig;
  return {
    name: "quorvi:page-values",
    configResolved(resolved) {
      config = resolved;
    },
    transformIndexHtml: {
      order: "pre",
      async handler(html) {
        const values = await readExports(config);
        return html.replace(/%([a-z_]+)%/gi, (_, name: string) => {
          const value = values[name];
          if (typeof value !== "string") throw new Error(`The page names a value that doesn't exist: ${name}`);
          return value;
        });
      },
    },
  };
}

async function readExports({ root, mode }: ResolvedConfig): Promise<Record<string, unknown>> {
  const options = { configFile: false, logLevel: "warn", root, mode } as const;
  const modules = await Promise.all(SOURCES.map((file) => runnerImport<Record<string, unknown>>(root + file, options)));
  return Object.assign({}, ...modules.map(({ module }) => module));
}
