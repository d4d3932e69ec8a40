/*
 * Plays the printing of waiting guides from the quoted order to the saved PDF, against a test
 * backend that stands in for the cloud and the carrier. The tests share one store and one carrier
 * account, while openPage gives each its own orders and desk. Most of them make guides through the
 * desk, run printPendingGuides, then compare the notices, the stored orders and the files that the
 * stubbed browser download collected in savedFiles. Carrier trouble is brought in by choosing an
 * outcome for a backend function or by spying on shippingCenterClient.
 */
import type { StoreRow } from "../../../core/rules/storeRow";
import type { ShowNotification } from "../../../ui/feedback/notification";
import "fake-indexeddb/auto";
import { Capacitor } from "@capacitor/core";
import { PDFDocument } from "pdf-lib";
import { beforeEach, expect, test, vi } from "vitest";
import { sampleAccount } from "../../../../backend/shipping/played/sampleAccounts";
import { listShipments } from "../../../../backend/shipping/played/shipments";
import { switchesOf } from "../../../../backend/testing/switches";
import { QuickFileReader } from "../../../core/native/testing/quickFileReader";
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { openTestShop } from "../../../local-first/testing/openTestShop";
import { quoteOrder, shippingOrigin } from "../testing/quotedOrder";
import { openTestDesk } from "../testing/shippingDesk";

/**
 * The shop has to be open before the modules below are loaded, so they are imported dynamically.
 * Static imports would be evaluated before this line runs.
 */
const { backend, cloud, session } = await openTestShop();
const { shippingCenterClient } = await import("../../../core/backend/backendClients");
const { prepareOrderGuide, registerEnvios99GuideRequest } = await import("../guides/guideRequests");
const { createGuideBatchJob, loadGuideBatchJob, markGuideBatchJobFileSaved, saveGuideBatchJob } = await import(
  "./guideBatchJob"
);
const { markGuidePending } = await import("./markGuides");
const { listPendingGuides } = await import("./pendingGuides");
const { printPendingGuides } = await import("./printPendingGuides");
const { recoverGuideBatchJob } = await import("./recoverGuideBatchJob");

const settings = { activeStoreId: "s1", shippingOwnerUid: session.ownerUid, shippingOrigin };
await cloud((store) => store.set("stores", "s1", { name: "Café Alma" }));
await shippingCenterClient.connectAccount({ storeId: "s1", ownerUid: session.ownerUid, ...sampleAccount });

/**
 * The array is filled by the createObjectURL stub below: a file counts as saved once a link to it
 * is asked for. The first one gets "blob:1", because push returns the new length.
 */
const savedFiles: Blob[] = [];
const link = { click() {}, remove() {} };
vi.stubGlobal("document", { createElement: () => link, body: { append() {} } });
URL.createObjectURL = (file) => `blob:${savedFiles.push(file as Blob)}`;
// Takes back the spies of the test before, such as those on Capacitor and the carrier client. The
// stubbed document and createObjectURL aren't spies and stay. The array is emptied in place
// because the stub holds on to that same array.
beforeEach(() => {
  vi.restoreAllMocks();
  savedFiles.length = 0;
});

/**
 * Has to be awaited before the call it is meant for, or that call may still get the ordinary
 * answer.
 */
const choose = (functionName: string, outcome: string) => switchesOf(backend).chooseOutcome({ functionName, outcome });
const readOrder = (id: string) => cloud((store) => store.get("orders", id));
/**
 * Counts what the carrier account has been charged with, over all tests so far. A test therefore
 * compares it with its own count from the start.
 */
const countPaidGuides = () => backend.database.change((draft) => listShipments(draft, sampleAccount.email).length);

/** The page of orders with so many quoted parcels. */
async function openPage(count: number) {
  // The id becomes the key of the stored document and is left out of its fields, while the desk
  // gets the orders with their ids.
  const orders = await Promise.all(Array.from({ length: count }, () => quoteOrder(settings)));
  await cloud((store) => {
    for (const { id, ...stored } of orders) store.set("orders", id, stored);
  });
  const opened = openTestDesk({ data: { orders }, settings });
  // Makes the guide as the page would, by preparing and then registering it, and returns the order
  // as it is afterwards. It takes undefined so that callers can pass orders[0] without a check of
  // their own.
  const makeGuide = async (order: StoreRow | undefined) => {
    if (!order) throw new Error("There are fewer orders");
    const request = { ...prepareOrderGuide(opened.desk, order), observation: "", confirmedNoGuideInProvider: false };
    return (await registerEnvios99GuideRequest(opened.desk, request)).order;
  };
  // Reads the desk anew on each call, so the same function shows the lists before and after a
  // print.
  const listPending = () => {
    const { ready, awaiting } = listPendingGuides(opened.desk);
    return { ready: ready.map(({ id }) => id), awaiting: awaiting.map(({ id }) => id) };
  };
  return { ...opened, ids: orders.map(({ id }) => id), orders, makeGuide, listPending };
}

