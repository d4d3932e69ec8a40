import { readStored, removeStored, writeStored } from "../../core/runtime/deviceStorage";

/** What the Android shell's updates remember from one start to the next. */
const INSTALL_ON_NEXT_START_KEY = "quorvi:native-update:install-on-next-start:v1";
const LAST_CHECK_KEY = "quorvi:native-update:last-auto-check:v2";
const CHECKED_BUILD_KEY = "quorvi:native-update:checked-native-build:v1";
const CHECK_INTERVAL_MS = 48 * 60 * 60_000;

/** A downloaded web build is to be taken over before anybody has begun to work. */
export const isInstallOnNextStart = () => readStored(INSTALL_ON_NEXT_START_KEY) === "1";
export const markInstallOnNextStart = () => void writeStored(INSTALL_ON_NEXT_START_KEY, "1");
export const clearInstallOnNextStart = () => removeStored(INSTALL_ON_NEXT_START_KEY);

/** Whether the installed build differs from the one at the last look. True also if there was none. */
export const isOtherInstalledBuild = (installedBuild: string) => readStored(CHECKED_BUILD_KEY) !== installedBuild;

export function wasCheckedLately(): boolean {
  const lastCheckAt = Number(readStored(LAST_CHECK_KEY) ?? Number.NaN);
  // A phone whose date was wrong may have noted one of the future, and would wait for it.
  return Math.abs(Date.now() - lastCheckAt) < CHECK_INTERVAL_MS;
}

/** Answers how to take it back, for a look that came to nothing: then the next start looks again. */
export function noteUpdateCheck(installedBuild: string): () => void {
  const notes = [
    [LAST_CHECK_KEY, String(Date.now())],
    [CHECKED_BUILD_KEY, installedBuild],
  ] as const;
  for (const [key, value] of notes) writeStored(key, value);
  return () => {
    for (const [key, value] of notes) if (readStored(key) === value) removeStored(key);
  };
}
