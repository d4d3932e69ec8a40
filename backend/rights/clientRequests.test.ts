/*
 * Runs a backend and sends it requests through Firebase's own client libraries, to see which kinds
 * of session get through. `beforeAll` connects one client for each session, and the two tables of
 * tests share these clients. For each row, `findAllowed` repeats one request as each session in
 * turn, and the row passes when the sessions that succeeded equal its list. Since one attempt may
 * change what the next one meets, each table has its own `prepare` that puts the starting state
 * back. The last test connects a client of its own, because it founds a store in a new anonymous
 * account.
 */
import { signInAnonymously } from "firebase/auth";
import {
  doc,
  documentId,
  getCountFromServer,
  getDocFromServer,
  getDocsFromServer,
  query,
  setDoc,
  where,
} from "firebase/firestore";
import { httpsCallable } from "firebase/functions";
import { getBytes, listAll, ref, updateMetadata, uploadBytes, uploadBytesResumable } from "firebase/storage";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { writeDocument } from "../firestore/documents";
import { encodeFields, type PlainRecord } from "../firestore/values";
import { accountDataPath } from "../plainDocuments";
import { type Backend, startBackend } from "../startBackend";
import { type Client, connectClient } from "../testing/connectClient";
import { letDeviceIn } from "../testing/letDeviceIn";
import { shopCollection } from "../testing/shopCollection";
import { withStore } from "../testing/storeData";
import { watch } from "../testing/watch";

// The test of `testing/accessTable` covers records and files. Here are the other requests that a client can make.

/**
 * Everybody who can reach the backend. The owner has two stores, "s1" and "s2"; the tests only touch what belongs to
 * "s1".
 */
const SESSIONS = [
  ...(["nobody", "nameless", "stranger", "owner", "deviceHere", "deviceElsewhere", "deviceEverywhere"] as const),
  ...(["devicePutOut", "deviceWithoutProfile"] as const),
];
type Session = (typeof SESSIONS)[number];

/**
 * `findAllowed` collects names in the order of `SESSIONS`, and `toEqual` compares arrays in order.
 * So these lists must follow that order too: "owner" before "deviceHere" before
 * "deviceEverywhere".
 */
const OWNER: Session[] = ["owner"];
const EVERYWHERE: Session[] = ["owner", "deviceEverywhere"];
const STORE: Session[] = ["owner", "deviceHere", "deviceEverywhere"];

let backend: Backend;
/**
 * Empty until `beforeAll` has run. Whatever runs while the tests are still being declared must not
 * read a client from it yet.
 */
const clients = {} as Record<Session, Client>;

beforeAll(async () => {
  backend = await startBackend({ port: 0 });
  for (const session of SESSIONS) {
    const hasName = session === "stranger" || session === "owner";
    const client = await connectClient(backend, hasName ? { email: `${session}@quorvi.test` } : {});
    // "nobody" stays without any account, so that requests without a session are covered too. Its
    // `uid` below becomes "".
    if (!hasName && session !== "nobody") await signInAnonymously(client.auth);
    clients[session] = { ...client, uid: client.auth.currentUser?.uid ?? "" };
  }
  const { uid } = clients.owner;
  await withStore(backend, uid, (account) => {
    for (const id of ["s1", "s2"]) account.set("stores", id, { name: id });
  });
  // The devices share this profile, so that they differ only in the store they are let into, and a
  // refusal can't come from a weaker role.
  const luis = { id: "luis", storeId: "s1", role: "master" };
  const letIn = (session: Session, storeId: string | null, profile = luis) =>
    letDeviceIn(backend, { ownerUid: uid, deviceUid: clients[session].uid, storeId, profile });
  await letIn("deviceHere", "s1");
  await letIn("deviceElsewhere", "s2");
  await letIn("deviceEverywhere", null);
  const putOut = await letIn("devicePutOut", "s1");
  await putOut();
  // The profile is deleted only after the device was let in. What remains is a device whose
  // admission names a profile that is gone, and the tables expect it to be refused like a
  // stranger.
  await letIn("deviceWithoutProfile", "s1", { ...luis, id: "gone" });
  await withStore(backend, uid, (account) => account.delete("profiles", "gone"));
});
afterAll(() => backend.close());

type Attempt = (client: Client, session: Session) => Promise<unknown>;