test("guides that can't be had stay pending while the others are made, printed and marked, and none is paid twice", async () => {
  // Later the count must have risen by exactly 4: two guides made here beforehand, two made by the
  // first print, and none by the repeated prints.
  const paidBefore = await countPaidGuides();
  const { desk, ids, orders, makeGuide, listPending, notices } = await openPage(5);
  const [silent = "", expired = "", first = "", second = "", unconfirmed = ""] = ids;
  await makeGuide(orders[0]);
  await makeGuide(orders[1]);
  // Meant for the fifth order alone. Its guide may or may not exist at the carrier, so it appears
  // in neither list: making it again could pay for it twice.
  await choose("shippingCreatePreShipment99Envios", "unconfirmed");
  await makeGuide(orders[4]);
  expect(listPending()).toEqual({ ready: [silent, expired], awaiting: [first, second] });

  // Both guides that fail are at the head of the list, so the two behind them show that a failure
  // doesn't end the batch. The carrier must be restored before the second print, which needs an
  // answer for the silent guide too.
  const carrier = interruptCarrier({ silent, expired });
  await printPendingGuides(desk, true);
  carrier.restore();
  expect(desk.state.getState().guideBatchResult).toMatchObject({
    guideCount: 2,
    skippedCount: 2,
    queuedCount: 0,
    skipped: [
      { orderNumber: "QV-7", reason: "No se pudo descargar la guia 99Envios." },
      { orderNumber: "QV-7", reason: "99Envios no entrego un PDF descargable para esta guia." },
    ],
  });
  expect(notices.at(-1)).toBe("PDF guardado con 2 guías. 2 quedaron pendientes para reintentar.");
  const batchFile = expect.stringMatching(/^guias-99envios-pendientes-.*\.pdf$/);
  // The two guides were only made during the print, so each order must carry both the news of its
  // guide and the marks of the file it went into.
  for (const id of [first, second]) {
    const marks = { guidePrintBatchId: expect.any(String), guidePrintBatchFile: batchFile };
    expect(await readOrder(id)).toMatchObject({ shipping: { envios99: { ...marks, realGuideCreated: true } } });
  }
  expect(listPending()).toEqual({ ready: [silent, expired], awaiting: [] });

  // Missing guides are allowed again, but none is left to make. This print fetches just the two
  // that failed, and each of the two files has its two guides on one page.
  await printPendingGuides(desk, true);
  expect(await Promise.all(savedFiles.map(countPages))).toEqual([1, 1]);
  expect(listPending()).toEqual({ ready: [], awaiting: [] });
  await printPendingGuides(desk, true);
  expect(notices.at(-1)).toBe("No hay guias pendientes por imprimir.");
  expect(await countPaidGuides()).toBe(paidBefore + 4);
  expect(await readOrder(unconfirmed)).toMatchObject({ shipping: { envios99: { requiresProviderCheck: true } } });
});

const countPages = async (file: Blob) => (await PDFDocument.load(await file.arrayBuffer())).getPageCount();

