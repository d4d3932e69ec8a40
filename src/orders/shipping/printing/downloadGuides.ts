import { mapWithConcurrency } from "../../../core/runtime/mapWithConcurrency";
import { isNetworkError } from "../../../core/runtime/networkErrors";
import type { StoreRow } from "../../../pos/sale/posShell";
import { forgetEnvios99GuidePdfRequest, loadEnvios99GuidePdf } from "../../../shipping/guidePdf/loadGuidePdf";
import type { ShippingStore } from "../../../shipping/quotes/askCarriers";
import { downloadGuideWithRetries, GuideDownloadTimeout, readProviderStatus } from "./downloadGuideWithRetries";

export interface DownloadedGuide {
  order: StoreRow;
  blob: Blob;
}

export const DOWNLOADS_AT_ONCE = 3;
const PASSING_STATUSES = [429, 500, 502, 503, 504];

const isTransient = (error: unknown) => isNetworkError(error) || PASSING_STATUSES.includes(readProviderStatus(error));

/** In the order of the list, without those that can't be had. */
export async function downloadGuides(
  store: ShippingStore,
  orders: readonly StoreRow[],
  onProgress: (done: number) => void,
): Promise<DownloadedGuide[]> {
  let done = 0;
  const download = async (order: StoreRow): Promise<DownloadedGuide | null> => {
    try {
      return { order, blob: await downloadGuideWithRetries(() => loadEnvios99GuidePdf(store, order), isTransient) };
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
