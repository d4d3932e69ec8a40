/*
 * Uploads pictures to a backend started for these tests, to check progress, refusals and the loss
 * of the network. The setup signs Ana in and gives her the store "cafe", whose folder all uploads
 * go to. The last test cuts the connections of the shared backend, so it has to restore them.
 */
import { GoogleAuthProvider, signInWithCredential } from "firebase/auth";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { type Backend, startBackend } from "../../../backend/startBackend";
import { withStore } from "../../../backend/testing/storeData";
import { switchesOf } from "../../../backend/testing/switches";
import { uploadWithProgress } from "./resumableUpload";

let backend: Backend;
let ownerUid: string;

beforeAll(async () => {
  backend = await startBackend({ port: 0 });
  // Set before backendAuth is imported below, so that settings read while it loads can already
  // point to this backend.
  vi.stubEnv("VITE_LOCAL_BACKEND_URL", backend.url);
  const { backendAuth } = await import("./backendAuth");
  const identity = JSON.stringify({ sub: "ana", email: "ana@quorvi.test", name: "Ana", email_verified: true });
  ownerUid = (await signInWithCredential(backendAuth, GoogleAuthProvider.credential(identity))).user.uid;
  await withStore(backend, ownerUid, (account) => account.set("stores", "cafe", { name: "Café" }));
});
afterAll(() => backend.close());

function send(bytes: number, { folder = "brand/cover", type = "image/webp" } = {}) {
  const percents: number[] = [];
  // The upload is returned unawaited, together with a list that goes on filling; read the
  // percentages only once the upload has ended.
  const upload = uploadWithProgress({
    path: `premiumStores/cafe/${folder}/${bytes}.webp`,
    file: new Blob([new Uint8Array(bytes)]),
    metadata: { contentType: type, customMetadata: { ownerUid } },
    onProgress: ({ percent }) => void percents.push(percent),
  });
  return { upload, percents };
}

test("a cover arrives in parts, and its address opens it to whoever has no account", async () => {
  const { upload, percents } = send(2_000_000);
  const answer = await fetch(await upload);
  expect([answer.status, (await answer.arrayBuffer()).byteLength]).toEqual([200, 2_000_000]);
  // Comparing with a sorted copy shows that progress never goes backwards.
  expect(percents).toEqual([...percents].sort((one, other) => one - other));
  expect([percents.length > 2, percents.at(-1)]).toEqual([true, 100]);
});

// The first size is one byte above 3 MiB: 3 × 1,048,576 = 3,145,728. The other two are tiny, so
// only the folder or the type can be the cause.
test.each([
  ["heavier than covers may be", 3_145_729, {}],
  ["in a folder of no kind", 3, { folder: "home" }],
  ["that is a page", 3, { type: "text/html" }],
])("the cloud refuses a picture %s", async (_, bytes, place) => {
  await expect(send(bytes, place).upload).rejects.toMatchObject({ code: "storage/unauthorized" });
});

test("a network that is lost on the way ends an upload after half a minute, and says so", async () => {
  await switchesOf(backend).dropConnections();
  // Only these two timers are faked; the rest of the clock stays real for the work that goes on
  // around the upload.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const fail = vi.fn();
  send(3).upload.catch(fail);
  // Moves the clock in steps of ten seconds until the error shows, because the upload first has to
  // load its service before its limit of 30 seconds starts to run.
  await vi.waitFor(async () => {
    await vi.advanceTimersByTimeAsync(10_000);
    expect(String(fail.mock.lastCall)).toContain("Sin conexión a internet.");
  });
  vi.useRealTimers();
  await switchesOf(backend).restoreConnections();
});
