/*
 * Runs the import's steps on a real panel and compares its state with the session that was saved.
 * An analysis fills the store with a batch, and continuing hands over the selection and moves the
 * session past that batch. Most cases check what happens to the session when one of these steps
 * fails or brings nothing, since it decides where the next import resumes.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { runCatalogImportAnalysis } from "./analyzeSource";
import { type CatalogImportShell, createCatalogImport } from "./catalogImport";
import type { CatalogImportResult, CatalogImportReviewItem } from "./importResult";
import { createCatalogImportSession, loadCatalogImportSession, saveCatalogImportSession } from "./importSession";
import { buildReviewItemsFromPages } from "./parseCatalogText";
import { continueWithSelection } from "./prepareDrafts";
import { createImportShell, foundProduct, PHOTO } from "./testing/otherShop";

beforeEach(() => localStorage.clear());
// Without this, the offline `navigator` of one test would also apply to tests that run after it.
afterEach(() => void vi.unstubAllGlobals());

/**
 * `others` is spread last and so replaces fields of the prepared shell. The returned mocks are
 * those of that shell, which means an overridden callback can't be checked through them.
 */
function open(found: CatalogImportReviewItem[], others: Partial<CatalogImportShell> = {}) {
  const shell = createImportShell(found);
  const panel = createCatalogImport(() => ({ ...shell, ...others }));
  panel.open();
  panel.store.setState({ address: "otra.co" });
  return { panel, ...shell };
}

// The gift has a price of 0, so the analysis deselects it and only the tea becomes a draft. The
// session still counts both: its offset goes from 0 to 2 and it remembers two keys. The variant's
// resized address ends up as that of the copied photo, while the second photo can't be copied and
// is reported.
test("what is chosen is handed over with the photos that could be copied, and the batch is done with", async () => {
  const variants = [{ name: "Verde", image: `${PHOTO}?w=200` }];
  const tea = foundProduct("Té", { images: [PHOTO, "https://otra.co/gone.png"], variants });
  const { panel, showNotification, onPrepareDrafts, onClose } = open([tea, foundProduct("Regalo", { price: 0 })]);
  await runCatalogImportAnalysis(panel);
  await continueWithSelection(panel);
  const [[draft]] = onPrepareDrafts.mock.lastCall ?? [[]];
  expect(draft).toMatchObject({ name: "Té", price: 5_000, images: [PHOTO], variants: [{ image: PHOTO }] });
  expect(draft.photoFiles.get(PHOTO)).toMatchObject({ type: "image/png" });
  const lostPhoto = "1 foto no pudieron copiarse; revisa los productos antes de guardar.";
  expect(showNotification.mock.lastCall).toEqual([lostPhoto, "error"]);
  expect(onClose).toHaveBeenCalled();
  expect(loadCatalogImportSession("s1")).toMatchObject({ status: "ready", cursorOffset: 2, seenKeys: { length: 2 } });
});

test("products that the device can't keep can be had again from their batch", async () => {
  // Returning false says that the drafts may be lost with the page. The dialog closes all the
  // same, but the session stays in "review" at offset 0, so the batch isn't skipped.
  const { panel, onClose } = open([foundProduct("Té")], { onPrepareDrafts: async () => false });
  await runCatalogImportAnalysis(panel);
  await continueWithSelection(panel);
  expect(onClose).toHaveBeenCalled();
  expect(loadCatalogImportSession("s1")).toMatchObject({ status: "review", cursorOffset: 0, seenKeys: [] });
});

test("a batch that brings nothing new is done with without leaving the screen", async () => {
  const known = createCatalogImportSession({ storeId: "s1", ownerUid: "ana", url: "https://otra.co/" });
  // This key matches the product that is found, which leaves no items to show. The step is still
  // "review" because the batch itself holds one product, and continuing moves the offset from 0 to
  // 1.
  const session = { ...known, seenKeys: ["source:Té"] };
  const { panel, onClose } = open([foundProduct("Té")]);
  await runCatalogImportAnalysis(panel, { session });
  const message = expect.stringMatching(/^Este lote solo contenia/);
  expect(panel.store.getState()).toMatchObject({ step: "review", items: [], message });
  await continueWithSelection(panel);
  expect(panel.store.getState()).toMatchObject({ step: "idle", session: { cursorOffset: 1 } });
  expect(onClose).not.toHaveBeenCalled();
});

