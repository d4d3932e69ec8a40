import { build, type ResolvedConfig } from "vite";

/**
 * One file and what it imports, as a plain script that needs no module. It carries the settings of the site that it is
 * part of.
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
