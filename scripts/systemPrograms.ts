import { spawnSync } from "node:child_process";
import { accessSync, constants, existsSync } from "node:fs";
import { delimiter, join } from "node:path";

/** Returns the first of these programs that is on the path. */
export function findProgram(...names: string[]): string | undefined {
  const folders = (process.env.PATH ?? "").split(delimiter);
  return folders.flatMap((folder) => names.map((name) => join(folder, name))).find(isExecutable);
}

export function isExecutable(file: string): boolean {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** Returns whether we have the rights to install Debian's packages. */
export const canInstall = () => process.getuid?.() === 0 && existsSync("/usr/bin/apt-get");

/** Installs Debian's packages, or ends the process with what went wrong. */
export function installPackages(title: string, packages: readonly string[]): void {
  console.log(`Installing ${title} for the tests…`);
  const environment = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
  for (const command of [["update"], ["install", "-y", "--no-install-recommends", ...packages]]) {
    const { status, stdout, stderr } = spawnSync("apt-get", ["-q", "-o", "Acquire::Retries=3", ...command], {
      env: environment,
      encoding: "utf8",
    });
    if (status !== 0) {
      console.error(`apt-get ${command.join(" ")} failed:\n${stdout}${stderr}`);
      process.exit(1);
    }
  }
}
