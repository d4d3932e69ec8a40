import { isQuorviNativeAndroid } from "../../../core/native/nativeBridge";
import { withTimeout } from "../../../core/runtime/timeLimits";
import { renderReceiptImagePayload } from "../../../sales/receipts/picture/receiptImage";
import type { ImagePayload } from "../../../ui/images/imagePayload";
import type { CartReceiptSection } from "../../receipt/cartReceipt";

interface QuotingStore {
  storeName: string;
  /** The addresses where the store's logo may lie. */
  logoSources: readonly string[];
}

/** The quotation as a picture, its proposals below each other. Nothing is paid yet. */
export function buildQuoteImage(
  proposals: readonly CartReceiptSection[],
  { storeName, logoSources }: QuotingStore,
): Promise<ImagePayload> {
  const sections = proposals.map((proposal) => ({ ...proposal, partyLabel: "Cliente", paymentBreakdown: [] }));
  const drawing = renderReceiptImagePayload({ sections, storeName, storeLogo: logoSources, label: "quote" });
  return withTimeout(drawing, isQuorviNativeAndroid() ? 7_000 : 14_000, "quote-image-timeout");
}
