/*
 * Tries the file service from outside, with the Firebase SDK as its client and with plain requests
 * where the SDK would hide or prevent what is to be seen. One backend serves nearly all the tests,
 * so each test signs in under an email of its own. All the shops are called "faro" and their paths
 * overlap, so it is the ownerUid in the metadata that tells their files apart. Only the restart
 * test starts backends of its own, because it has to close one.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { gzipSync } from "node:zlib";
import {
  deleteObject,
  getBytes,
  getDownloadURL,
  getMetadata,
  list,
  listAll,
  ref,
  updateMetadata,
  uploadBytes,
  uploadBytesResumable,
} from "firebase/storage";
import { afterAll, beforeAll, expect, test } from "vitest";
import { PlainDocuments } from "../plainDocuments";
import { type Backend, startBackend } from "../startBackend";
import { type Client, connectClient } from "../testing/connectClient";
import { withStore } from "../testing/storeData";
import { fileTable, getStoredFile } from "./storedFiles";

const NOT_FOUND = { code: "storage/object-not-found" };

let backend: Backend;
// Port 0 lets the system choose a free port, so the address is only known from backend.url.
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());

interface Shop extends Client {
  /** The metadata of each of the shop's files. */
  owned: { ownerUid: string };
}

/** Opens an account with one store, "faro", for the files of a test. */
async function openShop(email: string, on = backend): Promise<Shop> {
  const client = await connectClient(on, { email });
  await withStore(on, client.uid, (account) => account.set("stores", "faro", { name: "El Faro" }));
  return { ...client, owned: { ownerUid: client.uid } };
}

test("an uploaded file keeps its description, and the address of a public one opens its bytes to anybody", async () => {
  const { storage, owned } = await openShop("upload@quorvi.test");
  // The space, the "ñ" and the "%" have to survive being escaped in the address and unescaped
  // again.
  const file = ref(storage, "storeMedia/faro/public/fachada ñ%.webp");
  const customMetadata = { ...owned, storeId: "faro", note: "Señor Peña" };
  // The content has a line break followed by two dashes, just as a multipart delimiter begins.
  // Only the full boundary may end the part, or the file would be cut after "uno".
  await uploadBytes(file, bytesOf("uno\r\n--dos\r\n"), { contentType: "image/webp", customMetadata });
  // This change leaves out contentType and storeId, which therefore have to stay, while the note
  // is replaced.
  await updateMetadata(file, { cacheControl: "private, max-age=60", customMetadata: { note: "corregida" } });
  expect(await getMetadata(file)).toMatchObject({
    fullPath: file.fullPath,
    size: 12,
    contentType: "image/webp",
    customMetadata: { storeId: "faro", note: "corregida" },
  });

  const address = await getDownloadURL(file);
  const answer = await fetch(address);
  expect(await answer.text()).toBe("uno\r\n--dos\r\n");
  expect(Object.fromEntries(answer.headers)).toMatchObject({
    "content-type": "image/webp",
    "cache-control": "private, max-age=60",
    "x-content-type-options": "nosniff",
  });
  // "uno" and its line break take bytes 0 to 4, so the part begins at the dashes. It has 7 of the
  // 12 bytes, numbers 5 to 11.
  const part = await fetch(address, { headers: { Range: "bytes=5-" } });
  expect([part.status, part.headers.get("content-range")]).toEqual([206, "bytes 5-11/12"]);
  expect(await part.text()).toBe("--dos\r\n");
});

test("no address opens a private file, nor one that was given out when they still did", async () => {
  const { storage, owned } = await openShop("private@quorvi.test");
  const file = ref(storage, "supplierInvoices/faro/factura.pdf");
  await uploadBytes(file, bytesOf("hola"), { customMetadata: owned });
  await expect(getDownloadURL(file)).rejects.toMatchObject({ code: "storage/no-download-url" });
  // The SDK gives out no address for this file, so the token is read from the database and the
  // address put together by hand.
  const { downloadToken } = getStoredFile(backend.database, { bucket: file.bucket, name: file.fullPath }) ?? {};
  const address = `${backend.url}/v0/b/${file.bucket}/o/${encodeURIComponent(file.fullPath)}?alt=media`;
  expect((await fetch(`${address}&token=${downloadToken}`)).status).toBe(403);
  // The owner can still read the file, because the SDK sends the account's token along and needs
  // no address.
  expect(textOf(await getBytes(file))).toBe("hola");
});

