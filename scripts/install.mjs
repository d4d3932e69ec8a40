// Installs the packages when the lock file has changed since the last installation. This is plain JavaScript, since it
// runs before any package is there.
import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, readFileSync, writeFileSync } from "node:fs";

const MARK = "node_modules/.installed-lock";

/** For example "^20.19.0 || >=24". */
const supported = JSON.parse(readFileSync("package.json", "utf8")).engines.node;
const [major, minor] = process.versions.node.split(".").map(Number);
const isSupported = supported.split("||").some((range) => {
  const [from, fromMinor = 0] = range.match(/\d+/g).map(Number);
  return major === from ? minor >= fromMinor : major > from && range.includes(">=");
});
if (!isSupported) {
  console.error(`Quorvi runs on Node ${supported}, best on 24; this is ${process.version}.`);
  process.exit(1);
}

const lock = createHash("sha256").update(readFileSync("package-lock.json")).digest("hex");
if (!existsSync(MARK) || readFileSync(MARK, "utf8") !== lock) {
  console.log("Installing Quorvi's packages…");
  const { status } = spawnSync("npm", ["ci", "--no-audit", "--no-fund", "--loglevel=error"], {
    stdio: "inherit",
    shell: process.platform === "win32",
  });
  if (status !== 0) process.exit(status ?? 1);
  writeFileSync(MARK, lock);
}
