import { readFileSync } from "node:fs";
import { afterAll, beforeAll, expect, test } from "vitest";
import { nameMakers } from "../../../scripts/site/nameMakers";
import { createIdToken } from "../../auth/tokens";
import { accountDataPath } from "../../plainDocuments";
import { findFaults, listRecordCases, openShop, ownerOf, uidOf } from "./accessCases";
import { type Visitor, type VisitorName, visitorNames, visitors } from "./accessTable";
import { type FileCase, listFileCases } from "./fileCases";
import { type FirestoreEmulator, findFirestoreEmulator } from "./firestoreEmulator";
import { change, type FirestoreRequest, read, remove, write } from "./firestoreRequests";

/**
 * Checks that `firestore.rules` and `storage.rules`, which a deployed project gets, agree with the table. Undefined if
 * there is no emulator here.
 */
let emulator: FirestoreEmulator | undefined;

beforeAll(async () => {
  emulator = await findFirestoreEmulator();
  if (!emulator) console.info("Google's Firestore emulator isn't here: the rules of a deployed project weren't asked.");
});
afterAll(() => emulator?.stop());

const LIMIT_MS = 900_000;
/**
 * Each request takes a hundredth of a second on a machine that runs all other tests, too. So all cases are tried only
 * if somebody has set up an emulator for it.
 */
const isShort = !process.env.FIRESTORE_EMULATOR_HOST;

function tokenOf(name: VisitorName): string | undefined {
  const { provider, email }: Visitor = visitors[name];
  return provider && createIdToken({ uid: uidOf(name), provider, email, createdAt: 0, lastLoginAt: 0 });
}

/** Reads the rules as a project gets them. */
const readRules = (file: string) =>
  nameMakers(readFileSync(file, "utf8"), ["someone@quorvi.test", visitors.maker.email]);

/** The owner of the shop that the visitor "stranger" uses. Here this owner is signed in without a name. */
const nameless = ownerOf("stranger");
const namelessToken = createIdToken({ uid: nameless, provider: "anonymous", createdAt: 0, lastLoginAt: 0 });

test("a store's records are for whom the table names, and for nobody else", { timeout: LIMIT_MS }, async (context) => {
  if (!emulator) return context.skip();
  const { isAllowed, begin } = emulator;
  const { cases, documents } = listRecordCases({ isShort });
  const sales = `${accountDataPath(ownerOf("clerk"))}sales/`;
  await begin(readRules("firestore.rules"), { ...documents, [`${sales}sold`]: { storeId: "s1", total: 9 } });
  expect(await findFaults(cases, ({ request, visitor }) => isAllowed(request, tokenOf(visitor)))).toEqual([]);

  // People write their own entry in the directory of Quorvi's staff, but can't approve it there.
  const entry = `developer_clients/${uidOf("owner")}`;
  const approved = { catalogVerificationStatus: "approved" };
  const entries = [write([entry, approved]), write([entry, { name: "Ana" }]), change(entry, approved)];
  const answers: boolean[] = [];
  for (const request of entries) answers.push(await isAllowed(request, tokenOf("owner")));
  expect(answers).toEqual([false, true, false]);

  // An address counts only if Google has verified it. Otherwise anybody could claim to have it.
  const { email } = visitors.maker;
  const claimed = { uid: "claims", provider: "google.com", email, createdAt: 0, lastLoginAt: 0 } as const;
  const reads = [true, false].map((isEmailVerified) =>
    isAllowed(read(entry), createIdToken({ ...claimed, isEmailVerified })),
  );
  expect(await Promise.all(reads)).toEqual([true, false]);

  // A clerk can't add a copy in the place of somebody's sale.
  const sell = (id: string) => isAllowed(write([sales + id, { storeId: "s1", total: 1 }]), tokenOf("clerk"));
  expect([await sell("sale-sold"), await sell("sale-new")]).toEqual([false, true]);

  // An owner without a name can keep a store, but can't publish it.
  const store = write([`${accountDataPath(nameless)}stores/first`, { name: "Faro" }]);
  expect(await isAllowed(store, namelessToken)).toBe(true);
  const catalog = write(["public_catalogs/of-nameless", { ownerUid: nameless, storeId: "s1" }]);
  expect(await isAllowed(catalog, namelessToken)).toBe(false);
});

