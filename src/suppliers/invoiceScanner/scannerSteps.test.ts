/*
 * Drives the scanner's steps in the order a person takes them, from a draft through its review and
 * the association to the applied invoice, and reads the outcome from the scanner's store and from
 * a local backend. One backend and one signed-in account serve the whole run. Only the product is
 * written anew before each test; purchases and originals of earlier tests stay. That is why
 * originals are compared with a count taken beforehand, and why invoices are numbered so that no
 * two are alike.
 */
import { GoogleAuthProvider, signInWithCredential } from "firebase/auth";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { type Backend, startBackend } from "../../../backend/startBackend";
import { withStore } from "../../../backend/testing/storeData";
import { switchesOf } from "../../../backend/testing/switches";
import type { InvoiceScanClient } from "../../core/backend/invoiceScanClient";
import { getInvoiceReference } from "../invoiceReader/fingerprint";
import { toConfirmedInvoiceDraft } from "../invoiceReader/invoiceDraft";
import {
  applyReviewedInvoice,
  changeApplication,
  changeMapping,
  confirmInvoiceReview,
  deleteCurrentInvoiceOriginal,
} from "./application/applicationSteps";
import {
  deleteInvoiceOriginal,
  loadMoreInvoiceOriginals,
  toggleInvoiceOriginalsHistory,
} from "./originals/historySteps";
import { beginInvoiceReview, cancelInvoiceReview, improveWithCloudOcr, noteReviewEdit } from "./review/reviewInvoice";
import type { InvoiceScannerPanelProps } from "./scannerPanel";
import { getScannerStage } from "./scannerState";
import { createTestDraft, createTestProduct, createTestScannerShell, openTestScanner } from "./testing/openTestScanner";

/**
 * These are filled in `beforeAll`, so they may only be read inside tests, hooks or functions that
 * those call.
 */
let backend: Backend;
let backendClient: InvoiceScanClient;
let accountOwnerUid: string;

beforeAll(async () => {
  backend = await startBackend({ port: 0 });
  // The address has to be set before the imports below, so that a module that reads it while it
  // loads finds this backend. With imports at the top of the file, the modules would load first.
  vi.stubEnv("VITE_LOCAL_BACKEND_URL", backend.url);
  const { backendAuth } = await import("../../core/backend/backendAuth");
  const { callableClientSettings } = await import("../../core/backend/callableClientSettings");
  const { createInvoiceScanClient } = await import("../../core/backend/invoiceScanClient");
  backendClient = createInvoiceScanClient(callableClientSettings);
  // The local backend takes plain JSON as the identity token. The uid that the sign-in returns
  // then owns the store, the supplier and the product.
  const identity = JSON.stringify({ sub: "ana", email: "ana@quorvi.test", name: "Ana", email_verified: true });
  accountOwnerUid = (await signInWithCredential(backendAuth, GoogleAuthProvider.credential(identity))).user.uid;
  await withStore(backend, accountOwnerUid, (account) => {
    account.set("stores", "s1", { name: "Sol" });
    account.set("suppliers", "granos", { storeId: "s1", name: "Granos SAS" });
  });
});
afterAll(() => backend.close());
// Puts the stock back to 5, so a test that buys 2 units ends at 7 whatever ran before it.
beforeEach(() =>
  withStore(backend, accountOwnerUid, (account) => {
    account.set("inventory", "rice", { storeId: "s1", ...createTestProduct({}) });
  }),
);

/**
 * Gives undefined when the product is missing, despite the cast.
 */
const readStock = () =>
  withStore(backend, accountOwnerUid, (account) => account.get("inventory", "rice")?.stock as number);
/**
 * Only the next call of the function fails, so a second try in the same test gets through. The
 * message looks like a code that the table of texts doesn't know, so the person reads the fallback
 * of the step.
 */
const failNext = (functionName: string) =>
  switchesOf(backend).failNextCall({ functionName, status: "UNAVAILABLE", message: "invoice_scanner_down" });
/**
 * Counts originals of any status, so a file that was sent twice shows up even if one of the two
 * was deleted afterwards.
 */
const countOriginals = async () => (await backendClient.listSources({ ...scope(), pageSize: 25 })).sources?.length;
/**
 * Counts only what is still active. An original that was deleted drops out, even if the backend
 * goes on listing it.
 */
const listActive = async () => {
  const { sources = [] } = await backendClient.listSources<{ status: string }>({ ...scope(), pageSize: 25 });
  return sources.filter(({ status }) => status === "active").length;
};
/**
 * A function, because the uid is known only after the sign-in. An object built while the module
 * loads would hold undefined.
 */
