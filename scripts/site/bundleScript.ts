import { build, type ResolvedConfig } from "vite";

/**
 * One file and what it imports, as a plain script that needs no module. It carries the settings of the site that it is
 * part of; `constants` are names in the code that only the build knows.
 */
export async function bundleScript(
  file: string,
  { root, mode, define }: ResolvedConfig,
  constants: Record<string, unknown> = {},
): Promise<string> {
  const constantTexts = Object.entries(constants).map(([name, value]) => [name, JSON.stringify(value)]);
  const result = await build({
    configFile: false,
    publicDir: false,
    logLevel: "warn",
    root,
    mode,
    define: { ...define, ...Object.fromEntries(constantTexts) },
    build: { write: false, rolldownOptions: { input: file, output: { format: "iife" } } },
  });
  if (!("output" in result)) throw new Error(`${file} gave no single script.`);
  return result.output[0].code;
}
