/*
 * Makes the PDF of stock movements and gets it to the person. It loads the records first and the
 * movements by hand after them, turns both into rows and builds the file from these. The Android
 * shell then shares the file, or it is saved as a download where no shell takes it. Each outcome
 * ends in a notification, and the returned boolean tells the dialog whether it may close.
 */
import { readBlobAsBase64 } from "../../core/native/fileContents";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { saveBlobFileToDownloads } from "../../core/native/nativeFileDownloads";
import { openBlobInNewTab } from "../../core/native/openDownloadedFile";
import { shareNativeBase64File } from "../../core/native/sharing";
import { toFields } from "../../core/rules/cloudValues";
import { slugify } from "../../core/rules/text";
import { finishInSlices } from "../../core/runtime/slices";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { LoadedAdjustments } from "./loadAdjustments";
import { buildInventoryMovementRows, type MovementRecords } from "./movementRows";
import { movementReportLabels } from "./movementTexts";

/** What the report needs of the application around it. */
export interface MovementReportShell {
  storeName: string;
  restaurantMode: boolean;
  /**
   * Everything that has stock. This includes component groups, because the movements of dishes also move their
   * components.
   */
  inventory: readonly InventoryProduct[];
  /** Reads the records that the device lacks first, and rejects if it can't. */
  onLoadRecords: () => Promise<Omit<MovementRecords, "adjustments">>;
  /** Loads the movements by hand, none of them before the given day. */
  onLoadAdjustments: (dateFrom: string) => Promise<LoadedAdjustments>;
  showNotification: ShowNotification;
}

interface MovementReportChoice {
  dateFrom: string;
  dateTo: string;
  /** Undefined for all products. */
  productIds: readonly string[] | undefined;
}

/** Lists all products except those that are being deleted. */
export const listReportedProducts = (products: readonly InventoryProduct[]): InventoryProduct[] =>
  products.filter((product) => product.id && toFields(product).status !== "deleted");

/**
 * This remark and the next are appended to the success message: the report is made all the same,
 * but the person learns what it may lack.
 */
const MISSING_OTHERS = "Sin conexión, pueden faltar ajustes de otros dispositivos.";
const MISSING_SALES = "Las ventas del año cerrado no aparecen: están en su Excel.";

/** Returns true once the person has the report. Otherwise they have been told why there is none. */
export async function generateInventoryMovementReport(
  choice: MovementReportChoice,
  shell: MovementReportShell,
): Promise<boolean> {
  // Has a catch of its own, so that missing records lead to advice about the connection and not to
  // the general failure message below.
  const records = await shell.onLoadRecords().catch(() => undefined);
  if (!records) {
    const unread = "Este dispositivo aún no tiene todas las ventas, pedidos y compras. Intenta de nuevo con conexión.";
    shell.showNotification(unread, "error");
    return false;
  }
  try {
    // Only the start of the period limits what is loaded here. The end goes to the row builder
    // with the rest of the choice.
    const { adjustments, isWhole } = await shell.onLoadAdjustments(choice.dateFrom);
    // The await is needed: without it, a rejection of makeReport would bypass the catch below and
    // reach the dialog, which would stay busy.
    return await makeReport(choice, { ...records, adjustments, isWhole }, shell);
  } catch (error) {
    console.error("The movement report failed:", error);
    shell.showNotification("No se pudo generar el informe de movimientos.", "error");
    return false;
  }
}

async function makeReport(
  { productIds, ...choice }: MovementReportChoice,
  { isWhole, ...records }: MovementRecords & { isWhole: boolean },
  { storeName, restaurantMode, inventory, showNotification }: MovementReportShell,
): Promise<boolean> {
  // The flag tells "all" from "none": undefined becomes an empty list with true, while a selection
  // of "pan" stays as it is with false.
  const selection = { productIds: productIds ?? [], includeAllProducts: productIds === undefined };
  // Taken from everything with stock and not from the products that the dialog offers, as
  // component groups must be among them.
  const products = listReportedProducts(inventory);
  const rows = await finishInSlices(buildInventoryMovementRows({ ...records, ...choice, ...selection, products }));
  if (rows.length === 0) {
    showNotification("No hay movimientos registrados para los filtros seleccionados.", "error");
    return false;
  }
  // Imported only here, so that a report without rows doesn't ask for the PDF code at all.
  const { buildInventoryMovementPdf } = await import("./movementPdf");
  const labels = movementReportLabels(restaurantMode);
  const selectionLabel = productIds ? labels.selectedCount(productIds.length) : labels.allSelection;
  const file = await buildInventoryMovementPdf({ ...choice, storeName, selectionLabel, rows, restaurantMode });
  const filename = buildMovementReportFileName({ ...choice, storeName });
  const count = `Informe generado con ${rows.length} ${rows.length === 1 ? "movimiento" : "movimientos"}.`;
  // The first day counts from local midnight. With books closed on 31 December 2025 at noon, a
  // report from "2025-12-31" gets the remark and one from "2026-01-01" doesn't. Without a closing
  // date the right side is an invalid date, and comparing with that gives false.
  const isOfClosedYear = new Date(`${choice.dateFrom}T00:00`) <= new Date(records.booksClosedAt || Number.NaN);
  const done = [count, !isWhole && MISSING_OTHERS, isOfClosedYear && MISSING_SALES].filter(Boolean).join(" ");
  if (await shareInShell(file, filename, restaurantMode)) showNotification(done, "success");
  else {
    const { saved, native } = await saveBlobFileToDownloads({ filename, blob: file, mimeType: file.type });
    // Ends in the catch of generateInventoryMovementReport, so that a file that wasn't saved is
    // never announced as done.
    if (!saved) throw new Error("movement-report-not-saved");
    // Offered for twelve seconds, and only if the save wasn't a native one.
    const open = { label: "Abrir PDF", durationMs: 12_000, onClick: () => openBlobInNewTab(file) };
    showNotification(done, "success", native ? undefined : open);
  }
  return true;
}

/** Returns false if there is no native shell that could share the file. */
async function shareInShell(file: Blob, filename: string, restaurantMode: boolean): Promise<boolean> {
  // Decided before the file is turned into base64, work that a browser would do for nothing.
  if (!isQuorviNativeAndroid()) return false;
  const { shareTitle, shareText } = movementReportLabels(restaurantMode);
  const answer = await shareNativeBase64File({
    filename,
    base64Content: await readBlobAsBase64(file),
    mimeType: file.type,
    title: shareTitle,
    text: shareText,
    dialogTitle: "Abrir o compartir informe",
  });
  // Null sends the caller on to the download. A rejection isn't caught here and leads to the
  // general failure message.
  return answer !== null;
}

interface NamedReport {
  storeName: string;
  dateFrom?: string;
  dateTo?: string;
}

/** Builds names such as "la-napa-movimientos-2026-03-01-2026-03-31.pdf" for the store "La Ñapa". */
export function buildMovementReportFileName({ storeName, dateFrom, dateTo }: NamedReport): string {
  // A name that leaves no slug gets a fixed prefix. Without days the result reads
  // "la-napa-movimientos-inicio-hoy.pdf".
  return `${slugify(storeName) || "quorvi"}-movimientos-${dateFrom || "inicio"}-${dateTo || "hoy"}.pdf`;
}
