import { type ResolvedConfig, runnerImport } from "vite";

/** A module of the application, as it is in this build: with its settings. */
export async function importSource<Module extends object>(
  file: string,
  { root, mode }: Pick<ResolvedConfig, "root" | "mode">,
): Promise<Module> {
  const options = { configFile: false, logLevel: "warn", root, mode } as const;
  return (await runnerImport<Module>(`${root}/${file}`, options)).module;
}
