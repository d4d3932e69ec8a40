import type { StoreRow } from "../../../core/rules/storeRow";
import { mapWithConcurrency } from "../../../core/runtime/mapWithConcurrency";
import { forgetEnvios99GuidePdfRequest, loadEnvios99GuidePdf } from "../../../shipping/guidePdf/loadGuidePdf";
import type { ShippingStore } from "../../../shipping/quotes/askCarriers";
import { downloadGuideWithRetries, GuideDownloadTimeout } from "./downloadGuideWithRetries";

export interface DownloadedGuide {
  order: StoreRow;
  blob: Blob;
}

export const DOWNLOADS_AT_ONCE = 3;

/** The guides in the order of the list, without those that can't be downloaded. */
export async function downloadGuides(
  store: ShippingStore,
  orders: readonly StoreRow[],
  onProgress: (done: number) => void,
): Promise<DownloadedGuide[]> {
  let done = 0;
  const download = async (order: StoreRow): Promise<DownloadedGuide | null> => {
    try {
      return { order, blob: await downloadGuideWithRetries(() => loadEnvios99GuidePdf(store, order)) };
    } catch (error) {
      console.warn("No se pudo descargar una guía del lote:", error);
      if (error instanceof GuideDownloadTimeout) forgetEnvios99GuidePdfRequest(store, order);
      return null;
    } finally {
      onProgress(++done);
    }
  };
  const guides = await mapWithConcurrency(orders, download, DOWNLOADS_AT_ONCE);
  return guides.filter((guide) => guide !== null);
}