const scope = () => ({ storeId: "s1", accountOwnerUid, ownerUid: accountOwnerUid, profileId: "ana" });

/**
 * Shared by the whole file and never reset, since the backend keeps the purchases of earlier tests
 * too.
 */
let invoices = 0;
/** Each call returns a different invoice, since the store buys an invoice only once. */
const readInvoice = (changes: Parameters<typeof createTestDraft>[0] = {}) => {
  invoices += 1;
  // The third invoice gets 63 zeros and a 3 as its fingerprint, and the number FE-3. The given
  // changes are spread last, so a test can still override either.
  const fingerprint = String(invoices).padStart(64, "0");
  return createTestDraft({ fingerprint, documentNumber: `FE-${invoices}`, ...changes });
};

/**
 * Each call makes a scanner with a state of its own on the same account. `read` returns the state
 * of the moment, so a value that was taken from it earlier doesn't follow later steps.
 */
function openScanner(changes: Partial<InvoiceScannerPanelProps> = {}) {
  const shell = createTestScannerShell({ backendClient, accountOwnerUid, ...changes });
  const scanner = openTestScanner(shell);
  return { scanner, shell, read: scanner.store.getState, stage: () => getScannerStage(scanner.store.getState()) };
}

type OpenScanner = ReturnType<typeof openScanner>;

/**
 * Confirms the draft from the store rather than the one passed in, because beginning a review may
 * change it, as it does with the direction of a credit note.
 */
async function review({ scanner, read }: OpenScanner, draft = readInvoice()) {
  beginInvoiceReview(scanner, draft);
  await confirmInvoiceReview(scanner, toConfirmedInvoiceDraft(read().draft ?? draft));
}

/**
 * The first line is enough, as the drafts used here have a single one.
 */
const associate = ({ scanner }: OpenScanner) => changeMapping(scanner, 0, { associationConfirmed: true });

test("an invoice is looked through, finds its products and is bought; then its file may go", async () => {
  const onApplied = vi.fn();
  const open = openScanner({ onApplied });
  await review(open);
  expect(open.read().mappings).toMatchObject([{ productId: "rice", matchType: "exact" }]);
  // The product was found by its name, but nobody has confirmed it yet. Applying must therefore
  // leave the invoice at the association.
  await applyReviewedInvoice(open.scanner);
  expect(open.stage()).toBe("association");

  associate(open);
  changeApplication(open.scanner, { supplierId: "granos" });
  await applyReviewedInvoice(open.scanner);
  expect(open.read()).toMatchObject({ busy: "", error: "" });
  expect(open.stage()).toBe("applied");
  // The 5 units in stock and the 2 on the invoice.
  expect(await readStock()).toBe(7);
  const received = [expect.objectContaining({ productId: "rice" })];
  // The page gets the cloud's answer together with the goods that came in, which the device adds.
  expect(onApplied).toHaveBeenCalledWith({ ...open.read().result, received });

  await deleteCurrentInvoiceOriginal(open.scanner);
  expect(open.read().isOriginalDeleted).toBe(true);
  // The confirmed product is proposed again, even for a name that only the supplier uses.
  const next = openScanner({ inventory: [createTestProduct({ name: "Grano largo" })] });
  // The other name rules out a match by name, and a new scanner starts with learned associations
  // of its own. The match has to come from the one confirmation above, hence the count of 1.
  await review(next);
  expect(next.read().mappings).toMatchObject([{ productId: "rice", matchType: "learned", learnedConfirmations: 1 }]);
});

// The third case matters most: credit without a due date stays credit with an empty date, and
// doesn't fall back to paid.
test.each([
  { isOnCredit: false, dueDate: "", accounting: "paid" },
  { isOnCredit: true, dueDate: "2026-04-01", accounting: "credit" },
  { isOnCredit: true, dueDate: "", accounting: "credit" },
])("an invoice of which the file says %o begins as it is to be paid", async ({ accounting, ...credit }) => {
  const open = openScanner();
  await review(open, readInvoice(credit));
  expect(open.read().application).toMatchObject({ accounting, dueDate: credit.dueDate });
});

