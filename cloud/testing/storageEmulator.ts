import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { choosePorts, findFirebase, startEmulators } from "../../tests/cloud/emulators";

/**
 * Rules that allow everything. The tests here try what functions do with files. Who may use them is tested in
 * `deployedRules.test.ts`.
 */
const OPEN_RULES = `rules_version = '2';
service firebase.storage {
  match /b/{bucket}/o {
    match /{file=**} {
      allow read, write;
    }
  }
}`;

/** Starts Google's Cloud Storage emulator. Returns undefined if its command line isn't installed. */
export async function runStorageEmulator(): Promise<{ host: string; stop(): Promise<void> } | undefined> {
  if (!findFirebase()) return undefined;
  const { storage, hub, logging } = await choosePorts();
  const folder = await mkdtemp(join(tmpdir(), "quorvi-"));
  await writeFile(join(folder, "storage.rules"), OPEN_RULES);
  await writeFile(join(folder, "firebase.json"), JSON.stringify({ storage: { rules: "storage.rules" } }));
  const stopEmulators = await startEmulators(folder, { storage, hub, logging }).catch(async (error) => {
    await rm(folder, { recursive: true });
    throw error;
  });
  return {
    host: `127.0.0.1:${storage}`,
    async stop() {
      await stopEmulators();
      await rm(folder, { recursive: true });
    },
  };
}
