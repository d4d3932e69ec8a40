import { type Fields, toFields } from "../../../core/rules/cloudValues";
import type { StoreRow } from "../../../core/rules/storeRow";
import { getEnvios99GuideNumber } from "../../../sales/parcel/envios99Guide";
import type { ShippingDesk } from "../shippingDesk";

const NOTICE_MS = 6_500;

/** Tells of a finished guide once, however many ways it is heard of, and offers to print it. */
export function announceGuideCompleted({ state, shell }: ShippingDesk, order: StoreRow, shipment: Fields): void {
  const guideNumber = getEnvios99GuideNumber(order);
  const key = `guide-completed:${order.id}:${guideNumber}`;
  const { announcedGuides, guideToPrint } = state.getState();
  if (!order.id || !guideNumber || announcedGuides.includes(key)) return;
  const shipping = toFields(order.shipping);
  const message = `La guía ${guideNumber} quedó creada y ya está disponible para consultar o imprimir.`;
  state.setState({
    announcedGuides: [...announcedGuides, key],
    completionNotice: { key, message },
    // A question that somebody is reading must not turn to another guide under their finger.
    guideToPrint: guideToPrint ?? {
      ...order,
      shipping: {
        ...shipping,
        provider: "99envios",
        envios99: { ...toFields(shipping.envios99), ...shipment, guideNumber },
      },
    },
  });
  setTimeout(() => {
    if (state.getState().completionNotice?.key === key) state.setState({ completionNotice: null });
  }, NOTICE_MS);
  shell.getState().actions.showNotification("La guía 99Envíos terminó de generarse y ya está disponible.", "success");
}
