import type { StoreRow } from "../../../core/rules/storeRow";
import { toText } from "../../../core/rules/text";
import { mapWithConcurrency } from "../../../core/runtime/mapWithConcurrency";
import { getEnvios99GuideNumber, isEnvios99GuideJobPending } from "../../../sales/parcel/envios99Guide";
import { listPendingEnvios99GuidePrints } from "../../../shipping/guides/guideLists";
import { prepareOrderGuide, registerEnvios99GuideRequest } from "../guides/guideRequests";
import type { GuideRequest } from "../guides/sendGuideRequest";
import { reportShippingEvent } from "../reportShippingEvent";
import type { ShippingDesk } from "../shippingDesk";

export interface GeneratedGuides {
  /** The orders with their new guides, which can be printed. */
  orders: StoreRow[];
  /** The carriers are still making theirs. */
  queuedCount: number;
  failedCount: number;
}

/** Asks for the guides of orders that have none, a few at a time. What fails waits for the next batch. */
export async function generateMissingGuides(
  desk: ShippingDesk,
  awaiting: readonly StoreRow[],
  onRequest: (index: number) => void,
): Promise<GeneratedGuides> {
  // All of them go to whom the question has named, however long the last one waits.
  const prepared = awaiting.map((order) => prepareOrderGuide(desk, order));
  const outcomes = await mapWithConcurrency(prepared, (guide, index) => {
    onRequest(index);
    return generateGuide(desk, guide);
  });
  const made = outcomes.filter((outcome) => typeof outcome === "object");
  const count = (wanted: string) => outcomes.filter((outcome) => outcome === wanted).length;
  return {
    orders: listPendingEnvios99GuidePrints(made, []),
    queuedCount: count("queued"),
    failedCount: count("failed"),
  };
}

async function generateGuide(
  desk: ShippingDesk,
  { order, recipient }: Pick<GuideRequest, "order" | "recipient">,
): Promise<StoreRow | "queued" | "failed"> {
  try {
    // Nobody has looked at 99Envios for any of these.
    const request = { order, recipient, observation: "", confirmedNoGuideInProvider: false };
    const guide = await registerEnvios99GuideRequest(desk, request);
    const status = toText(guide.shipment.status);
    if (getEnvios99GuideNumber(guide.order)) {
      reportShippingEvent(desk, "shipping_preguide_created", guide.order, status || "guide_created");
      return guide.order;
    }
    if (isEnvios99GuideJobPending(guide.shipment)) return "queued";
    reportShippingEvent(desk, "shipping_tracking_attention_required", guide.order, status || "guide_pending");
  } catch (error) {
    console.warn("No se pudo generar la guía de un pedido del lote:", error);
    reportShippingEvent(desk, "shipping_preguide_failed", order, "preguide_failed");
  }
  return "failed";
}
