/*
 * Puts exported settings into the page's HTML while Vite transforms it. `configResolved` comes
 * first and keeps the configuration, with whose root and mode `readSettings` then runs the
 * modules.
 */
import { type Plugin, type ResolvedConfig, runnerImport } from "vite";

const SETTINGS = ["/src/core/settings/deploymentSettings.ts", "/src/core/settings/backendSettings.ts"];

/** Fills `%productAddress%` and its like in the page with the settings of that name. */
export function pageSettings(): Plugin {
  let config: ResolvedConfig;
  return {
    name: "quorvi:page-settings",
    configResolved(resolved) {
      config = resolved;
    },
    transformIndexHtml: {
      order: "pre",
      async handler(html) {
        const settings = await readSettings(config);
        // Names consist of letters alone, so a placeholder with a digit or an underscore stays in
        // the page as it is.
        return html.replace(/%([a-z]+)%/gi, (_, name: string) => {
          const value = settings[name];
          if (typeof value !== "string") throw new Error(`The page names a setting that doesn't exist: ${name}`);
          return value;
        });
      },
    },
  };
}

async function readSettings({ root, mode }: ResolvedConfig): Promise<Record<string, unknown>> {
  const options = { configFile: false, logLevel: "warn", root, mode } as const;
  const modules = await Promise.all(
    SETTINGS.map((file) => runnerImport<Record<string, unknown>>(root + file, options)),
  );
  // If both modules export the same name, the later one in `SETTINGS` wins.
  return Object.assign({}, ...modules.map(({ module }) => module));
}