test("a file that was sent compressed reaches everybody as it was before", async () => {
  const { storage, owned } = await openShop("packed@quorvi.test");
  const file = ref(storage, "storeMedia/faro/public/logo.webp");
  // The text has 4 × 100 = 400 bytes unpacked, which is the length expected below when the client
  // doesn't take gzip.
  const packed = Uint8Array.from(gzipSync("pan ".repeat(100)));
  await uploadBytes(file, packed, { contentType: "image/webp", contentEncoding: "gzip", customMetadata: owned });
  const address = await getDownloadURL(file);
  for (const [accepted, sentBytes] of [
    ["gzip", packed.length],
    ["identity", 400],
  ] as const) {
    // fetch unpacks the answer by itself, so the text is the same in both cases. Only the content
    // length shows which form was sent.
    const answer = await fetch(address, { headers: { "Accept-Encoding": accepted } });
    expect([accepted, Number(answer.headers.get("content-length"))]).toEqual([accepted, sentBytes]);
    expect(await answer.text()).toBe("pan ".repeat(100));
  }
});

test("beside its catalog a store lays no page and no script, which would open under its own address", async () => {
  const { storage, uid } = await openShop("script@quorvi.test");
  // Written straight into the database, this entry stands for a published catalog that belongs to
  // the account.
  await backend.database.change((draft) => {
    new PlainDocuments(draft, "").set("public_catalogs", "faro", { ownerUid: uid, storeId: "faro" });
  });
  const file = ref(storage, "catalog-snapshots/faro/versions/a.js");
  const send = (contentType?: string) =>
    uploadBytes(file, bytesOf("steal()"), { contentType, customMetadata: { ownerUid: uid } });
  const refused = { code: "storage/unauthorized" };
  // The third type contains the allowed one but is not equal to it, so looking for
  // "application/json" somewhere in the text would not be enough. The last upload names no type at
  // all.
  for (const type of ["text/javascript", "text/html", "application/json, text/html", undefined]) {
    await expect(send(type)).rejects.toMatchObject(refused);
  }
  await send("application/json");
  // A changed description has to obey the same rule as an upload, or a file could come in as JSON
  // and become a page afterwards.
  await expect(updateMetadata(file, { contentType: "text/html" })).rejects.toMatchObject(refused);

  // An older file may still have the wrong type. It is served as data all the same.
  const place = { bucket: file.bucket, name: file.fullPath };
  // The service refuses this type, as shown above, so the row is changed directly. The bytes stay
  // as they were uploaded.
  await backend.database.change((draft) => {
    const stored = getStoredFile(draft, place);
    draft.set(fileTable(place.bucket), place.name, { ...stored, headers: { contentType: "text/javascript" } });
  });
  // This is the address under which stores' pages read the catalog. It takes neither a token nor a
  // signed-in caller.
  const { headers } = await fetch(`${backend.url}/__quorvi/catalog-snapshots/faro/versions/a.js`);
  expect([headers.get("content-type"), headers.get("x-content-type-options")]).toEqual(["application/json", "nosniff"]);
  expect(headers.get("content-security-policy")).toBe("script-src 'none'");
});

test("a file of several megabytes arrives in chunks, whole", async () => {
  const { storage, owned } = await openShop("chunks@quorvi.test");
  const file = ref(storage, "inventoryMedia/faro/foto.webp");
  // The pattern repeats every 251 bytes, and 251 divides no power of two. Chunks of such sizes
  // would not look alike, so a misplaced one shows in the comparison below.
  const bytes = Uint8Array.from({ length: 3_000_000 }, (_, index) => (index * index) % 251);
  const progress: number[] = [];
  const upload = uploadBytesResumable(file, bytes, { contentType: "image/webp", customMetadata: owned });
  upload.on("state_changed", ({ bytesTransferred }) => void progress.push(bytesTransferred));
  expect((await upload).metadata).toMatchObject({ size: bytes.length, contentType: "image/webp" });
  expect(progress.length).toBeGreaterThan(2);
  expect(Buffer.compare(Buffer.from(await getBytes(file)), bytes)).toBe(0);
});

