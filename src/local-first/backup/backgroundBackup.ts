import { listStoredKeys, readStored } from "../../core/runtime/deviceStorage";
import type { BackupRequest } from "./backupFile";

export interface BackgroundBackupRequest {
  backup: BackupRequest;
  /** What a store keeps beside the device's database. */
  stored: Record<string, string | null>;
}

type Summary = { sizeBytes: number; counts: Record<string, number> };
export type BackgroundBackupResult = Summary | { error: string };

/** Keeps a copy of a store on the device, as `createLocalBackup` does, while the page has all its time for whoever sells. */
export async function createBackupInBackground(backup: BackupRequest): Promise<Summary> {
  const keys = listStoredKeys().filter((key) => key.startsWith(`quorvi-finance-debts:${backup.storeId}`));
  const stored = Object.fromEntries(keys.map((key) => [key, readStored(key)]));
  const worker = new Worker(new URL("./backgroundBackup.worker.ts", import.meta.url), { type: "module" });
  try {
    const result = await new Promise<BackgroundBackupResult>((resolve, reject) => {
      worker.addEventListener("message", ({ data }) => resolve(data));
      worker.addEventListener("error", ({ message }) => reject(new Error(message || "backup-worker-failed")));
      worker.postMessage({ backup, stored } satisfies BackgroundBackupRequest);
    });
    if ("error" in result) throw new Error(result.error);
    return result;
  } finally {
    worker.terminate();
  }
}
