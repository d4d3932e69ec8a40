import { deleteApp, initializeApp } from "firebase/app";
import { connectStorageEmulator, getStorage, ref, uploadBytes } from "firebase/storage";
import { initializeApp as initializeServer } from "firebase-admin/app";
import { getFirestore } from "firebase-admin/firestore";
import { getStorage as getServerStorage, type Storage } from "firebase-admin/storage";
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { beginReturn, finishReturns } from "../../backend/deletion/accountReturns";
import { TRASH_TABLE } from "../../backend/deletion/accountTrash";
import { beginAccountDeletion, finishDeletions } from "../../backend/deletion/deletions";
import { type RunChange, TableDraft } from "../../backend/draft";
import { accountDataPath, PlainDocuments } from "../../backend/plainDocuments";
import { tryStoredFiles } from "../../backend/testing/storedFiles";
import { CloudDatabase } from "../database/cloudDatabase";
import { BucketFiles } from "./bucketFiles";

const host = process.env.FIREBASE_STORAGE_EMULATOR_HOST;
if (!host) console.info("Functions didn't touch a project's files: Google's Storage emulator isn't here.");

let count = 0;

/** Opens an account and a bucket of its own, with a device on which the owner has signed in. */
function openBucket(openFiles = (storage: Storage): BucketFiles => new BucketFiles(storage)) {
  const ownerUid = `ana-${++count}-${Date.now()}`;
  const project = { projectId: "demo-quorvi", storageBucket: ownerUid };
  const server = initializeServer(project, ownerUid);
  const files = openFiles(getServerStorage(server));
  const database = new CloudDatabase(getFirestore(server), { files });

  const device = initializeApp({ ...project, apiKey: "local" }, ownerUid);
  const storage = getStorage(device);
  const [hostname = "", port] = host?.split(":") ?? [];
  connectStorageEmulator(storage, hostname, Number(port), { mockUserToken: { sub: ownerUid } });
  const change: RunChange = (decide) => database.change(decide, ownerUid);
  return { change, readFile: files.readerOf(ownerUid), storage, ownerUid, close: () => deleteApp(device) };
}

/**
 * The files of a server that stops again and again once it has saved a change's rows: before their files are moved, or
 * half-way.
 */
class InterruptedFiles extends BucketFiles {
  private moves = 0;

  override async keep(written: TableDraft): Promise<void> {
    if (written.changedBytes.size === 0 || ++this.moves % 3 === 0) return super.keep(written);
    if (this.moves % 3 === 2) {
      const added = new TableDraft(written);
      for (const [table, rows] of written.changed) for (const [name, row] of rows) if (row) added.set(table, name, row);
      await super.keep(Object.assign(added, { changedBytes: written.changedBytes }));
    }
    throw new Error("power cut");
  }
}

const sent = { firebaseStorageDownloadTokens: "a,b" };

test.each([
  { name: "supplierInvoices/s1/2026/a.pdf", metadata: sent, isClosed: true },
  { name: "storeMedia/s1/verification/front/main/a.webp", metadata: sent, isClosed: true },
  { name: "supplierInvoices/s1/2026/closed.pdf", metadata: {}, isClosed: false },
  { name: "storeMedia/s1/public/logo/main/a.webp", metadata: sent, isClosed: false },
])("no address opens a private file: $name loses its tokens: $isClosed", async ({ name, metadata, isClosed }) => {
  const asked: unknown[] = [];
  const file = () => ({ setMetadata: async (changes: object) => asked.push(changes) });
  const bucket = () => ({ file, storage: { retryOptions: {} } });
  const files = new BucketFiles({ bucket } as unknown as Storage);
  await files.closeFile({ bucket: "photos", name, metadata });
  expect(asked).toEqual(isClosed ? [{ metadata: { firebaseStorageDownloadTokens: null } }] : []);
});

describe.runIf(host)("on Google's emulators", () => {
  tryStoredFiles(async () => openBucket());

  test("no photo is lost where the server stops between a change's rows and its files", async () => {
    const { change, storage, readFile, ownerUid, close } = openBucket((admin) => new InterruptedFiles(admin));
    onTestFinished(close);
    vi.spyOn(console, "error").mockReturnValue();
    await change((draft) => new PlainDocuments(draft, accountDataPath(ownerUid)).set("stores", "faro", {}));
    const photos = ["a", "b", "c"].map((name) => ref(storage, `inventoryMedia/faro/${name}.webp`));
    for (const photo of photos) await uploadBytes(photo, new Uint8Array(1), { customMetadata: { ownerUid } });
    const bucket = photos[0]?.bucket ?? "";
    const count = async () =>
      (await Promise.all(photos.map(({ fullPath }) => readFile(fullPath)))).filter(Boolean).length;
    const finish = async (work: typeof finishDeletions) => {
      let interruptions = 0;
      while (await work(change, ownerUid, bucket).catch((error: Error) => error.message === "power cut"))
        interruptions++;
      return interruptions;
    };

    await change((draft) => beginAccountDeletion(draft, ownerUid));
    expect([await finish(finishDeletions), await count()]).toEqual([2, 0]);
    await change((draft) => beginReturn(draft, draft.find(TRASH_TABLE, { ownerUid })[0]?.[0] ?? ""));
    expect([await finish(finishReturns), await count()]).toEqual([2, 3]);
  });
});
