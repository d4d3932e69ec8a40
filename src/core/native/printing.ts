import { registerPlugin } from "@capacitor/core";
import { callNativePlugin, withNativePluginTimeout } from "./nativeBridge";

interface PrintJob {
  html: string;
  jobName: string;
  paperSize: string;
  paperWidthMm?: number;
  paperHeightMm?: number;
  marginMm?: number;
}

interface PrinterPlugin {
  printHtml(job: PrintJob): Promise<{ opened?: boolean }>;
}

const QuorviPrinter = registerPlugin<PrinterPlugin>("QuorviPrinter");

/** Laying out a long page takes a slow phone a while. */
const PRINT_LIMIT_MS = 15_000;

/** Null outside the shell. A print dialog that never opens is a failure that the caller tells. */
export function printNativeHtml(job: PrintJob): Promise<{ opened?: boolean } | null> {
  return callNativePlugin(
    () => withNativePluginTimeout(QuorviPrinter.printHtml(job), PRINT_LIMIT_MS, "print-html"),
    null,
  );
}
