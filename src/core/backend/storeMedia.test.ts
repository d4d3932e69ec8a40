/*
 * Runs the upload and loading of store pictures against a local backend with a signed-in owner,
 * and checks both what the record would keep and what lies in the cloud. The tests share that
 * backend, its one account and its one store, all set up once before the first test. Later tests
 * cover input that is never sent, and the sentences that people read when an upload fails.
 */
import { GoogleAuthProvider, signInWithCredential } from "firebase/auth";
import { getMetadata, ref } from "firebase/storage";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { type Backend, startBackend } from "../../../backend/startBackend";
import { withStore } from "../../../backend/testing/storeData";
import {
  getStoreMediaUploadErrorMessage,
  loadStoreMediaObjectUrl,
  loadVerificationMediaObjectUrl,
  uploadStoreMediaValue,
  uploadStoreMediaValues,
} from "./storeMedia";

let backend: Backend;
let ownerUid: string;

beforeAll(async () => {
  backend = await startBackend({ port: 0 });
  // The backend's address is known only once it has started, so it is put into the environment
  // here, ahead of the import of backendAuth below.
  vi.stubEnv("VITE_LOCAL_BACKEND_URL", backend.url);
  const { backendAuth } = await import("./backendAuth");
  const identity = JSON.stringify({ sub: "ana", email: "ana@quorvi.test", name: "Ana", email_verified: true });
  ownerUid = (await signInWithCredential(backendAuth, GoogleAuthProvider.credential(identity))).user.uid;
  // The store is saved under the id that the upload makes of "Café 1" for its path: the accent
  // goes, and the space becomes a hyphen, which gives "Cafe-1".
  await withStore(backend, ownerUid, (account) => account.set("stores", "Cafe-1", { name: "Café" }));
});
afterAll(() => backend.close());

/**
 * The size counts the decoded bytes: pictureOf(3) encodes "xxx", so the stored asset has size 3.
 * The content isn't a real picture, and nothing in the upload looks at it.
 */
const pictureOf = (bytes: number, type = "image/png") => `data:${type};base64,${btoa("x".repeat(bytes))}`;
const place = () => ({ storeId: "Café 1", accountOwnerUid: ownerUid });
const describeFile = async (path: string) => {
  const { firebaseStorage } = await import("./firebaseStorage");
  return getMetadata(ref(firebaseStorage, path));
};

test("a logo goes to the cloud, and the record gets the address that shows it to anybody", async () => {
  const stored = await uploadStoreMediaValue({ ...place(), value: pictureOf(3), kind: "logo" });
  const asset = { url: stored.value, contentType: "image/png", size: 3, kind: "logo", ownerId: "main", index: 0 };
  expect(stored).toMatchObject({ uploaded: true, asset: { ...asset, visibility: "public" } });
  // A plain fetch, without the SDK and its session, has to be enough to open a public picture.
  expect(await (await fetch(stored.value)).text()).toBe("xxx");
  const { path = "" } = stored.asset ?? {};
  expect(path).toMatch(/^storeMedia\/Cafe-1\/public\/logo\/main\/img-0-[\w-]+\.png$/);
  expect(await describeFile(path)).toMatchObject({
    contentType: "image/png",
    cacheControl: "public, max-age=31536000, immutable",
    customMetadata: { storeId: "Cafe-1", kind: "logo", ownerId: "main", ownerUid, profileInviteSessionId: "" },
  });
});

test("a photo that proves who somebody is gets no address, may be larger, and opens again for its owner", async () => {
  // 6 MiB lies between the two limits: over the 5 MiB for ordinary pictures, under the 7 MiB for
  // verification photos.
  const value = pictureOf(6 * 1_048_576, "image/jpeg");
  const stored = await uploadStoreMediaValue({ ...place(), value, kind: "verification-front", ownerId: "front" });
  expect(stored).toMatchObject({ value: "", uploaded: true, asset: { url: "", visibility: "verification" } });
  const { path = "" } = stored.asset ?? {};
  expect(path).toContain("/verification/verification-front/front/img-0-");
  expect((await describeFile(path)).cacheControl).toBeUndefined();

  const show = vi.fn((_picture: Blob) => "blob:photo");
  // Stands in for the browser's function and records the blob that it is given, so that the size
  // can be compared after the round trip.
  Object.assign(URL, { createObjectURL: show });
  expect(await loadVerificationMediaObjectUrl(path)).toBe("blob:photo");
  expect(show.mock.calls[0]?.[0].size).toBe(6 * 1_048_576);
  // No such file exists: the failed read is caught and turned into an empty address.
  expect(await loadStoreMediaObjectUrl(`${path}.old`)).toBe("");
  // Refused by the path alone, before anything is read, because "/verification/" is no longer in
  // it.
  expect(await loadVerificationMediaObjectUrl(path.replace("/verification/", "/public/"))).toBe("");
});

