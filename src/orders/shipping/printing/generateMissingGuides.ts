import type { StoreRow } from "../../../core/rules/storeRow";
import { toText } from "../../../core/rules/text";
import { mapWithConcurrency } from "../../../core/runtime/mapWithConcurrency";
import { getEnvios99GuideNumber, isEnvios99GuideJobPending } from "../../../sales/parcel/envios99Guide";
import { listPendingEnvios99GuidePrints } from "../../../shipping/guides/guideLists";
import { describeProviderCheck } from "../../../shipping/guides/providerCheck";
import { formatGuideRequestError } from "../guides/guideErrors";
import { prepareOrderGuide, registerEnvios99GuideRequest } from "../guides/guideRequests";
import type { GuideRequest } from "../guides/sendGuideRequest";
import { reportShippingEvent } from "../reportShippingEvent";
import type { ShippingDesk, SkippedGuide } from "../shippingDesk";
import { skipGuide } from "./skippedGuides";

export interface GeneratedGuides {
  /** The orders with their new guides, which can be printed. */
  orders: StoreRow[];
  /** The carriers are still making theirs. */
  queuedCount: number;
  failedCount: number;
  failures: SkippedGuide[];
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
  const made = outcomes.flatMap(({ order }) => order ?? []);
  const failures = outcomes.flatMap(({ failure }) => failure ?? []);
  return {
    orders: listPendingEnvios99GuidePrints(made, []),
    queuedCount: outcomes.length - made.length - failures.length,
    failedCount: failures.length,
    failures,
  };
}

/** What came of a request. Neither of them while the carrier is still making the guide. */
interface Outcome {
  order?: StoreRow;
  failure?: SkippedGuide;
}

async function generateGuide(
  desk: ShippingDesk,
  { order, recipient }: Pick<GuideRequest, "order" | "recipient">,
): Promise<Outcome> {
  try {
    // Nobody has looked at 99Envios for any of these.
    const request = { order, recipient, observation: "", confirmedNoGuideInProvider: false };
    const guide = await registerEnvios99GuideRequest(desk, request);
    const status = toText(guide.shipment.status);
    if (getEnvios99GuideNumber(guide.order)) {
      reportShippingEvent(desk, "shipping_preguide_created", guide.order, status || "guide_created");
      return { order: guide.order };
    }
    if (isEnvios99GuideJobPending(guide.shipment)) return {};
    reportShippingEvent(desk, "shipping_tracking_attention_required", guide.order, status || "guide_pending");
    return { failure: skipGuide(order, describeProviderCheck(guide.shipment)) };
  } catch (error) {
    console.warn("No se pudo generar la guía de un pedido del lote:", error);
    reportShippingEvent(desk, "shipping_preguide_failed", order, "preguide_failed");
    return { failure: skipGuide(order, formatGuideRequestError(error)) };
  }
}
