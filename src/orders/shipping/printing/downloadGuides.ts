/*
 * Fetches the guide PDFs of a list of orders, a few at once, and sorts the outcome into files and
 * reasons for failure. An order whose download throws becomes an entry among the failures instead
 * of a rejection, so the batch can go on with what it has.
 */
import { toFields } from "../../../core/rules/cloudValues";
import type { StoreRow } from "../../../core/rules/storeRow";
import { firstText } from "../../../core/rules/text";
import { mapWithConcurrency } from "../../../core/runtime/mapWithConcurrency";
import { forgetEnvios99GuidePdfRequest, loadEnvios99GuidePdf } from "../../../shipping/guidePdf/loadGuidePdf";
import type { ShippingStore } from "../../../shipping/quotes/askCarriers";
import type { SkippedGuide } from "../shippingDesk";
import { GUIDE_NOT_DOWNLOADED } from "./downloadGuidePdf";
import { downloadGuideWithRetries, GuideDownloadTimeout } from "./downloadGuideWithRetries";
import { skipGuide } from "./skippedGuides";

export interface DownloadedGuide {
  order: StoreRow;
  blob: Blob;
}

export const DOWNLOADS_AT_ONCE = 3;

interface Downloads {
  /** In the order of the list. */
  guides: DownloadedGuide[];
  /**
   * In the order in which they failed, which can differ from the list's because downloads overlap.
   */
  failures: SkippedGuide[];
}

/** Downloads a few at a time. One that can't be had doesn't hold up the others. */
export async function downloadGuides(
  store: ShippingStore,
  orders: readonly StoreRow[],
  onProgress: (done: number) => void,
): Promise<Downloads> {
  let done = 0;
  const failures: SkippedGuide[] = [];
  const download = async (order: StoreRow): Promise<DownloadedGuide | null> => {
    try {
      return { order, blob: await downloadGuideWithRetries(() => loadEnvios99GuidePdf(store, order)) };
    } catch (error) {
      console.warn("No se pudo descargar una guía del lote:", error);
      const isTimeout = error instanceof GuideDownloadTimeout;
      // Only a timeout drops the remembered request, so that a later batch begins afresh.
      if (isTimeout) forgetEnvios99GuidePdfRequest(store, order);
      // A timeout's own message is an internal code, so the general text takes its place, as it
      // does for an error without a message.
      failures.push(skipGuide(order, (!isTimeout && firstText(toFields(error).message)) || GUIDE_NOT_DOWNLOADED));
      return null;
    } finally {
      // Counts failures too: of 5 orders with 2 failed, the last call still reports 5.
      onProgress(++done);
    }
  };
  const guides = await mapWithConcurrency(orders, download, DOWNLOADS_AT_ONCE);
  return { guides: guides.filter((guide) => guide !== null), failures };
}
