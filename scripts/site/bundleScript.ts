import { build, type ResolvedConfig } from "vite";

/**
 * Bundles a file with its imports into a plain script that isn't a module. It has the same settings as the rest of the
 * site.
 */
export async function bundleScript(file: string, { root, mode, define }: ResolvedConfig): Promise<string> {
  const result = await build({
    configFile: false,
    publicDir: false,
    logLevel: "warn",
    root,
    mode,
    define,
    build: { write: false, rolldownOptions: { input: file, output: { format: "iife" } } },
  });
  if (!("output" in result)) throw new Error(`${file} gave no single script.`);
  return result.output[0].code;
}
