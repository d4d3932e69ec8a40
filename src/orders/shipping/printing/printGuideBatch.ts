/*
 * Turns a batch job into one PDF on the device and marks its orders as printed. The job's ids are
 * first narrowed to what is pending now, then missing guides are requested, and the files are
 * fetched, merged and saved before an order is marked. Orders that drop out on the way are
 * collected with a reason and reported at the end, but a batch left without a single usable file
 * throws. The outcome goes to the desk's state and into a notification.
 */
import { formatDateAndTime } from "../../../core/rules/dateTexts";
import type { StoreRow } from "../../../core/rules/storeRow";
import { forgetEnvios99GuidePdfRequest, UNREADABLE_GUIDE } from "../../../shipping/guidePdf/loadGuidePdf";
import { mergeGuidePdfs } from "../../../shipping/guidePdf/mergeGuidePdfs";
import type { ShippingStore } from "../../../shipping/quotes/askCarriers";
import type { GuideBatchResult, ShippingDesk } from "../shippingDesk";
import type { ShowProgress } from "./batchProgress";
import { offerSavedGuidePdf } from "./downloadGuidePdf";
import { DOWNLOADS_AT_ONCE, type DownloadedGuide, downloadGuides } from "./downloadGuides";
import { type GeneratedGuides, generateMissingGuides } from "./generateMissingGuides";
import { type GuideBatchJob, markGuideBatchJobFileSaved, saveGuideBatchJob } from "./guideBatchJob";
import { buildGuideBatchFileName } from "./guideFileNames";
import { markSavedBatch } from "./markSavedBatch";
import { listPendingGuides } from "./pendingGuides";
import { saveGuideFile } from "./saveGuideFile";
import { addReasons, skipGuide } from "./skippedGuides";

const SAVED_NOTICE = {
  notificationTitle: "Guias pendientes 99Envios listas",
  notificationBody: "Quorvi guardo el lote de guias pendientes en Descargas.",
};
const NOT_SAVED = "No se pudo confirmar el guardado del PDF unificado en Descargas. Las guías siguen pendientes.";

/** The guides are made, fetched, put together, saved and marked, in this order: a mark without paper would lose a parcel. */
export async function printGuideBatch(desk: ShippingDesk, job: GuideBatchJob, show: ShowProgress): Promise<void> {
  const { settings, actions } = desk.shell.getState();
  show(2, "Revisando guias realmente pendientes...");
  const { ready, awaiting } = listTargets(desk, job);
  // The index counts from 0 and is reported as a request begins: 4 orders show 5, 11.25, 17.5 and
  // 23.75, which stays below the 35 where downloading starts.
  const generated = await generateMissingGuides(desk, awaiting, (index) =>
    show(5 + (index / awaiting.length) * 25, `Registrando solicitud ${index + 1} de ${awaiting.length}...`),
  );
  const orders = [...ready, ...generated.orders];
  if (orders.length === 0) {
    // This throws when nothing is queued either, so the notice appears only while at least one
    // guide is still being made.
    const text = addReasons(describeQueue(generated), generated.failures);
    actions.showNotification(text, generated.failedCount > 0 ? "warning" : "success");
    return;
  }
  const { guides, failures } = await fetchGuides(settings, orders, show);
  const { blob, included, unreadable } = await composeFile(settings, guides, show);
  show(92, "Guardando el archivo unico en Descargas...");
  const savedFile = await saveGuideFile({ filename: buildGuideBatchFileName(), blob, ...SAVED_NOTICE }, NOT_SAVED);
  // One id and one time for the whole batch. They are stored with the job, and the marks take them
  // from there, so both hold the same values.
  const batch = { batchId: `guias-${Date.now()}`, printedAt: new Date().toISOString(), savedFile };
  const saved = markGuideBatchJobFileSaved(job, { ...batch, includedOrderIds: included.map(({ id }) => id) });
  if (!saved) throw new Error("No se pudo confirmar el archivo de guias guardado.");
  // Has to come before the marking: if the application closes in between, the job on the device
  // already names the file and the orders in it.
  saveGuideBatchJob(saved);
  show(97, "Marcando las guias incluidas como impresas...");
  await markSavedBatch(desk, saved, included);
  show(100, "Archivo generado correctamente.");
  // Queued orders aren't among these. They are counted apart, because nothing has failed for them.
  const skipped = [...generated.failures, ...failures, ...unreadable];
  const { queuedCount } = generated;
  const counts = { guideCount: included.length, queuedCount, skippedCount: skipped.length };
  showBatchResult(desk, { savedFile, blob, ...counts, skipped }, describeFile(counts));
}

