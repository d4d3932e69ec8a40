import { gzipSync } from "node:zlib";
import { deleteObject, type FirebaseStorage, getDownloadURL, ref, uploadBytes } from "firebase/storage";
import { afterAll, beforeAll, expect, test } from "vitest";
import { beginReturn, finishReturns } from "../deletion/accountReturns";
import { TRASH_TABLE } from "../deletion/accountTrash";
import { beginAccountDeletion, finishDeletions } from "../deletion/deletions";
import { goThroughRows } from "../deletion/rowsInPieces";
import type { RunChange } from "../draft";
import { deleteExpiredFiles } from "../files/expiredFiles";
import { unpackBytes } from "../files/fileBytes";
import type { ReadFile } from "../files/readFile";
import { describeFile, fileTable, getStoredFile, keepFile } from "../files/storedFiles";
import { accountDataPath, PlainDocuments } from "../plainDocuments";

/** The surroundings in which functions run, with a device that sends files. */
export interface FileSurroundings {
  change: RunChange;
  readFile: ReadFile;
  storage: FirebaseStorage;
  /** The account that is signed in on the device. */
  ownerUid: string;
  close(): Promise<void>;
}

/** Tests what functions do with files that devices have sent. */
export function tryStoredFiles(open: () => Promise<FileSurroundings>): void {
  let surroundings: FileSurroundings;
  beforeAll(async () => {
    surroundings = await open();
    const { change, ownerUid } = surroundings;
    await change((draft) => openAccount(draft, ownerUid).set("stores", "faro", { name: "El Faro" }));
  });
  afterAll(() => surroundings.close());

  async function send(path: string, text = path, metadata = {}) {
    const { storage, ownerUid } = surroundings;
    const customMetadata = { ownerUid, note: "Señor Peña", ...metadata };
    const description = { contentType: "image/webp", cacheControl: "public, max-age=60", customMetadata };
    const file = ref(storage, path);
    await uploadBytes(file, Uint8Array.from(Buffer.from(text)), description);
    return file;
  }

  test("functions know of a file that a device has sent, read it, and miss one that it has deleted", async () => {
    const { change, readFile, ownerUid } = surroundings;
    const file = await send("inventoryMedia/faro/panela.webp", "panela");
    const find = () => change((draft) => getStoredFile(draft, { bucket: file.bucket, name: file.fullPath }));
    const described = {
      headers: { contentType: "image/webp", cacheControl: "public, max-age=60" },
      metadata: { ownerUid, note: "Señor Peña" },
      ownerUid,
      size: 6,
    };
    expect(await find()).toMatchObject(described);
    const read = await readFile(file.fullPath);
    expect([read?.file, String(read && Buffer.from(read.bytes))]).toMatchObject([described, "panela"]);
    await deleteObject(file);
    expect([await find(), await readFile(file.fullPath)]).toEqual([undefined, undefined]);
  });

  test("a file that was sent compressed is read as it was sent", async () => {
    const file = ref(surroundings.storage, "supplierInvoices/faro/lista.txt");
    const description = { contentEncoding: "gzip", customMetadata: { ownerUid: surroundings.ownerUid } };
    const packed = Uint8Array.from(gzipSync("pan ".repeat(100)));
    await uploadBytes(file, packed, description);
    const found = await surroundings.readFile(file.fullPath);
    expect(found?.bytes.length).toBe(packed.length);
    expect(found && String(unpackBytes(found.file, found.bytes))).toBe("pan ".repeat(100));
  });

  test("they keep a public file of their own, which opens by its address, and describe it anew", async () => {
    const { change, storage, ownerUid } = surroundings;
    const file = ref(storage, "inventoryMedia/faro/own.webp");
    const place = { bucket: file.bucket, name: file.fullPath };
    const caller = { uid: ownerUid, provider: "google.com" } as const;
    const description = { contentType: "image/webp", metadata: { ownerUid } };
    await change((draft) => keepFile(draft, { caller, place, description }, Buffer.from("logo")));
    const address = await getDownloadURL(file);
    await change((draft) => describeFile(draft, caller, place, { contentType: "image/png" }));
    const answer = await fetch(address);
    expect([answer.headers.get("Content-Type"), await answer.text()]).toEqual(["image/png", "logo"]);
  });

  test("they go through a folder's files by pages, and miss none", async () => {
    const names = ["a", "b", "c/1", "c/2", "d"].map((name) => `storeMedia/faro/public/${name}`);
    // The files are sent one after the other, since Google's emulator loses answers of uploads that come together.
    for (const name of names) await send(name);
    const { bucket } = await send("storeMedia/faro/verification/a");
    for (const mostRows of [1, 2, 5]) {
      const folder = { table: fileTable(bucket), prefix: "storeMedia/faro/public/", mostRows };
      expect(await goThroughRows(surroundings.change, folder, (_draft, name) => name)).toEqual(names);
    }
  });

  test("an invoice's original goes once its time is over", async () => {
    const { change, ownerUid, readFile } = surroundings;
    const sendUntil = (retentionExpiresAt: string) =>
      send(`invoiceScannerSources/${ownerUid}/faro/${retentionExpiresAt}/source.bin`, "", { retentionExpiresAt });
    const files = [await sendUntil("2026-01-01"), await sendUntil("2999-01-01")];
    await deleteExpiredFiles(change, files[0]?.bucket ?? "");
    const left = await Promise.all(files.map(({ fullPath }) => readFile(fullPath)));
    expect(left.map(Boolean)).toEqual([false, true]);
  });

  test("a deleted account's photos are gone, and come back with it under the addresses that its products name", async () => {
    const { change, ownerUid } = surroundings;
    const photo = await send("inventoryMedia/faro/arroz.webp", "arroz");
    const invoice = await send("supplierInvoices/faro/2026/a.pdf", "factura");
    const address = await getDownloadURL(photo);
    const look = async () => {
      const answer = await fetch(address);
      return answer.ok ? [answer.headers.get("Content-Type"), await answer.text()] : answer.status;
    };
    expect(await look()).toEqual(["image/webp", "arroz"]);

    await change((draft) => beginAccountDeletion(draft, ownerUid));
    await finishDeletions(change, ownerUid, photo.bucket);
    expect(await look()).toBe(404);

    const [trash] = await change((draft) => draft.find(TRASH_TABLE, { ownerUid }));
    await change((draft) => beginReturn(draft, trash?.[0] ?? ""));
    await finishReturns(change, ownerUid, photo.bucket);
    expect([await look(), await getDownloadURL(photo)]).toEqual([["image/webp", "arroz"], address]);
    const kept = await surroundings.readFile(invoice.fullPath);
    expect(kept?.file.metadata).toEqual({ ownerUid, note: "Señor Peña" });
  });
}

const openAccount = (draft: ConstructorParameters<typeof PlainDocuments>[0], ownerUid: string) =>
  new PlainDocuments(draft, accountDataPath(ownerUid));