/** Lets each session try, and returns those that succeeded. `prepare` undoes what the previous one did. */
async function findAllowed(attempt: Attempt, prepare: () => Promise<unknown>): Promise<Session[]> {
  // The sessions take turns instead of running at once, because they work on the same documents
  // and files.
  const allowed: Session[] = [];
  for (const session of SESSIONS) {
    await prepare();
    // Only a refusal for lack of rights counts as "not allowed". Another error, such as a missing
    // document or a broken request, fails the test here, since it would otherwise pass for a
    // correct refusal. The pattern isn't anchored, so it also matches the code
    // "functions/permission-denied" of a callable function.
    await attempt(clients[session], session).then(
      () => allowed.push(session),
      ({ code }) => expect(code).toMatch(/permission-denied|storage\/unauthorized/),
    );
  }
  return allowed;
}

describe("documents", () => {
  // Reads the owner's `uid` only when called: the body of `describe` runs before `beforeAll`, when
  // there is no owner yet.
  const listOf = (client: Client, name: string) => shopCollection(client, name, clients.owner.uid);
  const sale = (client: Client, id = "sold") => doc(listOf(client, "sales"), id);
  const payment = (client: Client, saleId = "sold") => doc(sale(client, saleId), "pagos", "first");
  const ofStore = (client: Client, storeId: string) => query(listOf(client, "sales"), where("storeId", "==", storeId));
  const named = (client: Client, ...ids: string[]) => query(ofStore(client, "s1"), where(documentId(), "in", ids));
  const phone = (client: Client, id = "phone") => doc(listOf(client, "notification_tokens"), id);
  const reachedAs = ({ uid }: Client) => ({ storeId: "s1", userId: uid });
  // A listener reports a refusal through `end` instead of rejecting. Whichever comes first
  // decides, the first answer or the end, and a refusal is thrown so that `findAllowed` sees it
  // like that of other requests.
  const listen = async (client: Client, storeId: string) => {
    const { until, end } = watch(ofStore(client, storeId));
    const refusal = await Promise.race([until(() => true).then(() => undefined), end]);
    if (refusal) throw refusal;
  };

  /** Sells through the function that also takes the goods from stock. */
  const sell = ({ functions }: Client, id: string, data: object) =>
    httpsCallable(
      functions,
      "inventoryCommitMutation",
    )({
      ownerUid: clients.owner.uid,
      idempotencyKey: id,
      inventoryDeltas: [],
      writes: [{ collectionName: "sales", id, mode: "set", data }],
    });

  // Writes straight into the database, so the starting state doesn't depend on the rights under
  // test. The payment names "s2" although its sale belongs to "s1": "deviceHere" must reach it and
  // "deviceElsewhere" must not, which shows that the record above decides and not the payment's
  // own field.
  const prepare = () => {
    const ownerUid = clients.owner.uid;
    const path = accountDataPath(ownerUid);
    const documents: Record<string, PlainRecord> = {
      [`${path}sales/sold`]: { storeId: "s1", total: 10 },
      [`${path}notification_tokens/phone`]: { storeId: "s1", userId: ownerUid },
      [`${path}sales/sold/pagos/first`]: { storeId: "s2", amount: 10 },
      "public_catalogs/faro": { ownerUid, storeId: "s1" },
    };
    return backend.database.change((draft) => {
      for (const [name, record] of Object.entries(documents)) writeDocument(draft, name, encodeFields(record));
    });
  };

  // Below a sale that doesn't exist, no store can be read from it, so a device of one store is
  // refused even when its payment names "s1". The sales use the session as their id, with "-2" in
  // the second row, because `prepare` doesn't remove them and no id or key may come twice.
  test.each<[what: string, attempt: Attempt, allowed: Session[]]>([
    ["read a record of the store", (client) => getDocFromServer(sale(client)), STORE],
    ["read below it", (client) => getDocFromServer(payment(client)), STORE],
    ["write below it", (client) => setDoc(payment(client), { storeId: "s2" }), STORE],
    ["write below one that isn't there", (client) => setDoc(payment(client, "none"), { storeId: "s1" }), EVERYWHERE],
    ["ask for several by their names", (client) => getDocsFromServer(named(client, "sold")), STORE],
    ["ask so where one isn't there", (client) => getDocsFromServer(named(client, "sold", "none")), EVERYWHERE],
    ["count the store's records", (client) => getCountFromServer(ofStore(client, "s1")), STORE],
    ["follow them", (client) => listen(client, "s1"), STORE],
    ["be reached in another's place", (client) => setDoc(phone(client), reachedAs(clients.owner)), OWNER],
    ["write below what buyers read", ({ db }) => setDoc(doc(db, "public_catalogs/faro/notes/1"), {}), STORE],
    ["sell in the store", (client, session) => sell(client, session, { storeId: "s1" }), STORE],
    ["sell in none", (client, session) => sell(client, `${session}-2`, {}), EVERYWHERE],
  ])("may %s", async (_, attempt, allowed) => {
    expect(await findAllowed(attempt, prepare)).toEqual(allowed);
  });
});