function describeFile({ guideCount, skippedCount }: Pick<GuideBatchResult, "guideCount" | "skippedCount">): string {
  if (skippedCount === 0) return `PDF unificado guardado con ${guideCount} guías.`;
  return `PDF guardado con ${guideCount} guías. ${skippedCount} quedaron pendientes para reintentar.`;
}

/** A window on the page of orders offers to open the file. Whoever has left that page can do so from the notice. */
export function showBatchResult(desk: ShippingDesk, result: GuideBatchResult, text: string): void {
  const { savedFile, blob, skippedCount } = result;
  const { actions } = desk.shell.getState();
  const offer = desk.state.getState().isPageLeft ? offerSavedGuidePdf(desk, savedFile, blob) : undefined;
  desk.state.setState({ guideBatchResult: result });
  actions.showNotification(text, skippedCount > 0 ? "warning" : "success", offer);
}

function listTargets(desk: ShippingDesk, { targetOrderIds, generateMissingGuides }: GuideBatchJob) {
  // The lists are read anew, so an order that was printed or changed since the job began drops
  // out, and one that became pending later stays out because the job doesn't name it.
  const { ready, awaiting } = listPendingGuides(desk);
  const isTarget = ({ id }: StoreRow) => targetOrderIds.includes(id);
  // When the job doesn't ask for missing guides, the orders without one are left out silently and
  // don't count as skipped.
  return { ready: ready.filter(isTarget), awaiting: generateMissingGuides ? awaiting.filter(isTarget) : [] };
}

/** Throws when not even that came of it. */
function describeQueue({ queuedCount, failures }: GeneratedGuides): string {
  if (queuedCount === 1) {
    return "1 solicitud de guía quedó en proceso. Puedes cerrar Quorvi y volver a imprimir cuando esté lista.";
  }
  if (queuedCount > 1) {
    return `${queuedCount} solicitudes de guía quedaron en proceso. Puedes cerrar Quorvi y volver a imprimir cuando estén listas.`;
  }
  throw new Error(
    failures.length > 0
      ? addReasons("No se pudo generar una guia descargable para el lote.", failures)
      : "No hay guias pendientes por imprimir.",
  );
}

async function fetchGuides(
  store: ShippingStore,
  orders: readonly StoreRow[],
  show: ShowProgress,
): ReturnType<typeof downloadGuides> {
  // Never zero, since the caller returns before this when there are no orders; the progress below
  // divides by it.
  const total = orders.length;
  const atOnce = Math.min(DOWNLOADS_AT_ONCE, total);
  show(35, `Descargando guias pendientes en paralelo seguro (${atOnce} a la vez)...`);
  // Moves from 35 to 77: with 6 orders, the third one to finish shows 35 + 0.5 * 42 = 56.
  const downloads = await downloadGuides(store, orders, (done) =>
    show(35 + (done / total) * 42, `Descargando guias ${done} de ${total}...`),
  );
  // A single file is enough to go on. The failures travel along and are reported with the result.
  if (downloads.guides.length > 0) return downloads;
  const text = `No se pudo descargar ninguna de las ${total} guías. Todas siguen pendientes para reintentar.`;
  throw new Error(addReasons(text, downloads.failures));
}

async function composeFile(store: ShippingStore, guides: readonly DownloadedGuide[], show: ShowProgress) {
  show(84, "Organizando guias segun el formato de cada transportadora...");
  // The files are compared by identity below, so the merge has to hand back the very objects it
  // was given; copies would all count as unreadable.
  const { blob, includedGuideFiles } = await mergeGuidePdfs(guides, formatDateAndTime(new Date()), (done, total) =>
    show(84 + (done / total) * 7, `Combinando guías ${done} de ${total}...`),
  );
  // The next batch downloads them anew: it would find the same files for a week.
  const torn = guides.filter((guide) => !includedGuideFiles.includes(guide)).map(({ order }) => order);
  // Done before the check for a blob, so that the requests are forgotten even when no file comes
  // of the merge and this throws.
  for (const order of torn) forgetEnvios99GuidePdfRequest(store, order);
  const unreadable = torn.map((order) => skipGuide(order, UNREADABLE_GUIDE));
  if (blob) return { blob, included: includedGuideFiles.map(({ order }) => order), unreadable };
  throw new Error("Los archivos recibidos no eran PDFs validos para generar el lote.");
}
