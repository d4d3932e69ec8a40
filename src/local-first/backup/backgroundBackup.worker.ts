import type { BackgroundBackupRequest, BackgroundBackupResult } from "./backgroundBackup";
import { createLocalBackup } from "./backupFile";

self.addEventListener("message", async ({ data }: MessageEvent<BackgroundBackupRequest>) => {
  // A worker reaches the database, but not the page's other storage: what lies there comes along.
  Object.defineProperty(globalThis, "localStorage", {
    value: { getItem: (key: string) => data.stored[key] ?? null, setItem() {} },
  });
  const answer = (result: BackgroundBackupResult) => self.postMessage(result);
  try {
    const { sizeBytes, counts } = await createLocalBackup(data.backup);
    answer({ sizeBytes, counts });
  } catch (error) {
    answer({ error: String(error) });
  }
});