/**
 * There is no emulator for Storage apart from Firebase's own tools, but its rules are written in Firestore's language.
 * So Firestore's emulator checks them with documents in place of files, whose fields hold what is known of a file.
 */
const toFirestoreRules = (storageRules: string) =>
  storageRules
    .replace("service firebase.storage", "service cloud.firestore")
    .replace("match /b/{bucket}/o", "match /databases/{database}/documents")
    .replace(/firestore\.(get|exists)/g, "$1")
    .replace(/file\.metadata/g, "file.data.metadata")
    .replace(/request\.resource\.(contentType|size)/g, "request.resource.data.$1");

const describeFile = (path: string, ownerUid: string) => ({
  contentType: path.startsWith("catalog") ? "application/json" : "image/webp",
  size: 1,
  metadata: { ownerUid },
});

const toRequest = ({ use, path, ownerUid }: FileCase): FirestoreRequest =>
  ({
    read: read(path),
    add: write([path, describeFile(path, ownerUid)]),
    replace: change(path, { size: 2 }),
    remove: remove(path),
  })[use];

test("so are its files", { timeout: LIMIT_MS }, async (context) => {
  if (!emulator) return context.skip();
  const { isAllowed, begin } = emulator;
  const cases = listFileCases({ isShort });
  const files = cases
    .filter(({ use }) => use !== "add")
    .map(({ path, ownerUid }) => ({ [path]: describeFile(path, ownerUid) }));
  const shops = visitorNames.map((name) => openShop(name, true));
  await begin(toFirestoreRules(readRules("storage.rules")), Object.assign({}, ...shops, ...files));
  expect(await findFaults(cases, (file) => isAllowed(toRequest(file), tokenOf(file.visitor)))).toEqual([]);

  for (const [path, isOpen] of [
    ["inventoryMedia/s1/products/of-nameless", false],
    ["storeMedia/s1/public/logo/main/of-nameless", false],
    [`catalog-snapshots/catalog-of-${nameless}/2026/of-nameless`, false],
    ["supplierInvoices/s1/2025/of-nameless", true],
  ] as const) {
    expect(await isAllowed(write([path, describeFile(path, nameless)]), namelessToken), path).toBe(isOpen);
  }

  // Nobody can put a page among a catalog's files, or take over another account's photo.
  const catalog = `catalog-snapshots/catalog-of-${ownerOf("owner")}/2026/page`;
  const page = write([catalog, { contentType: "text/html", metadata: {} }]);
  expect(await isAllowed(page, tokenOf("owner"))).toBe(false);
  // The online store's pictures can't be larger than its pages can bear.
  for (const [path, size, isOpen] of [
    ["brand/logo/home/a", 1_048_576, true],
    ["brand/logo/home/b", 1_048_577, false],
    ["brand/cover/home/a", 3_145_728, true],
    ["seo/og/home/a", 2_097_153, false],
    ["home/main/a/b", 1, false],
  ] as const) {
    const name = `premiumStores/s1/${path}`;
    const picture = { ...describeFile(name, ownerOf("owner")), size };
    expect(await isAllowed(write([name, picture]), tokenOf("owner")), path).toBe(isOpen);
  }
  // A file can't be larger than any store needs. Whoever looks for a deleted file is told that it is gone.
  const invoice = "supplierInvoices/s1/2026/new";
  for (const [size, isOpen] of [
    [12 * 1_048_576, true],
    [12 * 1_048_576 + 1, false],
  ] as const) {
    const file = { ...describeFile(invoice, ownerOf("owner")), size };
    expect(await isAllowed(write([invoice, file]), tokenOf("owner")), String(size)).toBe(isOpen);
  }
  for (const path of [`${invoice}-gone`, "storeMedia/s1/verification/front/main/gone"]) {
    expect(
      [await isAllowed(read(path), tokenOf("clerk")), await isAllowed(remove(path), tokenOf("clerk"))],
      path,
    ).toEqual([true, true]);
    expect(await isAllowed(read(path), undefined), path).toBe(false);
  }
  const photo = cases.find(({ visitor, use }) => visitor !== "owner" && use === "replace")?.path ?? "";
  const takenOver = write([photo, describeFile(photo, ownerOf("owner"))]);
  expect(await isAllowed(takenOver, tokenOf("owner"))).toBe(false);
});
