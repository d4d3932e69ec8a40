import { flushSync } from "react-dom";
import type { PosStores } from "../sale/posSaleState";
import { readPostSaleGuideAnswer } from "../shipping/rememberedChoices";

/**
 * Answers "not now" to what is still asked about the last sale. The next customer's first article has been read: left open, the
 * question would take that sale's Tab and Enter. Nobody waits for the receipt any more, and a guide can be made in "Pedidos".
 */
export function skipQuestions({ sale, shell }: PosStores): void {
  const { pendingReceipt, guideOffer } = sale.getState();
  if (!pendingReceipt && !guideOffer) return;
  const isWanted = readPostSaleGuideAnswer(shell.getState().settings.activeStoreId) === "generate";
  // Closed at once: a dialog gives the focus back to the button that has charged.
  flushSync(() => sale.setState({ pendingReceipt: null, guideOffer: isWanted ? guideOffer : null }));
}