test("an analysis that can't start leaves the last import as it was", async () => {
  const known = createCatalogImportSession({ storeId: "s1", ownerUid: "ana", url: "https://antes.co/" });
  saveCatalogImportSession({ ...known, cursorOffset: 200 });
  // Any object here makes the analysis start a job instead of reading the batch in a single call.
  // As no job id comes back, it stops before the new session would replace the saved one.
  const { panel } = open([], { firestoreDb: {} as CatalogImportShell["firestoreDb"] });
  await runCatalogImportAnalysis(panel);
  const message = "No fue posible iniciar el analisis del catalogo.";
  expect(panel.store.getState()).toMatchObject({ step: "error", message });
  expect(loadCatalogImportSession("s1")).toMatchObject({ url: "https://antes.co/", cursorOffset: 200 });
});

// The two rows restore the last session in different places: a failed job does so while its error
// is handled, a completed one without products after its empty result has been applied.
test.each([
  { page: "that can't be read", job: { status: "failed" }, step: "error" },
  { page: "without products", job: { status: "completed" }, step: "incompatible" },
])("after a page $page the last import can still be continued", async ({ job, step }) => {
  const known = createCatalogImportSession({ storeId: "s1", ownerUid: "ana", url: "https://antes.co/" });
  saveCatalogImportSession({ ...known, cursorOffset: 200 });
  const { panel } = open([], { firestoreDb: {} as CatalogImportShell["firestoreDb"] });
  const client: typeof panel.client = {
    ...panel.client,
    startWeb: async () => ({ jobId: "j1" }),
    getJobResult: async () => ({ products: [] }) as Partial<CatalogImportResult> as CatalogImportResult,
    subscribeJob(_, onJob) {
      // The job's final state is reported during the subscription itself, so the wait doesn't
      // depend on a timer.
      onJob({ id: "j1", ...job });
      return () => {};
    },
  };
  await runCatalogImportAnalysis({ ...panel, client });
  expect(panel.store.getState()).toMatchObject({ step, session: { url: "https://antes.co/" } });
  expect(loadCatalogImportSession("s1")).toMatchObject({ cursorOffset: 200, status: "ready" });
});

test("whoever reads a list with more products than fit hears how to have the others", async () => {
  // Each product takes two lines, a name and a price, giving 6,000 lines for 3,000 products. The
  // result holds only the first 600, which leaves 3,000 − 600 = 2,400 remaining.
  const lines = Array.from({ length: 3_000 }, (_, index) => [`Lápiz ${index}`, "$ 1.000"]).flat();
  const importCatalogPdf = async () => buildReviewItemsFromPages([{ pageNumber: 1, lines, images: [] }], "lista.pdf");
  // The reader is imported only when a PDF is analyzed, so a mock registered at this point still
  // takes effect.
  vi.doMock("./readPdf", () => ({ importCatalogPdf }));
  const { panel } = open([]);
  panel.store.setState({ sourceKind: "pdf", pdf: new File([], "lista.pdf") });
  await runCatalogImportAnalysis(panel);
  const { items, batch, message } = panel.store.getState();
  expect(items).toHaveLength(600);
  expect(batch?.pagination).toMatchObject({ foundCount: 3_000, remaining: 2_400 });
  expect(message).toMatch(/^El archivo tiene 3\.000 productos, y aquí están los primeros 600\. Divide/);
});

test("without a network the batch waits, so that its photos aren't lost", async () => {
  const { panel, showNotification, onPrepareDrafts } = open([foundProduct("Té", { images: [PHOTO] })]);
  await runCatalogImportAnalysis(panel);
  // The network goes away only after the first analysis, so there is a batch to lose. Continuing
  // must stay in "review", and a second analysis must fail before it touches the saved session.
  vi.stubGlobal("navigator", { onLine: false });
  await continueWithSelection(panel);
  expect(showNotification).toHaveBeenCalledWith(expect.stringMatching(/^Sin conexión/), "error");
  expect(onPrepareDrafts).not.toHaveBeenCalled();
  expect(panel.store.getState().step).toBe("review");
  await runCatalogImportAnalysis(panel);
  expect(panel.store.getState()).toMatchObject({ step: "error", message: expect.stringMatching(/^Sin conexión/) });
  expect(loadCatalogImportSession("s1")).toMatchObject({ status: "review" });
});
