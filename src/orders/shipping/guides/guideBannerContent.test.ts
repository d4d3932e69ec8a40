/*
 * Checks what the guide banner says for a page of orders, going through the choice of the order
 * and the wording of its banner together. Each case gives the shipment fields of one or more
 * orders and whatever differs from a quiet desk. The orders are built from these,
 * findBannerRequest picks one, and describeGuideBanner turns it into content or null.
 */
import { expect, test } from "vitest";
import type { Fields } from "../../../core/rules/cloudValues";
import type { StoreRow } from "../../../core/rules/storeRow";
import { describeGuideBanner } from "./guideBannerContent";
import { findBannerRequest } from "./unfinishedGuideRequests";

/**
 * The case's own fields come last, so they can replace the updatedAt of "1", as the second order
 * does where another guide is being made.
 */
const takeOrder = (id: string, shipment: Fields): StoreRow => ({
  id,
  storeId: "s1",
  status: "pending_shipping",
  orderNumber: "QV-7",
  customerName: "Eva Ruiz",
  shipping: { envios99: { provider: "99envios", quoteId: "q", updatedAt: "1", ...shipment } },
});
/**
 * With these four fields at rest, what shows follows from the shipments alone.
 */
const quiet = { completionNotice: null, guideRequestLabel: "", lastFailure: null, dismissedBannerKey: "" };
const unclear = { requiresProviderCheck: true, generationAttempt: 1, errorHint: "Revisa el portal." };
const failed = { canRetryGeneration: true, generationStatus: "failed", error: "Sin cobertura." };
const making = { generationStatus: "queued", generationAttempt: 1 };
/**
 * Its orderId has to match the order that is picked, or the banner leaves this message out.
 */
const refusal = { orderId: "o1", message: "La dirección no existe." };
const done = { key: "guide-completed:o1:777", message: "La guía 777 quedó creada." };

test.each<{
  when: string;
  shipments: Fields[];
  state?: Partial<Parameters<typeof describeGuideBanner>[0]>;
  shows: object | null;
}>([
  { when: "nothing was asked for", shipments: [{}], shows: null },
  { when: "a guide is being made", shipments: [making], shows: null },
  { when: "a request runs", shipments: [failed], state: { guideRequestLabel: "…" }, shows: null },
  {
    when: "a guide is done, whatever else there is",
    shipments: [failed],
    state: { completionNotice: done },
    shows: { tone: "success", message: done.message, canRetry: false },
  },
  {
    when: "nobody confirmed a guide",
    shipments: [unclear],
    shows: { tone: "attention", message: "Revisa el portal.", retryHint: expect.stringContaining("ya revisaste") },
  },
  {
    when: "another attempt after that was refused",
    shipments: [unclear],
    state: { lastFailure: refusal },
    shows: { tone: "attention", message: refusal.message, retryHint: expect.stringContaining("ya revisaste") },
  },
  {
    when: "the carrier failed",
    shipments: [failed],
    shows: {
      tone: "error",
      orderName: "Pedido QV-7 · Eva Ruiz",
      message: "Sin cobertura.",
      canRetry: true,
      retryHint: "",
    },
  },
  {
    when: "a request failed while another order's guide is being made",
    shipments: [{}, { ...making, updatedAt: "2" }],
    state: { lastFailure: refusal },
    shows: { tone: "error", message: refusal.message, canRetry: true },
  },
  { when: "somebody hid it", shipments: [unclear], state: { dismissedBannerKey: "o1:1" }, shows: null },
  {
    when: "somebody hid that of an earlier attempt",
    shipments: [{ ...unclear, generationAttempt: 2 }],
    state: { dismissedBannerKey: "o1:1" },
    shows: { key: "o1:2" },
  },
])("what the banner says when $when", ({ shipments, state, shows }) => {
  const shown = { ...quiet, ...state };
  // Ids count from one, so the first shipment belongs to o1, the order that the refusal and the
  // hidden keys name. With attempt 2 its key is o1:2, which a hidden o1:1 doesn't cover.
  const orders = shipments.map((shipment, index) => takeOrder(`o${index + 1}`, shipment));
  // The last failure goes in twice: it helps to pick the order, even one with an empty shipment,
  // and then gives the message.
  const banner = describeGuideBanner(shown, findBannerRequest(orders, shown.lastFailure));
  // Only the fields that a case names are compared.
  if (shows) expect(banner).toMatchObject(shows);
  else expect(banner).toBeNull();
});
