/*
 * Starts copying an order's guide as a picture, and holds the wording that two kinds of pages use
 * around it. `shareGuideImage` reads the guide number from the order: without one it only shows an
 * error, otherwise it registers a task in the shipping store. It returns nothing and doesn't wait,
 * so the outcome has to be read from that task.
 */
import type { Fields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { getEnvios99GuideNumber } from "../../sales/parcel/envios99Guide";
import { copyEnvios99GuideImage } from "../../shipping/guideImages/guideImage";
import { startGuideShareTask } from "../../shipping/guideImages/guideShareTasks";
import type { ShippingStore } from "../../shipping/quotes/askCarriers";
import type { ShowNotification } from "../../ui/feedback/notification";

/** A page's own words for guides that are sent from it as pictures. */
export interface GuideSharingTexts {
  noGuide: string;
  /**
   * The same pair that `PictureShareNotice` takes: the aria-label first, then the shorter tooltip.
   */
  sendLabels: readonly [string, string];
  saved: string;
  cantCopy: string;
  cantSend: string;
}

export const orderGuideTexts: GuideSharingTexts = {
  noGuide: "Este pedido no tiene una guia disponible para enviar.",
  sendLabels: ["Enviar comprobante por WhatsApp al cliente", "Enviar por WhatsApp"],
  saved: "Guía guardada para adjuntarla al cliente.",
  cantCopy: "No se pudo copiar la imagen. Vuelve a intentar desde Enviar guía.",
  cantSend: "No se pudo abrir el chat del cliente",
};

export const customOrderGuideTexts: GuideSharingTexts = {
  noGuide: "Este encargo no tiene una guia disponible para enviar.",
  sendLabels: ["Abrir WhatsApp del cliente", "Abrir WhatsApp"],
  saved: "Guía guardada para adjuntar al cliente.",
  cantCopy: "No se pudo copiar la guía.",
  cantSend: "No se pudo preparar la guía para enviar.",
};

/** Call it within the press of a button: browsers copy only then. `GuideShareNotices` tells what becomes of it. */
export function shareGuideImage(
  store: ShippingStore,
  order: Fields,
  texts: GuideSharingTexts,
  showNotification: ShowNotification,
): void {
  // An empty result counts as having no guide, and then no task is started.
  const guideReference = getEnvios99GuideNumber(order);
  if (!guideReference) showNotification(texts.noGuide, "error");
  else {
    // The task is identified by the order's id as text and the guide number; the order itself
    // reaches the copying through the closure.
    const task = { orderId: toText(order.id), guideReference };
    startGuideShareTask(store, task, () => copyEnvios99GuideImage(store, order));
  }
}
