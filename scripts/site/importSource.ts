import { type ResolvedConfig, runnerImport } from "vite";

/** Imports a module of the application with the settings of this build. */
export async function importSource<Module extends object>(
  file: string,
  { root, mode }: Pick<ResolvedConfig, "root" | "mode">,
): Promise<Module> {
  const options = { configFile: false, logLevel: "warn", root, mode } as const;
  return (await runnerImport<Module>(`${root}/${file}`, options)).module;
}