// Only the path changes: the folder becomes "logo" and the owner's part gets the prefix
// "watermark-". The asset keeps the kind and the owner id that were given.
test("a watermark's picture lies with the logos", async () => {
  const stored = await uploadStoreMediaValue({
    ...place(),
    value: pictureOf(1),
    kind: "watermark",
    ownerId: "layer-1",
  });
  expect(stored.asset).toMatchObject({ kind: "watermark", ownerId: "layer-1" });
  expect(stored.asset?.path).toContain("/public/logo/watermark-layer-1/");
});

test("of a list that lost a picture, each that is left keeps its own file", async () => {
  const list = { ...place(), kind: "about", ownerPrefix: "about" } as const;
  const first = await uploadStoreMediaValues({
    ...list,
    values: [1, 2, 3].map((n) => pictureOf(n)),
    existingAssets: [],
  });
  // Drops the one-byte picture, so the other two move from places 1 and 2 to 0 and 1.
  const kept = first.values.slice(1);
  const second = await uploadStoreMediaValues({
    ...list,
    values: [...kept, "", "https://quorvi.test/old.png", pictureOf(4)],
    existingAssets: first.assets,
  });
  // The empty entry is left out. The old address stays among the values, but has no asset below
  // because none of the existing ones carries it.
  expect(second.values).toMatchObject([...kept, "https://quorvi.test/old.png", /^http/]);
  // Kept pictures are found by address and keep the owner ids of their first upload, although
  // their places changed. The new one is "about-4", since the skipped empty entry still counts as
  // a place.
  expect(second.assets.map(({ size, ownerId }) => [size, ownerId])).toEqual([
    [2, "about-1"],
    [3, "about-2"],
    [4, "about-4"],
  ]);
});

test.each([
  ["", ""],
  [undefined, ""],
  [" https://quorvi.test/logo.png ", "https://quorvi.test/logo.png"],
])("%j isn't uploaded", async (value, kept) => {
  const stored = await uploadStoreMediaValue({ ...place(), value, kind: "logo" });
  expect(stored).toEqual({ value: kept, asset: null, uploaded: false });
});

// The three cases fail while the text is decoded, before the file service is loaded: 6 MiB is over
// a logo's 5, the second has no bytes, and the third isn't base64.
test.each([
  ["too heavy", () => pictureOf(6 * 1_048_576), /demasiado pesada/],
  ["empty", () => pictureOf(0), /vacia/],
  ["broken", () => "data:image/png;base64,%%%", /formato no compatible/],
])("a logo that is %s isn't uploaded, and the person learns why", async (_, makeValue, message) => {
  // Should the upload succeed by mistake, catch passes the stored value through, and the match
  // fails on an object that isn't text.
  const upload = uploadStoreMediaValue({ ...place(), value: makeValue(), kind: "logo" });
  expect(await upload.catch(getStoreMediaUploadErrorMessage)).toMatch(message);
});

// The SDK's own sentences start with "Firebase " and give way to the fallback, as does a missing
// error. Another message without a known sign is shown unchanged.
test.each([
  [{ code: "storage/unauthorized", message: "…" }, /^No tienes permiso/],
  [new Error("User does not have permission to access 'x'"), /^No tienes permiso/],
  [new Error("store-media-ownership-not-ready"), /preparando permisos/],
  [new Error("Sin conexión a internet."), /^Sin conexión a internet\.$/],
  [
    new Error(
      "Firebase Storage: Max retry time for operation exceeded, please try again. (storage/retry-limit-exceeded)",
    ),
    /^No se pudo guardar la tienda$/,
  ],
  [undefined, /^No se pudo guardar la tienda$/],
])("%o reads as a sentence", (error, message) => {
  expect(getStoreMediaUploadErrorMessage(error, "No se pudo guardar la tienda")).toMatch(message);
});
