import { isQuorviNativeAndroid } from "../../../core/native/nativeBridge";
import { printNativeHtml } from "../../../core/native/printing";
import { withTimeout } from "../../../core/runtime/timeLimits";
import type { ReceiptPrintRequest } from "../receipt";
import { getReceiptPaper, normalizeReceiptPrintSettings } from "./printSettings";
import { buildReceiptDocument, getReceiptRollHeightMm, LONGEST_ROLL_PAGE_MM } from "./receiptDocument";

/** Says that a print dialog or a job of the shell was opened. Nobody tells whether paper came out. */
interface PrintResult {
  opened: boolean;
  native: boolean;
}

export async function printReceipt(request: ReceiptPrintRequest): Promise<PrintResult> {
  const settings = normalizeReceiptPrintSettings(request.settings);
  const { value: paperSize, widthMm, heightMm: sheetHeightMm } = getReceiptPaper(settings.paperSize);
  const countedHeightMm = getReceiptRollHeightMm(request.sections, settings);
  const rollHeightMm = sheetHeightMm ? countedHeightMm : fitRollHeightMm(countedHeightMm, request, settings.marginMm);
  const html = buildReceiptDocument({ ...request, rollHeightMm });
  if (!isQuorviNativeAndroid()) return printReceiptInHiddenFrame(html);

  const result = await printNativeHtml({
    html,
    jobName: nameJob(request),
    paperSize,
    paperWidthMm: widthMm,
    paperHeightMm: rollHeightMm,
    marginMm: settings.marginMm,
  });
  if (!result?.opened) throw new Error("native-printer-plugin-unavailable");
  return { ...result, opened: true, native: true };
}

function nameJob({ printerTarget = "", storeName }: ReceiptPrintRequest): string {
  const target = printerTarget.trim().slice(0, 40);
  return `Quorvi${target && ` · ${target}`} - ${(storeName || "Factura").slice(0, 60)}`;
}

const PIXELS_PER_MM = 96 / 25.4;

/** Long names and notes take more lines than were counted, and a page too short would leave the total to the next. */
function fitRollHeightMm(countedHeightMm: number, request: ReceiptPrintRequest, marginMm: number): number {
  const { frame, view } = openHiddenFrame(buildReceiptDocument(request));
  const textHeightMm = view.document.body.offsetHeight / PIXELS_PER_MM;
  frame.remove();
  const spareMm = 1;
  const neededHeightMm = Math.ceil(textHeightMm + 2 * marginMm + spareMm);
  return Math.min(LONGEST_ROLL_PAGE_MM, Math.max(countedHeightMm, neededHeightMm));
}

const IMAGES_LIMIT_MS = 2_500;
/** Some browsers print an empty page when they are asked in the moment that the images arrive. */
const SETTLING_MS = 80;
/** The dialog reads the frame for as long as it is open. */
const FRAME_LIFETIME_MS = 30_000;

export async function printReceiptInHiddenFrame(html: string): Promise<PrintResult> {
  const { frame, view } = openHiddenFrame(html);
  const images = [...view.document.images].filter((image) => !image.complete);
  await withTimeout(Promise.all(images.map(waitForImage)), IMAGES_LIMIT_MS).catch(() => {});
  await new Promise((resolve) => setTimeout(resolve, SETTLING_MS));
  const focused = document.activeElement;
  try {
    view.focus();
    view.print();
  } finally {
    // Otherwise the frame would go on receiving the keys, and with them the next article's scanned code.
    frame.blur();
    if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
    setTimeout(() => frame.remove(), FRAME_LIFETIME_MS);
  }
  return { opened: true, native: false };
}

function waitForImage(image: HTMLImageElement): Promise<unknown> {
  return new Promise((resolve) => {
    image.onload = resolve;
    image.onerror = resolve;
  });
}

function openHiddenFrame(html: string): { frame: HTMLIFrameElement; view: Window } {
  const frame = document.createElement("iframe");
  frame.title = "Factura para imprimir";
  frame.style.cssText = "position:fixed;right:0;bottom:0;width:1px;height:1px;border:0;opacity:0;pointer-events:none";
  document.body.append(frame);
  const view = frame.contentWindow;
  if (!view) throw new Error("print-frame-unavailable");
  view.document.open();
  view.document.write(html);
  view.document.close();
  return { frame, view };
}
