import type { PDFDocumentProxy, PDFPageProxy } from "pdfjs-dist";
import { askPdfReader } from "../../core/documents/pdfPages";

/**
 * Throws when a PDF contains scripts that do more than print. They don't run here, but the file is kept with its
 * purchase, and other programs would run them when they open it.
 */
export async function refuseForeignScripts(part: PDFDocumentProxy | PDFPageProxy): Promise<void> {
  const scripts: string[][] = Object.values((await askPdfReader(part.getJSActions())) ?? {});
  if (scripts.flat().every(onlyPrints)) return;
  throw new Error(
    "El PDF trae un programa que se ejecuta al abrirlo, y una factura no lo necesita. Pide al proveedor el XML u otro PDF.",
  );
}

/** The calls by which a PDF asks to be printed. */
const PRINTING = /(?<![\w$])(?:print|getPrintParams)\s*\(/g;
const WHAT_CALLS = /[(`]/;

/**
 * Returns true for a script that only prints. Many accounting programs add one, so that their invoices are printed when
 * somebody opens them. Honest invoices have no other scripts.
 */
export function onlyPrints(script: string): boolean {
  return !WHAT_CALLS.test(script.replace(PRINTING, ""));
}