test("goods for a product that came back from a backup, and that the cloud had lost, are bought like others", async () => {
  // The cloud loses the product while the shell's inventory still has it, as after a restored
  // backup.
  await withStore(backend, accountOwnerUid, (account) => account.delete("inventory", "rice"));
  const open = openScanner({
    // The id is split off because it is the key of the record. The product must be stored before
    // the purchase is applied, or there would be no stock to raise from 5 to 7.
    onProductNeededInCloud: ({ id, ...product }) =>
      withStore(backend, accountOwnerUid, (account) => account.set("inventory", id, { ...product, storeId: "s1" })),
  });
  await review(open);
  associate(open);
  changeApplication(open.scanner, { supplierId: "granos" });
  await applyReviewedInvoice(open.scanner);
  expect(open.read()).toMatchObject({ error: "" });
  expect(await readStock()).toBe(7);
});

test("a photo of what was bought with its XML is refused, at the latest once its number is corrected", async () => {
  // The two tax ids differ in their dots and the check digit. The reference has to come out the
  // same for both, since the photo's fingerprint differs from that of the XML.
  const bought = readInvoice({ issuer: { name: "Granos", taxId: "900123456" } });
  const existingFingerprints = [bought.fingerprint, getInvoiceReference(bought)];
  const open = openScanner({ existingFingerprints });
  const photo = readInvoice({ issuer: { name: "Granos", taxId: "900.123.456-7" } });
  beginInvoiceReview(open.scanner, photo);
  // At first the photo has a number of its own, so beginning the review can't reveal the
  // duplicate. The correction gives it the number of the XML with a space for the hyphen, and only
  // the confirmation can notice.
  const corrected = { ...photo, documentNumber: bought.documentNumber.replace("-", " ") };
  await confirmInvoiceReview(open.scanner, toConfirmedInvoiceDraft(corrected));
  expect(open.stage()).toBe("review");
  expect(open.read().error).toMatch(/^Esta factura ya fue escaneada/);
});

test("a better reading and the confirmation need the file in the cloud, and it is sent once", async () => {
  const open = openScanner();
  // The fallback keeps the sum below a number if the answer has no list.
  const before = (await countOriginals()) ?? 0;
  beginInvoiceReview(open.scanner, readInvoice());
  await improveWithCloudOcr(open.scanner);
  expect(open.read()).toMatchObject({ cloud: "completed", cloudMessage: expect.stringMatching(/^Lectura mejorada/) });
  // This number comes from the backend's reading. The draft itself had the next number of the
  // counter.
  expect(open.read().draft?.documentNumber).toBe("FE-2041");
  const { original, draft } = open.read();
  await confirmInvoiceReview(open.scanner, toConfirmedInvoiceDraft(draft ?? readInvoice()));
  // The confirmation takes over the original that the better reading had already stored. A second
  // upload would make the count below rise by 2.
  expect(open.read().reviewed?.sourceId).toBe(original?.sourceId);
  expect(await countOriginals()).toBe(before + 1);
});

test("what somebody has begun to correct isn't read anew, and a cancelled invoice leaves no file", async () => {
  const open = openScanner();
  const before = await listActive();
  beginInvoiceReview(open.scanner, readInvoice());
  await improveWithCloudOcr(open.scanner);
  expect(await listActive()).toBe(before + 1);
  cancelInvoiceReview(open.scanner);
  expect(open.stage()).toBe("capture");
  // Cancelling returns to the capture at once, while the file is deleted in the background. The
  // count therefore has to be polled.
  await expect.poll(listActive).toBe(before);

  beginInvoiceReview(open.scanner, readInvoice());
  noteReviewEdit(open.scanner);
  expect(open.read().cloud).toBe("local-edited");
});

test("where the cloud fails, the invoice stays as it was, nothing of it lies there, and the person can try again", async () => {
  const open = openScanner();
  const before = await listActive();
  const draft = readInvoice();
  await failNext("invoiceScanCloudOcrFallback");
  beginInvoiceReview(open.scanner, draft);
  await improveWithCloudOcr(open.scanner);
  expect(open.read()).toMatchObject({ cloud: "failed", error: "No se pudo mejorar esta imagen.", original: null });
  // Compares the object itself, not its content: a new draft object would reset the editor and
  // discard what the person sees there.
  expect(open.read().draft).toBe(draft);

  // Now the registration of the file fails instead. The invoice must stay under review without an
  // active original, so that the same draft can be confirmed again below.
  await failNext("invoiceScanRegisterSource");
  await confirmInvoiceReview(open.scanner, toConfirmedInvoiceDraft(draft));
  expect(open.read().error).toBe("No fue posible finalizar el escaneo");
  expect(open.stage()).toBe("review");
  expect(await listActive()).toBe(before);
  await confirmInvoiceReview(open.scanner, toConfirmedInvoiceDraft(draft));
  expect(open.stage()).toBe("association");
});