test("a chunk that is sent again counts once, and the state of an upload can be asked for", async () => {
  const { auth, owned } = await openShop("again@quorvi.test");
  const authorization = `Firebase ${await auth.currentUser?.getIdToken()}`;
  // Speaks the upload protocol by hand, since a test can't make the SDK repeat a chunk or leave a
  // gap.
  const send = (address: string, command: string, offset = 0, body = "") =>
    fetch(address, {
      method: "POST",
      headers: {
        Authorization: authorization,
        "X-Goog-Upload-Protocol": "resumable",
        "X-Goog-Upload-Command": command,
        "X-Goog-Upload-Offset": String(offset),
      },
      body,
    });
  const start = async () => {
    const description = JSON.stringify({ contentType: "image/webp", metadata: owned });
    const answer = await send(`${backend.url}/v0/b/shop/o?name=storeMedia/faro/a.webp`, "start", 0, description);
    return answer.headers.get("X-Goog-Upload-URL") ?? "";
  };
  const state = ({ headers }: Response) => [
    headers.get("X-Goog-Upload-Status"),
    headers.get("X-Goog-Upload-Size-Received"),
  ];

  const address = await start();
  await send(address, "upload", 0, "abc");
  // With 3 bytes received and offset 0, the first 3 bytes of the chunk are known already. Nothing
  // is left to add, and the size stays 3.
  await send(address, "upload", 0, "abc");
  expect(state(await send(address, "query"))).toEqual(["active", "3"]);
  // Offset 7 would leave bytes 3 to 6 missing, so the chunk is refused and the upload stays at 3
  // bytes.
  expect((await send(address, "upload", 7, "xyz")).status).toBe(400);
  // The two requests run one after the other. The first adds "de" and stores the file, and the
  // second, like a client that lost the answer, must get the same resource again.
  const [first, again] = [await send(address, "upload, finalize", 3, "de"), await send(address, "finalize", 5)];
  expect(state(first)).toEqual(["final", "5"]);
  expect(await again.json()).toEqual(await first.json());

  const cancelled = await start();
  // The cancelling request itself is still answered. The upload is forgotten with it, so the next
  // query finds nothing.
  expect(state(await send(cancelled, "cancel"))).toEqual(["cancelled", "0"]);
  expect((await send(cancelled, "query")).status).toBe(404);
});

test("files are listed folder by folder and page by page, and a deleted one is gone", async () => {
  const shop = await openShop("list@quorvi.test");
  const { storage } = shop;
  for (const name of ["b.webp", "a.webp", "año/1.webp", "año/2.webp"]) await upload(shop, `storeMedia/faro/${name}`);
  await deleteObject(ref(storage, "storeMedia/faro/b.webp"));
  await expect(getMetadata(ref(storage, "storeMedia/faro/b.webp"))).rejects.toMatchObject(NOT_FOUND);

  const all = await listAll(ref(storage, "storeMedia/faro"));
  // The folder "año" holds two files but is listed once. Files of other accounts below
  // storeMedia/faro must not add a "public" folder here.
  expect([all.items, all.prefixes].map((refs) => refs.map(({ name }) => name))).toEqual([["a.webp"], ["año"]]);
  const first = await list(ref(storage, "storeMedia/faro/año"), { maxResults: 1 });
  // The token is the name of the last entry of the first page, so this page begins right after
  // 1.webp. Nothing is left after it, hence no further token.
  const second = await list(ref(storage, "storeMedia/faro/año"), { maxResults: 1, pageToken: first.nextPageToken });
  expect([...first.items, ...second.items].map(({ name }) => name)).toEqual(["1.webp", "2.webp"]);
  expect(second.nextPageToken).toBeUndefined();
});

test("an acknowledged file survives a restart as it was last written", async () => {
  const dataDir = mkdtempSync(join(tmpdir(), "quorvi-files-"));
  const first = await startBackend({ port: 0, dataDir });
  const shop = await openShop("restart@quorvi.test", first);
  const { storage } = shop;
  await upload(shop, "storeMedia/faro/a.webp", "la primera versión");
  // The second upload takes the same name, so after the restart its text has to be found and not
  // the longer one before it.
  await upload(shop, "storeMedia/faro/a.webp");
  await first.close();

  // The client still uses the address of the first backend, so the second has to listen on the
  // same port. It knows the account and its files only from dataDir.
  const second = await startBackend({ port: Number(new URL(first.url).port), dataDir });
  expect(textOf(await getBytes(ref(storage, "storeMedia/faro/a.webp")))).toBe("hola");
  await second.close();
  rmSync(dataDir, { recursive: true });
});

function upload({ storage, owned }: Shop, path: string, text = "hola") {
  return uploadBytes(ref(storage, path), bytesOf(text), { contentType: "image/webp", customMetadata: owned });
}

function bytesOf(text: string): Uint8Array {
  return Uint8Array.from(Buffer.from(text));
}

function textOf(bytes: ArrayBuffer): string {
  return Buffer.from(bytes).toString();
}