describe("files", () => {
  const INVOICE = "supplierInvoices/s1/2025/acme/p1/factura.pdf";
  const COVER = "premiumStores/s1/brand/cover/a.webp";
  const PHOTO = "inventoryMedia/s1/products/tea/product/main/img-0.webp";
  const bytes = new Uint8Array([1, 2, 3]);
  const metadata = () => ({ contentType: "image/webp", customMetadata: { ownerUid: clients.owner.uid } });
  const send = ({ storage }: Client, path: string) => uploadBytes(ref(storage, path), bytes, metadata());
  // Listing leaves out what the session may not find instead of failing, so an empty list is
  // turned into a refusal here. For the invoice it lists "supplierInvoices/s1/2025/acme/p1".
  const findBeside = async ({ storage }: Client, path: string) => {
    const { items } = await listAll(ref(storage, path.slice(0, path.lastIndexOf("/"))));
    if (items.length === 0) throw { code: "storage/unauthorized" };
  };

  // Uploading again also restores the type "image/webp", which the row that describes the photo
  // anew changes to "image/png".
  const prepare = () => Promise.all([INVOICE, PHOTO, COVER].map((path) => send(clients.owner, path)));

  test.each<[what: string, attempt: Attempt, allowed: Session[]]>([
    ["read a private file of the store", ({ storage }) => getBytes(ref(storage, INVOICE)), STORE],
    ["take its place", (client) => send(client, PHOTO), STORE],
    ["describe it anew", ({ storage }) => updateMetadata(ref(storage, PHOTO), { contentType: "image/png" }), STORE],
    [
      "add one without an account",
      ({ storage }) => uploadBytes(ref(storage, `${PHOTO}.webp`), bytes, { contentType: "image/webp" }),
      [],
    ],
    ["call a page a picture", ({ storage }) => updateMetadata(ref(storage, PHOTO), { contentType: "text/html" }), []],
    [
      "add one in pieces",
      async ({ storage }, session) => {
        // An upload task can be awaited but isn't a full `Promise`, which `Attempt` asks for,
        // hence the async function around it. The session in the name gives each one a new file to
        // add.
        await uploadBytesResumable(ref(storage, `supplierInvoices/s1/${session}.pdf`), bytes, metadata());
      },
      STORE,
    ],
    ["add one for a store that isn't there", (client) => send(client, "storeMedia/s3/public/logo/main/a.png"), []],
    ["find it in a list", (client) => findBeside(client, INVOICE), STORE],
    ["open a page's picture by its address", ({ storage }) => getBytes(ref(storage, COVER)), [...SESSIONS]],
    ["find in a list what everybody may open", (client) => findBeside(client, COVER), STORE],
  ])("may %s", async (_, attempt, allowed) => {
    expect(await findAllowed(attempt, prepare)).toEqual(allowed);
  });
});

test("who has no name may found a store, and neither publishes anything nor lets in who could", async () => {
  const { auth, db, storage, functions, close } = await connectClient(backend);
  const { uid: ownerUid } = (await signInAnonymously(auth)).user;
  const store = { name: "Revisión", businessType: "store" };
  // The store has to exist before the catalog is tried. A catalog whose store is missing is
  // refused anyway, and the refusal below would then say nothing about the missing name.
  await httpsCallable(functions, "accountStoreCreate")({ storeId: "s9", store });
  const catalog = { ownerUid, storeId: "s9", status: "published" };
  const refusal = { code: "permission-denied" };
  await expect(setDoc(doc(db, "public_catalogs", "banco"), catalog)).rejects.toMatchObject(refusal);
  const send = (path: string) =>
    uploadBytes(ref(storage, path), new Uint8Array(1), { contentType: "image/png", customMetadata: { ownerUid } });
  for (const path of ["inventoryMedia/s9/a.png", "storeMedia/s9/public/logo/a.png"]) {
    await expect(send(path), path).rejects.toMatchObject({ code: "storage/unauthorized" });
  }
  // The same account may still add a private file to this store, so the two refusals above come
  // from where the files would lie.
  await send("supplierInvoices/s9/a.png");
  const invite = httpsCallable(functions, "profileInviteCreateQrSession");
  // Compares the message instead of the code, so that a refusal for another reason doesn't pass.
  await expect(invite({ storeId: "s9", adminProfileId: "p1" })).rejects.toThrow("entra con tu cuenta de Google");
  await close();
});