test("a cart that can't be filled is said before anything counts as done, and trying again sells nothing twice", async () => {
  // Only the first attempt is rejected. Its code is in the table, so the person reads the text
  // about missing stock and not the fallback.
  const onPreparePosDraft = vi.fn().mockRejectedValueOnce(new Error("invoice-scanner-pos-insufficient-stock"));
  const open = openScanner({ onPreparePosDraft });
  await review(open, readInvoice({ direction: "outbound" }));
  associate(open);
  changeApplication(open.scanner, { mode: "prepare_pos" });
  await applyReviewedInvoice(open.scanner);
  // The cart is filled before the result is stored. Otherwise the invoice would count as applied
  // although its cart is missing.
  expect(open.stage()).toBe("association");
  expect(open.read().error).toMatch(/^No hay existencias suficientes/);
  await applyReviewedInvoice(open.scanner);
  expect(open.stage()).toBe("applied");
  expect(onPreparePosDraft).toHaveBeenCalledTimes(2);
  expect(onPreparePosDraft.mock.lastCall?.[0]).toMatchObject({
    draft: { lines: [{ quantity: 2 }] },
    mappings: [{ productId: "rice", createNewExplicit: false }],
  });
  // Preparing a cart moves no stock, so it is still 5 after two attempts.
  expect(await readStock()).toBe(5);
});

test("what a supplier credits begins as goods that leave, and never comes in", async () => {
  const open = openScanner();
  beginInvoiceReview(open.scanner, readInvoice({ documentType: "credit-note" }));
  const { draft } = open.read();
  expect(draft?.direction).toBe("outbound");
  // This draft is built afresh and lacks the outbound direction that the review had set. The
  // confirmation must check the direction again and refuse it.
  await confirmInvoiceReview(open.scanner, { ...createTestDraft(), documentType: "credit-note" });
  expect(open.stage()).toBe("review");
  expect(open.read().error).toMatch(/^Una nota crédito/);
});

test("a store that is a restaurant by now prepares no cart", async () => {
  const open = openScanner();
  await review(open, readInvoice({ direction: "outbound" }));
  associate(open);
  changeApplication(open.scanner, { mode: "prepare_pos" });
  // Changes the shell after the scanner was opened. The step notices because it asks for the
  // current shell each time instead of keeping an earlier copy.
  open.shell.restaurantMode = true;
  await applyReviewedInvoice(open.scanner);
  // The choice falls back to a mode that restaurants may use, but it isn't applied by itself: the
  // result stays null until the person applies again.
  expect(open.read()).toMatchObject({ application: { mode: "inventory_only" }, result: null });
  expect(open.read().error).toMatch(/^Esta aplicación no está disponible/);
});

test("without a network an invoice can be looked through, and no more", async () => {
  const open = openScanner({ isOnline: false });
  await review(open);
  // The confirmation has to store the file first, so without a network it leaves the invoice under
  // review.
  expect(open.stage()).toBe("review");
  expect(open.read().original).toBeNull();
  await toggleInvoiceOriginalsHistory(open.scanner);
  expect(open.read().history.isOpen).toBe(false);
});

test("the history shows page after page, each original once, and one of them can be deleted", async () => {
  const { scanner, read } = openScanner({
    backendClient: {
      ...backendClient,
      // Another device adds an original between the two requests, so the last one of the first page comes again as the
      // first one of the second.
      listSources: async ({ cursor }) =>
        (cursor
          ? { sources: [source("b"), source("c")] }
          : { sources: [source("a"), source("b")], nextCursor: "b" }) as never,
      // An empty answer is enough, because the history marks the entry by itself. Loading the list
      // again would bring back only the first page, with b still active.
      deleteSource: async () => ({}) as never,
    },
  });
  await toggleInvoiceOriginalsHistory(scanner);
  await loadMoreInvoiceOriginals(scanner);
  await deleteInvoiceOriginal(scanner, "b");
  // The second page names no next one, which empties the cursor.
  expect(read().history).toMatchObject({ isOpen: true, isLoading: false, cursor: "" });
  // The repeated b keeps its first position, and after its deletion it stays in the list with
  // another status.
  expect(read().history.sources).toEqual([source("a"), source("b", "deleted"), source("c")]);
  await toggleInvoiceOriginalsHistory(scanner);
  expect(read().history.isOpen).toBe(false);
});

/**
 * Used in tests above this line, which works because they run only after the module has loaded.
 */
const source = (sourceId: string, status = "active") => ({ sourceId, status });
