/*
 * Runs the directory's reads against a test backend, with entries and stores written straight into
 * its database. The tests share that backend and nothing is removed between them, so the accounts
 * of earlier tests are still there later. The last test relies on this and expects "marta" from
 * the first one.
 */
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import type { PlainRecord } from "../../../backend/firestore/values";
import { PlainDocuments } from "../../../backend/plainDocuments";
import { withStore } from "../../../backend/testing/storeData";
import { getDeveloperClientRowKey } from "../../core/rules/directoryRows";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { listAccountRows } from "./accountRows";

vi.stubEnv("VITE_DEVELOPER_EMAILS", "ana@quorvi.test");
const { backend } = await openTestShop();
/**
 * Imported dynamically, because a static import would be evaluated before the stubbed variable and
 * the opened shop above.
 */
const { findAccount, refreshDeveloperDirectory } = await import("./accountDirectory");

/**
 * The uid becomes the document id, so an entry's own fields can claim something else, as the
 * second test needs.
 */
const addEntry = (uid: string, entry: PlainRecord) =>
  backend.database.change((draft) => new PlainDocuments(draft, "").set("developer_clients", uid, entry));

test("a refresh finds each store as it is, whatever the directory remembers", async () => {
  // The entry remembers a store "old" that the account's stores collection doesn't contain.
  await addEntry("marta", {
    email: "marta@quorvi.test",
    createdAt: "2026-01-01",
    storesSummary: [{ storeId: "old", name: "La de antes" }],
  });
  await withStore(backend, "marta", (account) =>
    account.set("stores", "dulces", { name: "Dulces Marta", catalogVerificationStatus: "pending_review" }),
  );
  const stores = [{ storeId: "dulces", name: "Dulces Marta", catalogVerificationStatus: "pending_review" }];
  // A count of 1 shows that the stores read from the account replace the remembered list and
  // aren't added to it.
  const found = { uid: "marta", storeId: "dulces", storeName: "Dulces Marta", storesCount: 1, storesSummary: stores };
  expect(await refreshDeveloperDirectory()).toMatchObject([found]);
  expect(await findAccount(" Marta@quorvi.test")).toMatchObject(found);
  expect(await findAccount("nadie@quorvi.test")).toBeNull();
});

test("what a client writes into the directory stays theirs, and closes the page for nobody", async () => {
  // Each field tries something different: another account's uid, ids that contain slashes, a
  // foreign row key, and objects or arrays where a text belongs. Only the store "luna" is usable.
  await addEntry("eva", {
    uid: "marta",
    id: "marta",
    email: "eva@quorvi.test",
    name: { first: "Eva" },
    storeId: "../../marta",
    developerStoreRowKey: "marta:dulces",
    store: { id: "luna/public" },
    storesSummary: ["x", null, { storeId: "a/b" }, { storeId: "luna", name: ["La Luna"] }],
  });
  // Without an "@" the text is taken as a document id. This account has no stores of its own, so
  // the entry's list is used.
  const account = await findAccount("eva");
  const rows = listAccountRows(account ? [account] : []);
  // The key starts with the document id "eva" although the entry says "marta", and the three
  // useless items of the list give no rows.
  expect(rows.map(getDeveloperClientRowKey)).toEqual(["eva:luna"]);
  const text = expect.any(String);
  expect(rows).toMatchObject([{ uid: "eva", email: "eva@quorvi.test", name: text, storeName: text }]);
});

test("who waits for a review comes first, then the newest, and nobody without an address pushes them out", async () => {
  // These 130 are more than the limit of 120, have the newest date and wait for a review, so they
  // would fill both queries if the empty address didn't exclude them.
  const invented = Array.from({ length: 130 }, (_, index) =>
    addEntry(`a${index}`, { email: "", createdAt: "2027-01-01", storeId: "s1", awaitsReview: true }),
  );
  await Promise.all(invented);
  await addEntry("luis", { email: "luis@quorvi.test", createdAt: "2026-02-01" });
  await addEntry("rosa", { email: "rosa@quorvi.test", createdAt: "2025-01-01", awaitsReview: true });
  const found = await refreshDeveloperDirectory();
  // Both queries find "rosa", but joining by document id lists her once, at her first place. By
  // date "luis" comes before "marta". The entry of "eva" has neither a date nor the review mark,
  // so neither query returns her.
  expect(found.map(({ uid }) => uid)).toEqual(["rosa", "luis", "marta"]);
});
