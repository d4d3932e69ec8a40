import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { toText } from "../../../core/rules/text";
import type { StoreRow } from "../../../pos/sale/posShell";
import { getEnvios99GuideNumber, hasEnvios99GuideCreated } from "../../../shipping/guides/envios99Guide";
import { getEnvios99Shipment } from "../../../shipping/guides/envios99Shipment";
import { applyEnvios99SnapshotToOrder } from "../../../shipping/guides/orderShippingPatch";
import type { ShippingDesk } from "../shippingDesk";

/** Shows what the carrier answered about an order, and gives the order with it. The cloud has written it there already. */
export function applyOrderShippingUpdate({ shell }: ShippingDesk, given: StoreRow, shipment: Fields): StoreRow {
  const { data, settings, actions } = shell.getState();
  const listed = actions.findOrder(given.id);
  const order = listed && isOlder(given, listed) ? { ...given, ...listed } : given;
  const updated = applyEnvios99SnapshotToOrder(order, shipment);
  actions.onCloudRecordsReceived("orders", [listShippingChange(order, updated)]);

  const isRealGuide = Boolean(shipment.realGuideCreated && shipment.guideNumber) && !shipment.dryRun;
  const sale = isRealGuide && findLinkedSale(data.allSales, updated, settings.activeStoreId);
  if (sale && isOlder(sale, updated)) {
    actions.onCloudRecordsReceived("sales", [
      listShippingChange(sale, applyEnvios99SnapshotToOrder(sale, { ...shipment, updatedAt: updated.updatedAt })),
    ]);
  }
  return updated;
}

const isOlder = (one: StoreRow, other: StoreRow) => toText(one.updatedAt) < toText(other.updatedAt);

function findLinkedSale(sales: readonly StoreRow[], { saleId }: StoreRow, storeId: string): StoreRow | undefined {
  const id = toText(saleId);
  return id ? sales.find((sale) => sale.id === id && sale.storeId === storeId) : undefined;
}

/** The page may know newer things of the rest. */
function listShippingChange(before: StoreRow, { id, shipping, items, updatedAt }: StoreRow): StoreRow {
  return { id, shipping, updatedAt, ...(items !== before.items && { items }) };
}

/** The panel, where it shows this order, follows what became of its guide. */
export function showGuideInPanel({ state }: ShippingDesk, order: StoreRow, shipment: Fields): void {
  const { panel } = state.getState();
  if (panel?.order.id !== order.id) return;
  const snapshot = getEnvios99Shipment(order) ?? shipment;
  state.setState({
    panel: {
      ...panel,
      order: { ...panel.order, ...order },
      originalOrder: null,
      includeShippingCharge: false,
      quoteSnapshot: snapshot,
      guideSnapshot: snapshot,
      isGuideLocked: hasEnvios99GuideCreated(order),
      errorMessage: "",
    },
  });
}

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
    completionNotice: { key, orderId: order.id, message },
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

/** Tells those who look after the parcels. */
export function reportShippingEvent({ shell }: ShippingDesk, eventType: string, order: Fields, status: string): void {
  const orderId = toText(order.id);
  const { settings, actions } = shell.getState();
  if (!orderId) return;
  const dedupeKey = [eventType, settings.activeStoreId, orderId, status].join(":");
  actions.onShippingNotification({ eventType, orderId, status, dedupeKey });
}