/** One guide is never answered, until its time is over. The address of the other leads to a web page. */
function interruptCarrier({ silent, expired }: { silent: string; expired: string }) {
  // Must equal the delay that the printing code gives its timer for one attempt. With another
  // number the timer would not be caught below, and the silent guide would hold up the test.
  const ATTEMPT_LIMIT_MS = 60_000;
  const endings: (() => void)[] = [];
  const startTimer = globalThis.setTimeout;
  // Timers of exactly that delay are kept in endings and never started, so that the test decides
  // when the time is over. Others go to the real setTimeout, which was taken before the spy
  // replaced it.
  const timers = vi.spyOn(globalThis, "setTimeout").mockImplementation(((end: () => void, delay?: number) => {
    if (delay === ATTEMPT_LIMIT_MS) endings.push(end);
    else return startTimer(end, delay);
  }) as typeof setTimeout);

  const ask = shippingCenterClient.pdf;
  let releaseOthers = () => {};
  // Holds back the other downloads until the expired guide has its answer. Otherwise one of them
  // could receive the web page that was chosen for it.
  const expiredAnswer = new Promise<void>((resolve) => {
    releaseOthers = resolve;
  });
  // The silent call runs the first kept timer and then never settles, so only the time limit can
  // end it. The expired call chooses its outcome right before asking. The release hangs on
  // finally, so the others also go on if that request fails.
  const answers = vi.spyOn(shippingCenterClient, "pdf").mockImplementation((async (call: Fields) => {
    if (call.orderId === silent) {
      // The first in the list began first.
      endings[0]?.();
      return new Promise(() => {});
    }
    if (call.orderId !== expired) await expiredAnswer;
    else await choose("shippingGetGuidePdf99Envios", "web-page");
    return ask(call).finally(releaseOthers);
  }) as typeof ask);
  return {
    restore() {
      timers.mockRestore();
      answers.mockRestore();
    },
  };
}

test("guides that the carriers are still making leave no file", async () => {
  // Neither order has a guide yet, so the print itself has to ask for both.
  const { desk, notices } = await openPage(2);
  const ask = shippingCenterClient.preShipment;
  let earlier: Promise<unknown> = Promise.resolve();
  // Lines the requests up: choose, ask, then choose and ask for the next. If both ran at once, the
  // two choices could come before either request, and one of them might not be answered as queued.
  vi.spyOn(shippingCenterClient, "preShipment").mockImplementation(((call: Fields) => {
    const answer = earlier.then(() => choose("shippingCreatePreShipment99Envios", "queued")).then(() => ask(call));
    earlier = answer;
    return answer;
  }) as typeof ask);
  await printPendingGuides(desk, true);
  expect(notices).toEqual([
    "2 solicitudes de guía quedaron en proceso. Puedes cerrar Quorvi y volver a imprimir cuando estén listas.",
  ]);
  // With nothing to print there is no file, and the job is removed although its guides are
  // unfinished, so a later print starts from the orders.
  expect([savedFiles, loadGuideBatchJob("s1")]).toEqual([[], null]);
});

test("a torn file isn't kept for the next batch", async () => {
  const { desk, orders, makeGuide, notices } = await openPage(1);
  await makeGuide(orders[0]);
  // The text begins like a PDF but can't be read as one. Only the first answer is replaced; after
  // it the spy passes calls on to the real client.
  const answers = vi.spyOn(shippingCenterClient, "pdf").mockResolvedValueOnce({ pdfBase64: btoa("%PDF-1.7 torn") });
  await printPendingGuides(desk);
  expect(notices).toEqual(["Los archivos recibidos no eran PDFs validos para generar el lote."]);
  await printPendingGuides(desk);
  expect(notices.at(-1)).toBe("PDF unificado guardado con 1 guías.");
  // Two calls prove that the second print asked the carrier again and did not reuse the torn file.
  expect(answers).toHaveBeenCalledTimes(2);
});

test("what became of an order meanwhile stays known, though nobody is on the page any more", async () => {
  const { desk, orders, makeGuide, written } = await openPage(1);
  const { shipping, ...order } = await makeGuide(orders[0]);
  // The reason for canceling is put only into what findOrder returns, not into the desk's list or
  // the cloud. A write that holds both it and the print date must have started from findOrder's
  // order.
  const envios99 = { ...toFields(toFields(shipping).envios99), cancelReason: "Repetido" };
  const canceled = { ...order, updatedAt: new Date().toISOString(), shipping: { ...toFields(shipping), envios99 } };
  desk.shell.setState(({ actions }) => ({ actions: { ...actions, findOrder: () => canceled } }));
  await printPendingGuides(desk);
  const isBoth = { cancelReason: "Repetido", guidePrintedAt: expect.any(String) };
  expect(written.at(-1)).toMatchObject(["orders", { shipping: { envios99: isBoth } }]);
});

