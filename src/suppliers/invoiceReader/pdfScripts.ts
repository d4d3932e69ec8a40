import type { PDFDocumentProxy, PDFPageProxy } from "pdfjs-dist";
import { askPdfReader } from "../../core/documents/pdfPages";

/** None of them runs here. But the file is kept with its purchase, and other programs that open it do run them. */
export async function refuseForeignScripts(part: PDFDocumentProxy | PDFPageProxy): Promise<void> {
  const scripts: string[][] = Object.values((await askPdfReader(part.getJSActions())) ?? {});
  if (scripts.flat().every(onlyPrints)) return;
  throw new Error(
    "El PDF trae un programa que se ejecuta al abrirlo, y una factura no lo necesita. Pide al proveedor el XML u otro PDF.",
  );
}

/** What a PDF may ask of the program that opens it: to be printed, and how. */
const PRINTING = /(?<![\w$])(?:print|getPrintParams)\s*\(/g;
const WHAT_CALLS = /[(`]/;

/** Many accounting programs have their invoices printed as soon as somebody opens them. No honest one does more by itself. */
export function onlyPrints(script: string): boolean {
  return !WHAT_CALLS.test(script.replace(PRINTING, ""));
}