test("the notice of a file offers to open it to whoever has left the page, where a window does", async () => {
  const { desk, orders, makeGuide } = await openPage(1);
  const printed = await makeGuide(orders[0]);
  const showNotification = vi.fn<ShowNotification>();
  desk.shell.setState(({ actions }) => ({ actions: { ...actions, showNotification } }));
  await printPendingGuides(desk);
  // Without this the second print would find nothing pending and give no notice of a file.
  await markGuidePending(desk, printed);
  desk.state.setState({ isPageLeft: true });
  await printPendingGuides(desk);
  // Other notices are dropped by their text. The third argument is the offered action: absent
  // while the page is open, present once isPageLeft is set.
  const offers = showNotification.mock.calls
    .filter(([text]) => text.startsWith("PDF unificado"))
    .map((call) => call[2]);
  expect(offers).toEqual([undefined, expect.objectContaining({ label: "Abrir PDF" })]);
});

test("in the Android shell a file that only the browser saved marks nothing", async () => {
  const { desk, ids, orders, makeGuide, listPending, notices } = await openPage(1);
  await makeGuide(orders[0]);
  vi.stubGlobal("FileReader", QuickFileReader);
  // Makes the code believe it runs in the Android shell, where a download by the browser doesn't
  // count as a confirmed save.
  vi.spyOn(Capacitor, "isNativePlatform").mockReturnValue(true);
  vi.spyOn(Capacitor, "getPlatform").mockReturnValue("android");
  await printPendingGuides(desk);
  expect(notices).toEqual([
    "No se pudo confirmar el guardado del PDF unificado en Descargas. Las guías siguen pendientes.",
  ]);
  expect(listPending().ready).toEqual(ids);
});

test("a file that was saved before the application closed can be confirmed until the page has settled", async () => {
  const { desk, ids, orders, makeGuide, listPending, notices } = await openPage(1);
  await makeGuide(orders[0]);
  // Leaves behind what a closed application would: a job whose file is saved but whose orders
  // carry no marks yet.
  const storeSavedBatch = () => {
    const job = createGuideBatchJob("s1", ids, false);
    const batch = { includedOrderIds: ids, batchId: "g1", printedAt: "2026-03-05T10:00:00.000Z", savedFile: {} };
    const saved = job && markGuideBatchJobFileSaved(job, batch);
    if (saved) saveGuideBatchJob(saved);
  };
  storeSavedBatch();
  recoverGuideBatchJob(desk);
  // The first call removes the job, so the second finds none and the notice appears once. Recovery
  // marks nothing, and the guide stays pending.
  recoverGuideBatchJob(desk);
  expect(notices).toEqual([expect.stringContaining("El PDF de guias ya estaba guardado.")]);
  expect(listPending().ready).toEqual(ids);

  // Stored anew because recovery took it away. This time the print finds the saved file and marks
  // its orders without making another, which is why savedFiles stays empty.
  storeSavedBatch();
  await printPendingGuides(desk);
  expect(notices.at(-1)).toBe("El archivo de guias ya guardado quedo confirmado correctamente.");
  expect([listPending().ready, savedFiles, loadGuideBatchJob("s1")]).toEqual([[], [], null]);
});

test("an older order keeps its shipment when it is marked as printed, and is pending again without the marks", async () => {
  const { desk, orders, makeGuide, listPending } = await openPage(1);
  const { id, shipping, ...made } = await makeGuide(orders[0]);
  const { envios99 } = toFields(shipping);
  const { guideNumber } = toFields(envios99);
  // The older form keeps the guide in guideNumber and shippingEnvios99 at the top and has no
  // shipping field. Cloud and desk both get it, so that neither still offers the newer form.
  const older = { ...made, guideNumber, shippingEnvios99: envios99 };
  await cloud((store) => store.set("orders", id, older));
  desk.shell.setState(({ data }) => ({ data: { ...data, orders: [{ ...older, id }] } }));
  await printPendingGuides(desk);
  const isPrinted = { guideNumber, guidePrintedAt: expect.any(String) };
  expect(await readOrder(id)).toMatchObject({ shipping: { envios99: isPrinted } });
  expect(listPending().ready).toEqual([]);

  await markGuidePending(desk, { ...older, id });
  expect(listPending().ready).toEqual([id]);
  // Searching the whole text finds a leftover print mark at any depth, whether date, batch id or
  // file name.
  expect(JSON.stringify(await readOrder(id))).not.toContain("guidePrint");
});
